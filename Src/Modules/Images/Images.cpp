#include "Modules/Images/ImageModule.h"
#include "Runtime/Exceptions.h"

#include <Magick++.h>
#include <algorithm>
#include <turbojpeg.h>

namespace Orvane {
namespace {

struct TFormat {
  BytesView Extension, Name;
};
constexpr TFormat Formats[] = {{"gif", "GIF"}, {"jpg", "JPEG"}, {"jpeg", "JPEG"}, {"bmp", "BMP"},
                               {"png", "PNG"}, {"pdf", "PDF"},  {"tif", "TIFF"},  {"tiff", "TIFF"}};

// By the first bytes of a file. The library knows more formats, but some of these name other files or programs.
Bytes FormatOf(BytesView file) {
  static constexpr TFormat beginnings[] = {{"GIF8", "GIF"},     {"\xFF\xD8", "JPEG"},  {"BM", "BMP"},
                                           {"\x89PNG", "PNG"}, {{"II*\0", 4}, "TIFF"}, {{"MM\0*", 4}, "TIFF"}};
  for (auto& [beginning, name] : beginnings)
    if (file.starts_with(beginning)) return Bytes(name);
  throw Exception(u"This is no image of a known format.");
}

// Errors of the library don't leave the module.
template <class Work> auto Guarded(Work work) {
  try {
    return work();
  } catch (const Magick::Exception& error) {
    throw Exception(FromUtf8(error.what()));
  }
}

MagickLib::FilterTypes FilterOf(TResampleFilter filter) {
  using enum TResampleFilter;
  switch (filter) {
    case rfHermite: return MagickLib::HermiteFilter;
    case rfBell: return MagickLib::QuadraticFilter;
    case rfBSpline: return MagickLib::CubicFilter;
    case rfLanczos3: return MagickLib::LanczosFilter;
    case rfMitchell: return MagickLib::MitchellFilter;
    case rfBicubic: return MagickLib::CatromFilter;
    case rfProjectBW:
    case rfProjectWB: return MagickLib::BoxFilter;
    default: return MagickLib::TriangleFilter;
  }
}

class TMagickImage : public IImage {
public:
  explicit TMagickImage(BytesView file) {
    FImage.magick(FormatOf(file));
    try {
      FImage.read(Magick::Blob(file.data(), file.size()));
    } catch (const Magick::Warning&) {  // it is there all the same
    }
  }

  int32_t GetWidth() const override { return int32_t(FImage.columns()); }
  int32_t GetHeight() const override { return int32_t(FImage.rows()); }
  void Mirror() override {
    Guarded([&] { FImage.flop(); });
  }
  void Flip() override {
    Guarded([&] { FImage.flip(); });
  }
  void Rotate(double degrees) override {
    Guarded([&] {
      FImage.backgroundColor(Magick::Color("white"));
      FImage.rotate(degrees);
      FImage.page(Magick::Geometry(0, 0));  // or it would lie beside its own canvas
    });
  }
  void Resize(int32_t width, int32_t height, TResampleFilter filter) override {
    Guarded([&] {
      Magick::Geometry size{unsigned(width), unsigned(height)};
      size.aspect(true);  // exactly this size
      FImage.filterType(FilterOf(filter));
      if (filter == TResampleFilter::rfNone || filter == TResampleFilter::rfNearest) FImage.sample(size);
      else FImage.zoom(size);
    });
  }

  Bytes GetExif() const override {
    return Guarded([&] {
      const Magick::Blob exif = FImage.profile("EXIF");
      return Bytes(static_cast<const char*>(exif.data()), exif.length());
    });
  }
  void SetExif(BytesView value) override {
    Guarded([&] { FImage.profile("EXIF", Magick::Blob(value.data(), value.size())); });
  }

  Bytes Encode(const Bytes& extension) const override {
    const auto format = std::ranges::find(Formats, extension, &TFormat::Extension);
    if (format == std::end(Formats)) throw Exception(u"Images can't be saved as ." + FromUtf8(extension));
    return Guarded([&] {
      Magick::Image copy = FImage;
      Magick::Blob file;
      copy.write(&file, Bytes(format->Name));
      return Bytes(static_cast<const char*>(file.data()), file.length());
    });
  }

private:
  Magick::Image FImage;
};

std::unique_ptr<IImage> Decode(BytesView file) {
  return Guarded([&] { return std::make_unique<TMagickImage>(file); });
}

Bytes ChangeJpeg(BytesView file, TJpegChange change) {
  static constexpr int operations[] = {TJXOP_HFLIP, TJXOP_VFLIP,  TJXOP_TRANSPOSE, TJXOP_TRANSVERSE,
                                       TJXOP_ROT90, TJXOP_ROT180, TJXOP_ROT270};
  const std::unique_ptr<void, int (*)(tjhandle)> handle(tjInitTransform(), tjDestroy);
  tjtransform transform{};
  transform.op = operations[int(change)];
  unsigned char* changed = nullptr;
  unsigned long size = 0;
  const int failed = tjTransform(handle.get(), reinterpret_cast<const unsigned char*>(file.data()), file.size(), 1,
                                 &changed, &size, &transform, 0);
  const std::unique_ptr<unsigned char, void (*)(unsigned char*)> owned(changed, tjFree);
  if (failed) throw Exception(FromUtf8(tjGetErrorStr2(handle.get())));
  return Bytes(reinterpret_cast<char*>(changed), size);
}

}  // namespace
}  // namespace Orvane

extern "C" [[gnu::visibility("default")]] const Orvane::ImageFunctions& Images() {
  // The signals of the process aren't the library's.
  static const bool isReady = [] {
    MagickLib::ExceptionInfo error;
    MagickLib::GetExceptionInfo(&error);
    const bool done = MagickLib::InitializeMagickEx(nullptr, MAGICK_OPT_NO_SIGNAL_HANDER, &error);
    MagickLib::DestroyExceptionInfo(&error);
    return done;
  }();
  if (!isReady) throw Orvane::Exception(u"The library for images can't be used.");
  static constexpr Orvane::ImageFunctions functions{Orvane::Decode, Orvane::ChangeJpeg};
  return functions;
}
