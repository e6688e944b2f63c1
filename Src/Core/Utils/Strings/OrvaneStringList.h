#pragma once

#include "Runtime/Streams.h"
#include "Runtime/Strings.h"

namespace Orvane {

// The lines of a text file. It is written in the encoding it was read in, with its kind of line breaks, and with a
// byte-order mark only if it had one. No line break follows the last line; one that the file ended with shows as
// an empty line there.
class TOrvaneStringList : public TStrings {
public:
  using TStrings::TStrings;

  Text GetText() const override;
  // With CR LF as the line break, CR and LF end lines too; any other is looked for as it is.
  void SetText(TextView text) override;

  // Without an encoding it is detected.
  void LoadFromFile(TextView fileName, const TEncoding* encoding = nullptr);
  void LoadFromStream(TStream& stream, const TEncoding* encoding = nullptr);
  void SaveToFile(TextView fileName) const;
  void SaveToStream(TStream& stream) const;
  // From now on in this encoding, and with its mark if it is another than before.
  void SaveToFile(TextView fileName, const TEncoding& encoding);

  const TEncoding& GetEncoding() const { return *FEncoding; }
  bool HasBOM() const { return FHasBOM; }

private:
  const TEncoding* FEncoding = &TEncoding::Utf8();
  bool FHasBOM = false;
};

// Every list compares ignoring the case of A to Z alone.
using TPMStringListFastCompare = TStrings;

Ref<TStrings> CreateSorted();

}  // namespace Orvane
