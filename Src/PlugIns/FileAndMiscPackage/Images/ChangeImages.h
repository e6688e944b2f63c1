#pragma once

#include "Modules/Images/ImageModule.h"
#include "PlugIns/FileAndMiscPackage/Images/ImageFiles.h"

namespace Orvane::Files {

enum class TOutputFormat { ofNoChange, ofGIF, ofJPG, ofBMP, ofPNG, ofPDF, ofTIF };
inline void Describe(EnumBuilder<TOutputFormat>& e) {
  e.Members(u"ofNoChange ofGIF ofJPG ofBMP ofPNG ofPDF ofTIF");
}
enum class TImageResize { NoResize, PixelResize, PercentageResize };
inline void Describe(EnumBuilder<TImageResize>& e) { e.Members(u"NoResize PixelResize PercentageResize"); }
enum class TResizeWhen { ResizeAlways, ResizeWhenTooBig, ResizeWhenTooSmall };
inline void Describe(EnumBuilder<TResizeWhen>& e) {
  e.Members(u"ResizeAlways ResizeWhenTooBig ResizeWhenTooSmall");
}
enum class TRotateType { NoRotate, Rotate90, Rotate180, Rotate270, FreeRotate, AutoRotate };
inline void Describe(EnumBuilder<TRotateType>& e) {
  e.Members(u"NoRotate Rotate90 Rotate180 Rotate270 FreeRotate AutoRotate");
}

// Turns and resizes images, and saves them in another format.
class TPMImagesAction : public TImageFilesAction {
public:
  static void Describe(ClassBuilder<TPMImagesAction>& c);
  TPMImagesAction();
  Text GetFormattedDescription() const override;
  Text GetTitleToExpand(const Text& title) const override;

protected:
  void Process(const TExpanded& input, const TExpanded& output) override;
  bool LogsFileSets() const override { return FDetailedOutput; }

private:
  template <class... Pieces> void LogDetail(const Pieces&... pieces) {
    if (FDetailedOutput) LogSuccess(pieces...);
  }
  Text GetRotation() const;  // in degrees; empty: none that is fixed
  void Rotate(IImage& image);
  void RotateAsHeld(IImage& image);
  void Resize(IImage& image);
  static constexpr int32_t cFollows = -1;  // the side is calculated from the other one
  struct TSize {
    int32_t Width, Height;
  };
  TSize GetWantedSize(const IImage& image);
  bool HasToBeResized(const IImage& image);
  bool Fits(int64_t length, int32_t limit) const;

  TOutputFormat FOutputFormat = TOutputFormat::ofNoChange;
  TImageResize FResizeImage = TImageResize::NoResize;
  TResizeWhen FResizeWhen = TResizeWhen::ResizeAlways;
  int32_t FResizePixelWidth = 640, FResizePixelHeight = 480, FResizePercent = 100;
  TResampleFilter FResizeAlgorithm = TResampleFilter::rfBilinear;
  bool FMaintainAspectRatio = true;
  TRotateType FRotateImage = TRotateType::NoRotate;
  int32_t FCustomRotate = 0;
  bool FMirrorImage = false, FFlipImage = false, FDetailedOutput = false;
};
void ImageSourcePage(PageBuilder& p);
void ImageOutputPage(PageBuilder& p);
void ImageRotationPage(PageBuilder& p);
void ImageSizePage(PageBuilder& p);

enum class TJpegTransform {
  jptExifAuto, jptHorizFlip, jptVertFlip, jptTranspose, jptTransverse, jptRotate90, jptRotate180, jptRotate270
};
inline void Describe(EnumBuilder<TJpegTransform>& e) {
  e.Members(
      u"jptExifAuto jptHorizFlip jptVertFlip jptTranspose jptTransverse jptRotate90 jptRotate180 jptRotate270");
}

// Turns JPEG files without decoding them, so that nothing is lost.
class TPMJPEGLosslessTransformAction : public TImageFilesAction {
public:
  static void Describe(ClassBuilder<TPMJPEGLosslessTransformAction>& c);

protected:
  void Process(const TExpanded& input, const TExpanded& output) override;

private:
  TJpegTransform FTransform = TJpegTransform::jptExifAuto;
};
void JpegFilesPage(PageBuilder& p);
void JpegTransformPage(PageBuilder& p);

}  // namespace Orvane::Files
