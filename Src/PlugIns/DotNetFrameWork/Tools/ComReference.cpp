/*
 * Updates a reference to a COM type library in a Visual Studio project, so that it names the
 * version registered on this machine. Execute checks the settings and the file, follows the
 * registry from the ProgID to the GUID of the library and its highest version, and then writes
 * these into the project. Both the older project format and the one with ItemGroup elements are
 * handled. The file is saved after every step has succeeded, and from loading to saving a mutex
 * for the file is held.
 */
#include "PlugIns/DotNetFrameWork/Tools/ComReference.h"

#include "Core/Actions/Complaints.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/FileMutex.h"
#include "Runtime/FileSystem.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"
#include "Runtime/Registry.h"

#include <algorithm>

namespace Orvane::DotNet {

void TPMDotNetComReferenceFixAction::Describe(ClassBuilder<TPMDotNetComReferenceFixAction>& c) {
  using T = TPMDotNetComReferenceFixAction;
  c.Base<TPMAction>()
      .Title(u"Fix TlbImp Project Reference", u"ProjectFile")
      .HelpPage(4220, u"Plugins\\ComRefAction.html");
  c.Published(u"ProgID", &T::FProgID);
  c.Published(u"ReferenceName", &T::FReferenceName);
  c.Published(u"ProjectFile", &T::FProjectFile);
}

namespace {

// What differs between the languages: the file extension, the element below the root in older
// projects, and the filter for the file dialog.
struct TProjectKind {
  TextView Extension, Element, Filter;
};
constexpr TProjectKind ProjectKinds[] = {
    {u".csproj", u"CSHARP", u"C# Project Files (*.csproj)|*.csproj"},
    {u".vbproj", u"VisualBasic", u"VB.NET Project Files (*.vbproj)|*.vbproj"},
    {u".vjsproj", u"VISUALJSHARP", u"J# Project Files (*.vjsproj)|*.vjsproj"}};

// Returns null for an extension that is not in the table. The pointer leads into ProjectKinds
// itself, which ProjectFilterFor relies on when it compares addresses.
const TProjectKind* ProjectKindOf(TextView file) {
  const Text extension = Path::Extension(file);
  return FindNamed(ProjectKinds, extension, &TProjectKind::Extension);
}

}  // namespace

bool TPMDotNetComReferenceFixAction::Execute() {
  const TExpanded progID = ExpandRequired(u"ProgID", FProgID);
  const TExpanded name = ExpandRequired(u"ReferenceName", FReferenceName);
  const TExpanded file = ExpandRequired(u"ProjectFile", FProjectFile).Changed(StripQuotes);
  const TProjectKind* kind = ProjectKindOf(file.Value);
  // Fail has to end the method here, as the code below uses kind without another test.
  if (!kind) Fail(u"Project type is not supported by this action!");
  if (!FileSystem::FileExists(file.Value)) Fail(u"Project file not found : ", file, ButThereIs(file));
  if (FileSystem::GetAttributes(file.Value).Contains(TFileAttribute::faReadOnly))
    Fail(u"Cannot update project file, file is read only");

  const TTypeLibrary library = FindTypeLibrary(progID);
  LogInfo(u"Found TypeLib information, updating project reference..");
  // Taken before the file is read and held until the method returns. If it began at the saving,
  // two branches could read the same old text and the later one would overwrite the earlier
  // change.
  const TFileMutex turn(file.Value);  // of two branches, neither may undo what the other has updated
  TXmlSource project =
      TryOrExplain(*this, u"Error Loading project file", [&] { return TXmlSource(file.Value); });
  UpdateReference(project, Concat({u"VisualStudioProject/", kind->Element, u"/Build/References/Reference"}),
                  name.Value, library);
  // A Fail in UpdateReference ends the method before this, so a project that was changed halfway
  // in memory is not written.
  project.Save();
  LogSuccess(u"Project Reference for ", name, u" Updated OK.");
  return true;
}

// ---- The registered library ----

auto TPMDotNetComReferenceFixAction::FindTypeLibrary(const TExpanded& progID) -> TTypeLibrary {
  // The way goes from the key of the ProgID to its CLSID, and from the key of that CLSID to the
  // GUID of the type library. Each value read is part of the next key, so the steps cannot change
  // places.
  const TRegistryKey classes(TRegistryRoot::HKEY_CLASSES_ROOT);
  LogInfo(u"Checking registry for CLSID...");
  const TRegistryKey idKey = classes.Subkey(progID.Value + u"\\Clsid");
  if (!idKey.Exists()) Fail(u"Unable to find ProgID : ", progID, u" in Registry.");
  const Text id = idKey.ReadText({});
  LogInfo(u"Found CLSID : ", id);

  LogInfo(u"Checking for TypeLib Guid...");
  const TRegistryKey libraryKey = classes.Subkey(Concat({u"CLSID\\", id, u"\\TypeLib"}));
  if (!libraryKey.Exists()) Fail(u"Unable to find TypeLib Entry for : ", progID, u" in Registry.");
  TTypeLibrary library{libraryKey.ReadText({})};
  LogInfo(u"Found typelib guid : ", library.Guid);
  FindLatestVersion(library);
  return library;
}

void TPMDotNetComReferenceFixAction::FindLatestVersion(TTypeLibrary& library) {
  // Logs the precise reason as an error, then fails with a general message.
  const auto giveUp = [this](const Text& complaint) {
    LogError(complaint);
    Fail(u"Unable to update reference!");
  };
  const Text key = u"TypeLib\\" + library.Guid;
  LogInfo(u"Checking for current version of TypeLib in registry  key : ", key);
  const std::vector<Text> versions = TRegistryKey(TRegistryRoot::HKEY_CLASSES_ROOT, key).KeyNames();
  if (versions.empty()) giveUp(u"No version keys found under : " + key);

  Text latest;
  // The versions are compared as numbers, because the order of texts would be wrong: "10.0" means
  // 16 and is higher than "9.0", although it sorts before it as text.
  for (const Text& version : versions) {  // two hexadecimal numbers, such as "2.a"
    LogInfo(u"Processing Key : ", version);
    const size_t point = version.find(u'.');
    // A key without a point is no version and is passed over.
    if (point == Text::npos) continue;
    const uint64_t major = TryHex(version.substr(0, point)).value_or(0);
    const uint64_t minor = TryHex(version.substr(point + 1)).value_or(0);
    // The library itself holds the highest version so far. Pairs compare the major number first:
    // after "2.a", which is 2 and 10, a "1.f" is skipped, and a "2.b" replaces it.
    if (std::pair(major, minor) <= std::pair(library.Major, library.Minor)) continue;
    latest = version;
    library.Major = major;
    library.Minor = minor;
  }
  if (latest.empty()) giveUp(u"Unable to determine current version of TypeLib...");
  LogInfo(u"Found current version : ", latest);
}

// ---- The project ----

namespace {

// The first element that such a way leads to and that fits: "ItemGroup/COMReference".
template <class Fits> TXmlNode FindElement(const TXmlNode& from, TextView way, Fits fits) {
  // Splits off the first name of the way. For "ItemGroup/COMReference" the end is 9 and the rest
  // starts at 10; without a slash, find gives npos, and the minimum turns this into the whole
  // length, which marks the last step.
  const size_t end = std::min(way.find(u'/'), way.size());
  for (const TXmlNode& element : from.Elements(way.substr(0, end))) {
    if (end == way.size() && fits(element)) return element;
    if (end == way.size()) continue;
    // When nothing fits below this element, the loop goes on to its next sibling. A reference in
    // the third ItemGroup is found even though the first two have none that fits.
    if (const TXmlNode found = FindElement(element, way.substr(end + 1), fits)) return found;
  }
  return {};
}

}  // namespace

// Older projects have a way of their own to the reference, and attributes in place of elements.
void TPMDotNetComReferenceFixAction::UpdateReference(TXmlSource& project, const Text& way,
                                                     const Text& name, const TTypeLibrary& library) const {
  // The same three names serve as attributes in older projects and as child elements in newer
  // ones.
  const std::pair<TextView, Text> values[] = {{u"Guid", library.Guid},
                                              {u"VersionMajor", UIntToText(library.Major)},
                                              {u"VersionMinor", UIntToText(library.Minor)}};
  // The search starts at the parent of the root, because the way begins with the name of the root
  // element itself. A reference with the right name but another WrapperTool does not count.
  const TXmlNode older = FindElement(project.Root().Parent(), way, [&](const TXmlNode& reference) {
    return reference.GetAttribute(u"Name") == name && reference.GetAttribute(u"WrapperTool") == u"tlbimp";
  });
  if (older) {
    for (auto& [attribute, value] : values) project.SetAttribute(older, attribute, value);
    return;
  }
  const TXmlNode reference =
      FindElement(project.Root().Parent(), u"Project/ItemGroup/COMReference",
                  [&](const TXmlNode& each) { return each.GetAttribute(u"Include") == name; });
  if (!reference) Fail(u"Unable to locate reference in project file!");
  for (auto& [element, value] : values) {
    // Just existing elements are changed. If one of the three is absent, the action fails and does
    // not add it.
    const TXmlNode child = reference.Child(element);
    if (!child) Fail(u"Unable to locate ", element == u"Guid" ? u"guid" : element, u" key in reference!");
    project.SetText(child, value);
  }
}

// ---- The page ----

// The filter for the file comes first, so that the dialog begins with it.
static Text ProjectFilterFor(TextView file) {
  const TProjectKind* present = ProjectKindOf(file);
  Text filter(present ? present->Filter : TextView());
  // For "app.vbproj" the result is the filter for VB.NET, then those for C# and J#. Without a
  // known extension all three follow in the order of the table, and the test for an empty filter
  // avoids a "|" at the front.
  for (const TProjectKind& kind : ProjectKinds)
    if (&kind != present) filter += Concat({filter.empty() ? u"" : u"|", kind.Filter});
  return filter;
}

void ComReferencePage(PageBuilder& p) {
  p.Name(u"Options");
  p.Section(u"Options");
  TControl& file = p.Edit(u"ProjectFile", u"Project file");
  // The filter is worked out from the path passed in at each click, so it follows what the user
  // has typed by then.
  file.ButtonClick = p.Browse(file, [](const Text& path) {
    return TPathDialog{.Ask = TPathDialog::Kind::OpenFile, .Title = u"Select Project File",
                       .Filter = ProjectFilterFor(path), .Path = path};
  });
  p.Edit(u"ReferenceName", u"Reference name");
  p.Note(u"should be as it appears in the references section in Visual Studio");
  p.Edit(u"ProgID", u"ProgID");
  p.Note(u"should be in the format Typlib.ClassName - e.g. Word.Document");
}

}  // namespace Orvane::DotNet
