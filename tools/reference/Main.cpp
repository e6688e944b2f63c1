// Writes the reference of all actions: reference PACKAGES FOLDER. It says only what the classes say of themselves, so it
// can't differ from them.

#include "Core/Actions/ActionService.h"
#include "Core/Actions/BaseIterator.h"
#include "Core/Actions/ExecuteAction.h"
#include "Core/Actions/Packages/PackageLoadContext.h"
#include "Core/Actions/Packages/PackageLoader.h"
#include "Core/Options/OptionsService.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Startup.h"
#include "Forms/PropertyPage.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

#include <algorithm>
#include <cstdio>

namespace Orvane {
namespace {

// What many actions have is told once, in the order in which they derive from each other.
struct TSharedBase {
  const ClassInfo& Class;
  TextView Heading, Introduction;
};
const std::vector<TSharedBase>& SharedBases() {
  static const std::vector<TSharedBase> bases = {
      {ClassInfo::Of<TPMAction>(), u"Every action", u"All actions have these settings."},
      {ClassInfo::Of<TPMExecuteAbstractAction>(), u"Actions that run a program",
       u"Besides, those that run a program have these."},
      {ClassInfo::Of<TPMBaseIterator>(), u"Loops", u"Besides, those that run what is below them again and again have "
                                                   u"these."},
  };
  return bases;
}

const TSharedBase& NearestSharedBase(const ClassInfo& type) {
  const TSharedBase* found = &SharedBases().front();
  for (auto& base : SharedBases())
    if (type.IsA(base.Class)) found = &base;
  return *found;
}

// A new object of a class, or of one that derives from it where it can't be made itself.
const TObject& SampleOf(const ClassInfo& type) {
  if (type.Fresh()) return *type.Fresh();
  for (auto& category : ActionService()->GetCategories())
    for (auto& action : category.Actions)
      if (action->ActionClass->IsA(type)) return *action->ActionClass->Fresh();
  throw Exception(u"Nothing derives from " + type.Name());
}

// ---- Markdown ----

Text Cell(TextView text) {
  Text cell;
  for (TextView line : SplitLines(text))
    if (!Trim(line).empty()) cell += (cell.empty() ? u"" : u"<br>") + ReplaceAll(Text(Trim(line)), u"|", u"\\|");
  return cell;
}

Text Anchor(TextView heading) {
  Text anchor;
  for (char16_t c : LowerAscii(heading))
    if (c == u' ' || c == u'-') anchor += u'-';
    else if ((c >= u'a' && c <= u'z') || (c >= u'0' && c <= u'9') || c > 127) anchor += c;
  return anchor;
}

Text FileName(TextView category) {
  Text name = Anchor(category);
  while (name.find(u"--") != Text::npos) name = ReplaceAll(name, u"--", u"-");
  return name + u".md";
}

// ---- Properties ----

// The text behind "Name=" in the lines of a class, those of the class itself counting before those of its bases.
Text LineOf(const std::vector<Text>& lines, TextView name) {
  for (auto line = lines.rbegin(); line != lines.rend(); ++line)
    if (StartsText(*line, Concat({name, u"="}))) return line->substr(name.size() + 1);
  return {};
}

Text TypeText(const Property& property) {
  const TypeInfo& type = property.Type();
  switch (type.Kind) {
    case TypeKind::Integer:
    case TypeKind::Int64: return u"number";
    case TypeKind::Float:
      return type.Name == ValueType<TDateTime>::Info().Name ? u"date, such as `2024-01-31 18:30:00`"
                                                            : u"number with fraction";
    case TypeKind::Char: return u"character";
    case TypeKind::Class: return u"lines";
    case TypeKind::Variant: return u"any value";
    case TypeKind::String:
      if (property.IsEncrypted()) return u"enciphered text";
      return type.Name == u"TVariableName" ? u"name of a variable" : u"text";
    case TypeKind::Enumeration:
    case TypeKind::Set: break;
  }
  Text members = type.Kind == TypeKind::Set ? u"some of " : u"";
  for (int i = 0; i < type.Members->Count(); i++)
    members += Concat({i > 0 ? u", " : u"", u"`", type.Members->NameOf(i), u"`"});
  return members;
}

// The control by which a designer shows a property of an action; null where no page has one.
using TPages = std::vector<Ref<TPropertyPage>>;
TPages PagesOf(const ClassInfo& type) {
  TPages pages;
  for (auto makePage : ActionService()->GetPropertyPages(type))
    if (auto page = Cast<TPropertyPage>(makePage())) pages.push_back(page);
  return pages;
}
const TControl* ControlFor(const Property& property, const TPages& pages) {
  for (auto& page : pages)
    if (const TControl* control = page->FindFor(property.Name())) return control;
  return nullptr;
}

// The words beside a control; where there are none, it is the heading above it that names it.
Text WordsOf(const TControl& control, const TPages& pages) {
  if (!control.Caption.empty()) return control.Caption;
  for (auto& page : pages) {
    const auto& controls = page->GetControls();
    if (std::ranges::none_of(controls, [&](auto& each) { return each.Get() == &control; })) continue;
    for (auto& other : controls)
      if (other->Group == control.Group) return other->Kind == TControlKind::Section ? other->Caption : Text();
  }
  return {};
}

// What the list of a designer hides counts when a page has it; the rest is for older projects and for scripts.
bool IsForUsers(const Property& property, const TObject& sample, const std::vector<Text>& hidden,
                const TPages& pages) {
  const auto isOneOf = [&](std::initializer_list<TextView> names) {
    return std::ranges::find(names, property.Name()) != names.end();
  };
  if (isOneOf({u"ID", u"ProjectID"})) return false;  // every object has one of its own
  // Designers show these in other places, which differ from action to action.
  if (isOneOf({u"Description", u"ActionLogTitle", u"IgnoreFailure"})) return true;
  // What the engine writes there, or other objects say better.
  if (isOneOf({u"EncryptedEditPassword", u"BreakPointsStore", u"VariableScope", u"PatternList",
               u"ExcludePatternList", u"FilterList"}))
    return false;
  const bool isHidden = std::ranges::any_of(hidden, [&](auto& name) { return SameText(name, property.Name()); });
  return property.IsPublished() && property.CanWrite() && property.IsStored(sample) &&
         (!isHidden || ControlFor(property, pages));
}

// What the class says of it, or else the words beside its control. "&" marks a letter there, "&&" is the sign itself.
Text MeaningOf(const Property& property, const ClassInfo& type, const TPages& pages) {
  for (ClassLines kind : {ClassLines::Help, ClassLines::Captions})
    if (Text line = LineOf(type.Lines(kind), property.Name()); !line.empty()) return line;
  const TControl* control = ControlFor(property, pages);
  if (!control || control->Kind == TControlKind::Radio) return {};
  Text caption = ReplaceAll(ReplaceAll(ReplaceAll(WordsOf(*control, pages), u"&&", u"\1"), u"&", {}), u"\1", u"&");
  while (!caption.empty() && (caption.back() == u':' || caption.back() == u' ')) caption.pop_back();
  return caption;
}

Text PropertyTable(const ClassInfo& type, const ClassInfo* toldBefore, const TPages& pages) {
  const TObject& sample = SampleOf(type);
  const auto hidden = type.Lines(ClassLines::Hidden);
  Text rows;
  for (const Property* property : type.PropertiesAsDeclared()) {
    if (toldBefore && toldBefore->FindProperty(property->Name())) continue;
    if (!IsForUsers(*property, sample, hidden, pages)) continue;
    const Text meaning = MeaningOf(*property, type, pages);
    const bool isMade = property->Name() == u"TargetID";  // another one for each object
    const bool hasInitial = property->Kind() != TypeKind::Float && property->IsStored(sample) && !isMade;
    const Text initial = hasInitial ? property->GetText(sample) : Text();
    rows += Concat({u"| `", property->Name(), u"` | ", TypeText(*property), u" | ",
                    initial.empty() ? Text() : Concat({u"`", Cell(initial), u"`"}), u" | ", Cell(meaning), u" |\n"});
  }
  if (rows.empty()) return {};
  return u"\n| Property | Value | At first | Meaning |\n|---|---|---|---|\n" + rows;
}

// The events that a class has besides those of another one: `OnFindText(Count, var ReplaceText)`.
Text EventsOf(const ClassInfo& type, const ClassInfo* toldBefore) {
  Text events;
  for (auto& event : type.Events()) {
    if (toldBefore && std::ranges::count(toldBefore->Events(), event)) continue;
    std::vector<Text> parameters;
    for (auto& each : event->Parameters)
      parameters.push_back((each.Way == Passing::InOut ? u"var " : u"") + each.Name);
    const TextView before = events.empty() ? u"\nEvents: `" : u", `";
    events += Concat({before, event->Name, u"(", Join(parameters, u", "), u")`"});
  }
  return events.empty() ? events : events + u"\n";
}

// ---- Pages ----

Text ActionSection(const TPMActionTypeData& type) {
  const ClassInfo& actionClass = *type.ActionClass;
  const TSharedBase& base = NearestSharedBase(actionClass);
  Text section = Concat({u"\n## ", type.Name, u"\n\n`", TSerializationRegistry::FindSerializeName(actionClass), u"`"});
  if (&base != &SharedBases().front())
    section += Concat({u" · has the settings of [", LowerAscii(base.Heading), u"](README.md#", Anchor(base.Heading), u")"});
  if (!Cast<TPMAction>(actionClass.Create())->GetCanIgnoreFailure())
    section += u" · `IgnoreFailure` does nothing";
  return Concat({section, u"\n", PropertyTable(actionClass, &base.Class, PagesOf(actionClass)),
                 EventsOf(actionClass, &base.Class)});
}

Text CategoryPage(const TBuildActionCategory& category) {
  Text page = Concat({u"# ", category.Name, u"\n"});
  for (auto& type : category.Actions) page += ActionSection(*type);
  return page;
}

Text MainPage(const std::vector<TBuildActionCategory>& categories) {
  Text page =
      u"# Actions\n\n"
      u"Each action stands in a project file under the name below its heading, with those of its properties that differ "
      u"from what they are at first:\n\n"
      u"```\naction.variable.set\nbegin\n  variablename = Greeting\n  newvalue = \"Hello $(Name)\"\nend\n```\n\n"
      u"In texts, `$(Name)` and `%Name%` stand for the value of a variable. [Variables, targets, scripts, "
      u"file sets and all else](project.md) that projects are made of stand in files in the same way.\n\n"
      u"Enciphered texts, such as passwords, are written by designers: one that is typed into a file counts as empty, "
      u"with a warning when the project is loaded. Have a script `BeforeAction` set them: `Action.CertPassword = \"$(Password)\";`\n\n"
      u"Scripts run at the events that are listed below the settings. They get `Action` and the parameters named "
      u"there, and can change those behind `var`. The `Condition` of an action is a script, too.\n";
  for (auto& category : categories) {
    page += Concat({u"\n**[", category.Name, u"](", FileName(category.Name), u")**: "});
    for (auto& type : category.Actions)
      page += Concat({&type == &category.Actions.front() ? u"" : u", ", u"[", type->Name, u"](",
                      FileName(category.Name), u"#", Anchor(type->Name), u")"});
    page += u"\n";
  }
  const ClassInfo* toldBefore = nullptr;
  for (auto& base : SharedBases()) {
    page += Concat({u"\n## ", base.Heading, u"\n\n", base.Introduction, u"\n",
                    PropertyTable(base.Class, toldBefore, {}), EventsOf(base.Class, toldBefore)});
    toldBefore = &ClassInfo::Of<TPMAction>();
  }
  return page;
}

// What stands in a project beside actions, each in what the words behind its name say.
struct TPart {
  TextView StoredName, Place;
};
constexpr TPart ProjectParts[] = {
    {u"project", u"the whole file"},
    {u"project.globalscript", u"in `project`: functions for all scripts of its language but conditions"},
    {u"variable", u"in `tvariablenamespace`, which is in `project`; or in `action.group` itself, for the actions "
                  u"there"},
    {u"target", u"in `targets`, which is in `project`. Its actions are in its `trootaction`"},
    {u"target.arg", u"a parameter, in `target.args`, which is in `target`"},
    {u"target.dependency", u"a target that runs before, in `target.dependencies`, which is in `target`"},
    {u"target.argvalue", u"what a parameter gets, or where its value goes at the end. In `target.argvalues`, "
                         u"which is in an action that calls a target; or in `target.dependency`"},
    {u"projectparameter", u"the same for the variables of an included project, in `projectparametercollection`"},
    {u"tbuildscript", u"in an action, `Name` being its event: `Condition`, `BeforeAction`, `AfterAction`, "
                      u"`OnStatusMessage` … `AfterAction` can change `ActionResult`, and `Continue`, which decides "
                      u"whether the run goes on"},
    {u"tpmactionoutputmonitor", u"in an action: does something when a line matches of all that the action says, "
                                u"which begins with the command line unless `LogProcessParameters` is off"},
    {u"tpmlistobject", u"in `action.stack-queue.define`"},
    {u"fileset", u"in `action.fileset.define`"},
    {u"tpmfilesetpattern", u"in `tpmfilesetpatternlist`, which is in `fileset`. `Name` of the list is "
                           u"`PATTERNLIST`, or `EXCLUDEPATTERNLIST` for files to leave out"},
    {u"tpmfilesetfiltercontains", u"in `tpmfilesetfilterlist`, which is in `fileset`, as are the other filters"},
    {u"tpmfilesetfilterpathcontains", {}},
    {u"tpmfilesetfilterattribs", {}},
    {u"tpmfilesetfilterdate", {}},
    {u"tpmfilesetfiltersize", {}},
    {u"propertyset.win32.numbers", u"in `action.propertyset.define`, as are the other sets"},
    {u"propertyset.win32.info", {}},
    {u"propertyset.dotnet.numbers", {}},
    {u"propertyset.dotnet.info", {}},
};

Text ProjectPage() {
  Text page = u"# What stands in a project beside [actions](README.md)\n";
  for (const TPart& part : ProjectParts) {
    page += Concat({u"\n## ", part.StoredName, u"\n"});
    if (!part.Place.empty()) page += Concat({u"\n", part.Place, u"\n"});
    page += PropertyTable(*TSerializationRegistry::FindClass(part.StoredName), nullptr, {});
  }
  return page;
}

// The sets of options, such as where a tool is. What is stored enciphered can't be written by hand.
Text OptionsPage() {
  Text page =
      u"# Options\n\nWhat holds for all projects, such as where a tool is, stands in a file: "
      u"`/var/lib/Orvane/Pellmar8/Pellmar8.ini` for the machine, and `~/.config/Pellmar8/Pellmar8.ini` for a user. "
      u"Below are their sections. A tool that is where its installer has put it is mostly found "
      u"without them.\n\n```\n[Robocopy]\nLocation=/opt/tools/robocopy\n```\n";
  for (int i = 0; auto info = OptionsService()->GetOptionInfo(i); i++) {
    if (!info->OptionClass || info->OptionKey.empty()) continue;
    TPages pages;
    for (auto makePage : info->Pages)
      if (auto optionPage = Cast<TPropertyPage>(makePage())) pages.push_back(optionPage);
    const Text table = PropertyTable(*info->OptionClass, nullptr, pages);
    if (table.empty()) continue;
    page += Concat({u"\n## ", info->Name, u"\n\n`[", info->OptionKey, u"]`, of the ",
                    info->OptionType == TPMOptionType::ktUser ? u"user" : u"machine", u"\n", table});
  }
  return page;
}

void WriteReference(const Text& packages, const Text& folder) {
  InitCore();
  for (auto& entry : FileSystem::List(packages, u"*.bpl"))
    CorePackageLoaderService()->LoadPackage(Path::Join(packages, entry.Name), TPackageLoadContext(true));
  FileSystem::CreateDirectories(folder);
  auto& categories = ActionService()->GetCategories();
  FileSystem::Save(Path::Join(folder, u"README.md"), ToUtf8(MainPage(categories)));
  for (auto& category : categories)
    FileSystem::Save(Path::Join(folder, FileName(category.Name)), ToUtf8(CategoryPage(category)));
  FileSystem::Save(Path::Join(folder, u"project.md"), ToUtf8(ProjectPage()));
  FileSystem::Save(Path::Join(folder, u"options.md"), ToUtf8(OptionsPage()));
}

}  // namespace
}  // namespace Orvane

int main(int count, char** arguments) {
  using namespace Orvane;
  if (count != 3) return fprintf(stderr, "Usage: reference PACKAGES FOLDER\n"), 2;
  try {
    WriteReference(FromUtf8(arguments[1]), FromUtf8(arguments[2]));
    return 0;
  } catch (const std::exception& error) {
    return fprintf(stderr, "reference: %s\n", error.what()), 1;
  }
}
