#include "Core/Options/OptionsService.h"
#include "Markdown.h"
#include "Pages.h"
#include "PropertyTable.h"

namespace Orvane {
namespace {

// What a class reads besides the properties that it stores, such as "Name0" of each of many, stands only in its
// help.
Text FurtherValues(const ClassInfo& type) {
  Text rows;
  for (const Text& line : type.Lines(ClassLines::Help)) {
    const size_t sign = line.find(u'=');
    const Text name = line.substr(0, sign), meaning = line.substr(sign + 1);
    const Property* property = type.FindProperty(name);
    const bool isInTable = property && property->IsStored(*type.Fresh());
    if (!isInTable) rows += Concat({u"| ", Code(name), u" | ", Prose(meaning), u" |\n"});
  }
  return rows.empty() ? rows : u"\n| Name | Meaning |\n|---|---|\n" + rows;
}

}  // namespace

// The sets of options, such as where a tool is. What is stored enciphered can't be written by hand.
Text OptionsPage() {
  Text page = TextBesideTool(u"options.md");
  for (int i = 0; auto info = OptionsService()->GetOptionInfo(i); i++) {
    if (!info->OptionClass || info->OptionKey.empty()) continue;
    TPages pages;
    for (auto makePage : info->Pages)
      if (auto optionPage = Cast<TPropertyPage>(makePage())) pages.push_back(optionPage);
    const Text tables = PropertyTable(*info->OptionClass, nullptr, pages) + FurtherValues(*info->OptionClass);
    if (tables.empty()) continue;
    page += Concat({u"\n## ", info->Name, u"\n\n`[", info->OptionKey, u"]`, of the ",
                    info->OptionType == TPMOptionType::ktUser ? u"user" : u"machine", u"\n", tables});
  }
  return page;
}

}  // namespace Orvane
