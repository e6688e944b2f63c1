#include "Core/CustomActions/Running/DescriptionFormat.h"

#include <functional>

namespace Orvane {
namespace {

// `replace` changes the text between two marks. A mark that isn't closed stays as it is.
Text ReplaceTags(TextView text, TextView opening, TextView closing,
                 const std::function<Text(TextView tag)>& replace) {
  Text result;
  for (;;) {
    const size_t start = text.find(opening);
    const size_t end = start == TextView::npos ? start : text.find(closing, start + opening.size());
    if (end == TextView::npos) return result.append(text);
    const size_t tag = start + opening.size();
    result.append(text.substr(0, start)).append(replace(text.substr(tag, end - tag)));
    text.remove_prefix(end + closing.size());
  }
}

bool IsSet(const TStoreProperty* property) {
  if (!property) return false;
  const Variant& value = property->GetValue();
  switch (property->Type()) {
    case TPMUserActionPropertyType::ptString:
    case TPMUserActionPropertyType::ptStrings:
      return !value.ToText().empty();
    case TPMUserActionPropertyType::ptBoolean:
      return value.ToBool();
    case TPMUserActionPropertyType::ptDateTime:
      return value.ToDateTime().Value != 0;
    case TPMUserActionPropertyType::ptInteger:
    case TPMUserActionPropertyType::ptDouble:
      return value.ToDouble() != 0;
  }
  return false;
}

// "Property:text if it is set:text if not"
Text Choose(TextView tag, const TPropertyStore& properties) {
  const size_t colon = tag.find(u':');
  if (colon == TextView::npos) return Text(tag);
  const TextView texts = tag.substr(colon + 1);
  const size_t middle = std::min(texts.find(u':'), texts.size());
  if (IsSet(properties.Find(Trim(tag.substr(0, colon))))) return Text(texts.substr(0, middle));
  return Text(texts.substr(std::min(middle + 1, texts.size())));
}

}  // namespace

Text FormatDescription(TextView format, const Text& actionName, const TPropertyStore& properties) {
  if (format.empty()) return actionName;
  const Text chosen = ReplaceTags(format, u"{?", u"?}",
                                  [&](TextView tag) { return Choose(tag, properties); });
  const Text text = ReplaceTags(chosen, u"{", u"}", [&](TextView name) {
    if (SameText(name, u"Action Name")) return actionName;
    const TStoreProperty* property = properties.Find(name);
    return property && !property->IsEncrypted() ? property->GetText() : Text();
  });
  return ReplaceAll(text, CrLf, u" ");
}

}  // namespace Orvane
