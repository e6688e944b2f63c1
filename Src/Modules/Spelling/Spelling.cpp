#include "Modules/Spelling/SpellingModule.h"
#include "Runtime/Encoding.h"
#include "Runtime/Exceptions.h"
#include "Runtime/NativePath.h"
#include "Runtime/Numbers.h"

#include <hunspell/hunspell.hxx>

namespace Orvane {
namespace {

// An encoding by the name that a dictionary has for it, such as "ISO8859-2" or "microsoft-cp1251". Most are
// in UTF-8, older ones in the code page of their language.
const TEncoding& EncodingNamed(BytesView name) {
  Text plain = LowerCase(FromUtf8(name));
  std::erase_if(plain, [](char16_t c) { return c == u'-' || c == u'_'; });
  if (plain == u"utf8") return TEncoding::Utf8();
  for (auto& [prefix, codePage] : {std::pair<TextView, int>{u"koi8r", 20866}, {u"koi8u", 21866}, {u"tis620", 874}})
    if (plain.starts_with(prefix)) return TEncoding::OfCodePage(codePage);
  for (auto& [prefix, first] : {std::pair<TextView, int>{u"iso8859", 28590}, {u"microsoftcp", 0}})
    if (plain.starts_with(prefix))
      if (const auto number = TryInt32(plain.substr(prefix.size()))) return TEncoding::OfCodePage(first + *number);
  throw Exception(Concat({u"Unknown encoding of a dictionary : ", FromUtf8(name)}));
}

class THunspellDictionary : public ISpellingDictionary {
public:
  THunspellDictionary(TextView affixFile, TextView dictionaryFile)
      : FDictionary(ToNativePath(affixFile).c_str(), ToNativePath(dictionaryFile).c_str()),
        FEncoding(EncodingNamed(FDictionary.get_dict_encoding())) {}

  // A word that the encoding can't say isn't in the dictionary.
  bool Knows(TextView word) const override {
    return FEncoding.CanEncode(word) && FDictionary.spell(FEncoding.GetBytes(word));
  }

private:
  mutable Hunspell FDictionary;
  const TEncoding& FEncoding;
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
