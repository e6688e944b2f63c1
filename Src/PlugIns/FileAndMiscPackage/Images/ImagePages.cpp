#include "PlugIns/FileAndMiscPackage/Images/ChangeImages.h"
#include "Runtime/Numbers.h"

namespace Orvane::Files {

void ImageSourcePage(PageBuilder& p) {
  p.Name(u"Source Images");
  AddImageSource(p,
                 u"All Formats|*.gif;*.jpg;*.bmp;*.png|PNG Images (*.png)|*.png|Bitmap Images (*.bmp)|*.bmp|Jpeg "
                 u"Images (*.jpg)|*.jpg|GIF Images (*.gif)|*.gif|All Files (*.*)|*.*");
  p.Section(u"General options");
  p.Check(u"DetailedOutput", u"Detailed log output");
}

void ImageOutputPage(PageBuilder& p) {
  p.Name(u"Output");
  AddImageOutput(
      p, u"Edit input files [extension may change if using a different output format]",
      u"Output to new filename (only if single input file selected, extension may be changed automatically "
      u"if using a different output format)",
      u"All Files|*.*");
  p.Section(u"Output format");
  p.Radio(u"OutputFormat", u"ofNoChange", u"Same as input image file");
  p.Radio(u"OutputFormat", u"ofGIF", u"Graphics Interchange Format (GIF)");
  p.Radio(u"OutputFormat", u"ofJPG", u"Jpeg (JPG)");
  p.Radio(u"OutputFormat", u"ofBMP", u"Bitmap (BMP)");
  p.Radio(u"OutputFormat", u"ofPNG", u"Portable Network Graphics (PNG)");
  p.Radio(u"OutputFormat", u"ofPDF", u"Portable Document Format (PDF)");
  p.Radio(u"OutputFormat", u"ofTIF", u"Tagged Image File Format (TIFF)");
}

void ImageRotationPage(PageBuilder& p) {
  p.Name(u"Rotate, Flip, Mirror");
  p.Section(u"Rotation");
  p.Radio(u"RotateImage", u"NoRotate", u"No rotation");
  p.Radio(u"RotateImage", u"Rotate90", u"Rotate 90 deg clockwise");
  p.Radio(u"RotateImage", u"Rotate180", u"Rotate 180 deg clockwise");
  p.Radio(u"RotateImage", u"Rotate270", u"Rotate 270 deg clockwise");
  p.Radio(u"RotateImage", u"FreeRotate", u"Custom rotation");
  p.Spin(u"CustomRotate", -360, 360, u"deg clockwise");
  p.Radio(u"RotateImage", u"AutoRotate", u"Auto rotate JPG based on EXIF orientation");
  p.Section(u"Mirror image");
  p.Radio(u"MirrorImage", u"False", u"No mirror");
  p.Radio(u"MirrorImage", u"True", u"Mirror image");
  p.Section(u"Flip image");
  p.Radio(u"FlipImage", u"False", u"No flip");
  p.Radio(u"FlipImage", u"True", u"Flip image");
}

void ImageSizePage(PageBuilder& p) {
  p.Name(u"Resize");
  p.Section(u"Resize");
  p.Radio(u"ResizeImage", u"NoResize", u"No resize");
  TControl& byPixels = p.Radio(u"ResizeImage", u"PixelResize", u"Pixel size");
  TControl& width = p.Spin(u"ResizePixelWidth", -1, 100'000, u"Width");
  TControl& height = p.Spin(u"ResizePixelHeight", -1, 100'000, u"Height");
  const TControl& byPercentage = p.Radio(u"ResizeImage", u"PercentageResize", u"Percentage");
  p.EnabledWhile(width, byPixels);
  p.EnabledWhile(height, byPixels);
  p.EnabledWhile(p.Spin(u"ResizePercent", 0, 10'000), byPercentage);
  p.Check(u"MaintainAspectRatio", u"Maintain aspect ratio");
  p.Choice(u"ResizeWhen", {u"always", u"image is too big", u"image is too small"}, u"Only resize when...");

  struct TPreset {
    TextView Name;
    int32_t Width, Height;
  };
  static constexpr TPreset presets[] = {{u"Thumbnail (100 x 75)", 100, 75},
                                        {u"For email or web (640 x 480)", 640, 480},
                                        {u"For email or web (800 x 600)", 800, 600},
                                        {u"Wallpaper (1024 x 768)", 1024, 768},
                                        {u"Wallpaper (1280 x 1024)", 1280, 1024},
                                        {u"Widescreen Wallpaper (1280 x 800)", 1280, 800},
                                        {u"Widescreen Wallpaper (1440 x 900)", 1440, 900},
                                        {u"Widescreen Wallpaper (1920 x 1200)", 1920, 1200}};
  TControl& choice = p.Add(TControlKind::List, u"Use Preset");
  std::vector<Text> names;
  for (const TPreset& preset : presets) names.emplace_back(preset.Name);
  choice.SetItems(names);
  p.WhenChanged(choice, [&] {
    const int32_t index = choice.GetItemIndex();
    if (index < 0) return;
    width.SetText(IntToText(presets[index].Width));
    height.SetText(IntToText(presets[index].Height));
    byPixels.SetChecked(true);
  });

  p.Section(u"Resize algorithm");
  p.Choice(u"ResizeAlgorithm",
           {u"None (fastest - poorest quality)", u"Triangle", u"Hermite", u"Bell", u"BSpline", u"Lanczos3",
            u"Mitchell", u"Nearest", u"Linear", u"FastLinear (very fast)",
            u"Bilinear (recommended - very good quality)", u"Bicubic (recommended - very good quality)",
            u"ProjectBW (for Black on White)", u"ProjectWB (for White on Black)"});
}

void JpegFilesPage(PageBuilder& p) {
  p.Name(u"Files");
  AddImageSource(p, u"Jpeg Images (*.jpg)|*.jpg");
  AddImageOutput(p, u"Edit input files", u"Output to new filename (only if single input file selected)",
                 u"JPEG Files|*.jpg");
}

void JpegTransformPage(PageBuilder& p) {
  p.Name(u"Lossless Transform");
  p.Section(u"JPEG Lossless Transform");
  p.Radio(u"Transform", u"jptExifAuto", u"Auto rotation based on EXIF information");
  p.Radio(u"Transform", u"jptHorizFlip", u"Mirror image");
  p.Radio(u"Transform", u"jptVertFlip", u"Flip image");
  p.Radio(u"Transform", u"jptTranspose", u"Transpose image (across UL-to-LR axis)");
  p.Radio(u"Transform", u"jptTransverse", u"Transverse transpose (across UR-to-LL axis)");
  p.Radio(u"Transform", u"jptRotate90", u"Rotate 90 deg clockwise");
  p.Radio(u"Transform", u"jptRotate180", u"Rotate 180 deg clockwise");
  p.Radio(u"Transform", u"jptRotate270", u"Rotate 270 deg clockwise");
}

}  // namespace Orvane::Files
