/*
 * Takes the disposition type and the file name out of a Content-Disposition header value, all in
 * the constructor.
 */
#include "Libraries/HttpClient/ContentDisposition.h"

#include "Runtime/Path.h"

namespace Orvane {
namespace {

// Quotes stay in the items: attachment; filename="a;b.txt" gives two items, not three. Even an
// empty value gives one item, so items[0] exists.
std::vector<Text> SplitOutsideQuotes(TextView value) {
  std::vector<Text> items(1);
  bool isQuoted = false;
  for (char16_t c : value) {
    if (c == u'"') isQuoted = !isQuoted;
    if (c == u';' && !isQuoted) items.emplace_back();
    else items.back() += c;
  }
  return items;
}

TextView WithoutQuotes(TextView value) {
  const bool isQuoted = value.size() >= 2 && value.starts_with(u'"') && value.ends_with(u'"');
  return isQuoted ? value.substr(1, value.size() - 2) : value;
}

Text BareFileName(TextView path) {
  const Text name = Path::Name(path);
  // These two name folders, not files, so they count as no name.
  return name == u"." || name == u".." ? Text() : name;
}

}  // namespace

TContentDisposition::TContentDisposition(TextView headerValue) {
  const auto items = SplitOutsideQuotes(headerValue);
  FDisposition = Trim(items[0]);
  for (size_t i = 1; i < items.size(); i++) {
    const size_t equals = items[i].find(u'=');
    if (equals == Text::npos || !SameText(Trim(TextView(items[i]).substr(0, equals)), u"filename")) continue;
    FFileName = BareFileName(WithoutQuotes(Trim(TextView(items[i]).substr(equals + 1))));
    // The first filename parameter wins; later ones aren't read.
    return;
  }
}

}  // namespace Orvane
