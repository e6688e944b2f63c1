#include "Core/Scripting/ScriptingService.h"
#include "Markdown.h"
#include "Pages.h"
#include "Runtime/Exceptions.h"
#include "Runtime/NameMap.h"
#include "Runtime/StringsWrapper.h"

#include <algorithm>

namespace Orvane {
namespace {

constexpr TextView SourceName = u"scripts.md";

template <class... Parts> [[noreturn]] void Complain(const Parts&... parts) {
  throw Exception(Concat({u"tools/reference/", SourceName, u" ", parts...}));
}

std::vector<Text> PartsOf(TextView list) {
  std::vector<Text> parts;
  for (const Text& part : Split(list, u','))
    if (!Trim(part).empty()) parts.emplace_back(Trim(part));
  return parts;
}

// The page is a text with tables of what classes have, which begin with the name of the class:
//
//   {TStrings}
//   Insert(index, text) = a new line in front of another one
//   Count = how many there are
//   - Capacity
//
// An empty line ends a table. What stands behind "-" is left out on purpose. Tables of constants begin with
// "{constants}", and several may share a line.
class TScriptsPage {
public:
  Text Write(TextView text) {
    Text page;
    for (TextView line : SplitLines(text)) {
      if (line.empty()) FIsInTable = false;
      if (line.starts_with(u'{')) page += BeginTable(line.substr(1, line.size() - 2));
      else page += FIsInTable ? Row(line) : Concat({line, u"\n"});
    }
    CheckThatAllIsTold();
    return page;
  }

private:
  Text BeginTable(TextView name) {
    FIsInTable = true;
    FClass = ClassInfo::FindByName(name);
    if (!FClass && name != u"constants") Complain(u"names an unknown class, ", name);
    return u"| | |\n|---|---|\n";
  }

  Text Row(TextView line) {
    if (line.starts_with(u"- ")) {
      for (const Text& name : PartsOf(line.substr(2))) Tell(name);
      return {};
    }
    const size_t sign = line.find(u" = ");
    if (sign == TextView::npos) Complain(u"doesn't say what this is: ", line);
    const TextView what = line.substr(0, sign), meaning = line.substr(sign + 3);
    return Concat({u"| ", FClass ? Code(Signature(what)) : Constants(what), u" | ", Cell(meaning), u" |\n"});
  }

  static Text Constants(TextView written) {
    std::vector<Text> names = PartsOf(written);
    for (Text& name : names) {
      if (!CoreScriptingService().Constants()->Contains(name)) Complain(u"names an unknown constant, ", name);
      name = Code(name);
    }
    return Join(names, u", ");
  }

  void Tell(TextView name) {
    if (!FClass->FindProperty(name) && !FClass->FindMethod(name))
      Complain(u"tells of ", name, u", which ", FClass->Name(), u" lacks");
    FTold[FClass][Text(name)] = true;
  }

  // As it is written, with brackets around the arguments that may be left out.
  Text Signature(TextView written) {
    const size_t bracket = std::min(written.find(u'('), written.size());
    const TextView name = written.substr(0, bracket);
    Tell(name);
    const Method* method = FClass->FindMethod(name);
    if (!method || !method->Parameters()) return Text(written);
    const Method::Types& types = *method->Parameters();
    const TextView brackets = written.substr(bracket);  // "(path, target)"
    auto arguments = PartsOf(brackets.substr(1, brackets.size() - 2));
    const bool endsEarly = arguments.size() < types.size() && !types[arguments.size()]->IsOptional;
    if (endsEarly || arguments.size() > types.size())
      Complain(u"gives ", name, u" other arguments than it takes");
    for (size_t i = 0; i < arguments.size(); i++)
      if (types[i]->IsOptional) arguments[i] = Concat({u"[", arguments[i], u"]"});
    return Concat({name, u"(", Join(arguments, u", "), u")"});
  }

  bool IsTold(const ClassInfo* type, TextView name) const {
    for (; type; type = type->Base())
      if (auto names = FTold.find(type); names != FTold.end() && names->second.contains(name)) return true;
    return false;
  }

  // All members of the classes that the page has, and the functions that packages have registered.
  void CheckThatAllIsTold() const {
    std::vector<Text> missing;
    const auto check = [&](const ClassInfo* type, const auto& members) {
      for (auto* member : members)
        if (!IsTold(type, member->Name())) missing.push_back(Concat({type->Name(), u".", member->Name()}));
    };
    for (auto& [type, names] : FTold) {
      check(type, type->Properties());
      check(type, type->Methods());
    }
    const auto& functions = CoreScriptingService().Functions();
    for (const Text& name : functions->All())
      if (functions->KindOf(functions->GetIDOfName(name)) == ScriptMember::Method &&
          std::ranges::none_of(FTold, [&](auto& each) { return each.second.contains(name); }))
        missing.push_back(name);
    if (!missing.empty()) Complain(u"says nothing of ", Join(missing, u", "));
  }

  bool FIsInTable = false;
  const ClassInfo* FClass = nullptr;  // whose table it is; null for constants
  std::map<const ClassInfo*, NameMap<bool>> FTold;
};

}  // namespace

Text ScriptsPage() {
  DescribeClasses<TStringsWrapper>();  // otherwise known from the first list on
  return TScriptsPage().Write(TextBesideTool(SourceName));
}

}  // namespace Orvane
