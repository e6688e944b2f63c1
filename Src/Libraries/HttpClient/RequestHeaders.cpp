/*
 * Turns the headers of a request into the list that libcurl takes. Headers meant for the original
 * server are left out elsewhere, and those about content when the body is no longer sent. The body
 * must have been built before, since that may set the content type.
 */
#include "Libraries/HttpClient/RequestHeaders.h"

#include "Runtime/Exceptions.h"
#include "Runtime/NameSearch.h"

#include <algorithm>
#include <new>

namespace Orvane {
namespace {

void AddHeader(THeaderList& list, TextView line) {
  // Curl copies the text, and on failure returns null and leaves the old list as it was, still
  // owned here.
  curl_slist* grown = curl_slist_append(list.get(), ToUtf8(line).c_str());
  if (!grown) throw std::bad_alloc();
  (void)list.release();
  // The grown list contains the old nodes, so they had to be released first; reset would free them
  // otherwise.
  list.reset(grown);
}

bool IsSecretOfTheServer(TextView name) {
  return IsOneOf(name, {u"Authorization", u"Cookie", u"Host", u"Proxy-Authorization"});
}

// A line break would begin a header of somebody else's choice.
void CheckHeader(TextView line) {
  if (line.find_first_of(u"\r\n") != TextView::npos)
    throw Exception(u"Could not configure request : Invalid header");
}

}  // namespace

THeaderList RequestHeaders(TRequest& request, const THeaderUse& use) {
  const auto headers = request.GetHeaders();
  THeaderList list(nullptr, curl_slist_free_all);
  for (int i = 0; i < headers->GetCount(); i++) {
    const Text name = headers->GetName(i);
    Text value = headers->GetValueFromIndex(i);
    if (name.empty() || (use.IsElsewhere && IsSecretOfTheServer(name))) continue;
    if (!use.HasBody && StartsText(name, u"Content-") && request.GetBody()) continue;  // a redirect has dropped it
    const bool lacksCharSet = SameText(name, u"Content-Type") && PosText(u"charset=", value) == 0;
    if (const Text charSet = request.GetCharSet(); lacksCharSet && !charSet.empty())
      value += u"; charset=" + charSet;
    CheckHeader(name + value);
    // Curl sends "Name;" as a header with an empty value, whereas "Name:" would remove it.
    AddHeader(list, Trim(value).empty() ? name + u';' : Concat({name, u": ", value}));
  }
  // A name without a value takes away the header that the library would add.
  for (const TextView name : {u"Accept", u"Content-Type", u"Expect"})
    if (!headers->ContainsName(name)) AddHeader(list, Concat({name, u":"}));
  return list;
}

}  // namespace Orvane
