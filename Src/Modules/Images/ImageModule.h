#pragma once

#include "Runtime/Enumeration.h"

#include <memory>

namespace Orvane {

enum class TResampleFilter {
  rfNone, rfTriangle, rfHermite, rfBell, rfBSpline, rfLanczos3, rfMitchell, rfNearest, rfLinear, rfFastLinear,
  rfBilinear, rfBicubic, rfProjectBW, rfProjectWB
};
inline void Describe(EnumBuilder<TResampleFilter>& e) {
  e.Members(u"rfNone rfTriangle rfHermite rfBell rfBSpline rfLanczos3 rfMitchell rfNearest rfLinear rfFastLinear "
            u"rfBilinear rfBicubic rfProjectBW rfProjectWB");
}

enum class TJpegChange { HorizFlip, VertFlip, Transpose, Transverse, Rotate90, Rotate180, Rotate270 };

// A picture in memory, with all pages that its file has: what changes the first one changes each.
class IImage {
public:
  virtual ~IImage() = default;
  virtual int32_t GetWidth() const = 0;
  virtual int32_t GetHeight() const = 0;
  virtual void Mirror() = 0;  // left and right change places
  virtual void Flip() = 0;    // top and bottom do
  virtual void Rotate(double degrees) = 0;  // clockwise; corners that come free are white
  virtual void Resize(int32_t width, int32_t height, TResampleFilter filter) = 0;
  virtual Bytes GetExif() const = 0;  // what the camera has noted; may be empty
  virtual void SetExif(BytesView value) = 0;
  virtual Bytes Encode(const Bytes& extension) const = 0;  // as a file with that extension: "jpg"
};

// The module `Orvane.Images`, whose function "Images" gives these. It is loaded only when there are pictures to
// work on, since its libraries are large. What fails raises Exception.
struct ImageFunctions {
  std::unique_ptr<IImage> (*Decode)(BytesView file);
  Bytes (*ChangeJpeg)(BytesView file,
                      TJpegChange change);  // without any loss; all that is noted in the file stays
};

}  // namespace Orvane
