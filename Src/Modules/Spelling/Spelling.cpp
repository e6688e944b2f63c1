#include "Modules/Spelling/SpellingModule.h"
#include "Runtime/Encoding.h"
#include "Runtime/NativePath.h"

#include <hunspell/hunspell.hxx>

namespace Orvane {
namespace {

class THunspellDictionary : public ISpellingDictionary {
public:
  THunspellDictionary(TextView affixFile, TextView dictionaryFile)
      : FDictionary(ToNativePath(affixFile).c_str(), ToNativePath(dictionaryFile).c_str()),
        FIsUtf8(FDictionary.get_dict_encoding() == "UTF-8") {}

  // Older dictionaries are in the code page of their language. A word that this can't say isn't in them.
  bool Knows(TextView word) const override {
    if (FIsUtf8) return FDictionary.spell(ToUtf8(word));
    return TEncoding::Ansi().CanEncode(word) && FDictionary.spell(TEncoding::Ansi().GetBytes(word));
  }

private:
  mutable Hunspell FDictionary;
  const bool FIsUtf8;
};

std::unique_ptr<ISpellingDictionary> Open(TextView affixFile, TextView dictionaryFile) {
  return std::make_unique<THunspellDictionary>(affixFile, dictionaryFile);
}

}  // namespace
}  // namespace Orvane

extern "C" [[gnu::visibility("default")]] const Orvane::SpellingFunctions& Spelling() {
  static constexpr Orvane::SpellingFunctions functions{Orvane::Open};
  return functions;
}
