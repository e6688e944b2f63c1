#include "Core/Scripting/ScriptingService.h"
#include "Markdown.h"
#include "Pages.h"
#include "Runtime/Exceptions.h"
#include "Runtime/NameMap.h"
#include "Runtime/StringsWrapper.h"

#include <algorithm>

namespace Orvane {
namespace {

// The page is a text in which lines of classes stand for tables of their members:
//
//   {TStrings}
//   Insert(index, text) = a new line in front of another one
//   Count = how many there are
//   - Capacity
//
// An empty line ends a table. What stands behind "-" isn't told.
// Tables of constants begin with "{constants}".
class TScriptsPage {
public:
  Text Write(TextView text) {
    Text page;
    for (TextView line : SplitLines(text)) {
      if (line.starts_with(u'{')) {
        const TextView name = line.substr(1, line.find(u'}') - 1);
        FIsInTable = true;
        FClass = name == u"constants" ? nullptr : &ClassNamed(name);
        page += u"| | |\n|---|---|\n";
        continue;
      }
      if (line.empty()) FIsInTable = false;
      page += FIsInTable ? Row(line) : Concat({line, u"\n"});
    }
    CheckThatAllIsTold();
    return page;
  }

private:
  using TNames = NameMap<bool>;

  static const ClassInfo& ClassNamed(TextView name) {
    if (const ClassInfo* found = ClassInfo::FindByName(name)) return *found;
    throw Exception(Concat({u"tools/reference/scripts.md names an unknown class, ", name}));
  }

  Text Row(TextView line) {
    if (line.starts_with(u"- ")) {
      for (const Text& name : Split(line.substr(2), u',')) Take(Trim(name));
      return {};
    }
    const size_t sign = line.find(u" = ");
    if (sign == TextView::npos) throw Exception(Concat({u"tools/reference/scripts.md: what is \"", line, u"\"?"}));
    const TextView what = line.substr(0, sign);
    return Concat({u"| ", FClass ? Code(Signature(what)) : Constants(what), u" | ", Cell(line.substr(sign + 3)), u" |\n"});
  }

  static Text Constants(TextView written) {
    std::vector<Text> names;
    for (const Text& each : Split(written, u',')) {
      const TextView name = Trim(each);
      if (!CoreScriptingService().Constants()->Contains(name))
        throw Exception(Concat({u"There is no constant ", name, u", which tools/reference/scripts.md tells of"}));
      names.push_back(Code(name));
    }
    return Join(names, u", ");
  }

  void Take(TextView name) {
    if (!FClass->FindProperty(name) && !FClass->FindMethod(name))
      throw Exception(Concat({FClass->Name(), u" has no ", name, u", which tools/reference/scripts.md tells of"}));
    FTold[FClass][Text(name)] = true;
  }

  // As it is written, with brackets around the arguments that may be left out.
  Text Signature(TextView written) {
    const size_t bracket = std::min(written.find(u'('), written.size());
    const TextView name = written.substr(0, bracket);
    Take(name);
    const Method* method = FClass->FindMethod(name);
    if (!method || !method->Parameters()) return Text(written);
    std::vector<Text> arguments;
    if (written.size() > bracket + 2)
      for (const Text& each : Split(written.substr(bracket + 1, written.size() - bracket - 2), u','))
        arguments.emplace_back(Trim(each));
    const Method::Types& types = *method->Parameters();
    for (size_t i = 0; i < std::max(types.size(), arguments.size()); i++)
      if (i >= types.size() || (i >= arguments.size() && !types[i]->IsOptional))
        throw Exception(Concat({name, u" takes other arguments than tools/reference/scripts.md says"}));
      else if (i < arguments.size() && types[i]->IsOptional) arguments[i] = Concat({u"[", arguments[i], u"]"});
    return Concat({name, u"(", Join(arguments, u", "), u")"});
  }

  bool IsTold(const ClassInfo& type, TextView name) const {
    for (const ClassInfo* each = &type; each; each = each->Base())
      if (auto names = FTold.find(each); names != FTold.end() && names->second.contains(name)) return true;
    return false;
  }

  void CheckThatAllIsTold() const {
    std::vector<Text> missing;
    for (auto& [type, names] : FTold) {
      for (const Property* property : type->Properties())
        if (!IsTold(*type, property->Name())) missing.push_back(Concat({type->Name(), u".", property->Name()}));
      for (const Method* method : type->Methods())
        if (!IsTold(*type, method->Name())) missing.push_back(Concat({type->Name(), u".", method->Name()}));
    }
    const auto& functions = CoreScriptingService().Functions();
    for (const Text& name : functions->All())
      if (functions->KindOf(functions->GetIDOfName(name)) == ScriptMember::Method &&
          std::ranges::none_of(FTold, [&](auto& each) { return each.second.contains(name); }))
        missing.push_back(name);
    if (!missing.empty())
      throw Exception(u"tools/reference/scripts.md says nothing of " + Join(missing, u", "));
  }

  bool FIsInTable = false;
  const ClassInfo* FClass = nullptr;  // whose table it is; null for constants
  std::map<const ClassInfo*, TNames> FTold;
};

}  // namespace

Text ScriptsPage() {
  DescribeClasses<TStringsWrapper>();  // otherwise known from the first list on
  return TScriptsPage().Write(TextBesideTool(u"scripts.md"));
}

}  // namespace Orvane
