#include "Forms/ValueList.h"
#include "PlugIns/DotNetFrameWork/Documentation/Sandcastle.h"

namespace Orvane::DotNet {
namespace {

struct TFileLines {
  TControl &Entry, &Lines;
};
// A list of files, a line for each, below a box with two buttons: one browses, and one adds what is in the box.
TFileLines AddFileLines(PageBuilder& p, TextView property, TextView filter) {
  TControl& entry = p.Add(TControlKind::Edit, {});
  entry.ButtonClick = p.Browse(entry, [filter = Text(filter)](const Text& path) {
    return TPathDialog{
        .Ask = TPathDialog::Kind::OpenFile, .Title = u"Select File", .Filter = filter, .Path = path};
  });
  TControl& lines = p.Memo(property);
  entry.SecondButtonClick = [&entry, &lines] {
    if (entry.GetText().empty()) return;
    const bool endsLine = lines.GetText().empty() || lines.GetText().ends_with(u'\n');
    lines.SetText(Concat({lines.GetText(), endsLine ? TextView() : CrLf, entry.GetText(), CrLf}));
    entry.SetText({});
  };
  return {entry, lines};
}

// Assemblies come from lines or from a file set of the project.
void AddAssemblySource(PageBuilder& p, TextView usesFileSet, TextView caption, TextView property, TextView filter,
                       TextView fileSet) {
  const TControl& byLines = p.Radio(usesFileSet, u"False", caption);
  const TFileLines files = AddFileLines(p, property, filter);
  p.EnabledWhile(files.Entry, byLines);
  p.EnabledWhile(files.Lines, byLines);
  const TControl& byFileSet = p.Radio(usesFileSet, u"True", u"Use FileSet");
  p.EnabledWhile(p.FileSetList(fileSet), byFileSet);
}

void AddLabelledFile(PageBuilder& p, TextView property, TextView caption, TextView filter) {
  p.FileEdit(property, u"Select File", filter).Caption = caption;
}

}  // namespace

void SandcastleReflectionPage(PageBuilder& p) {
  p.Name(u"Input && Output");
  p.Section(u"Input assemblies");
  AddAssemblySource(p, u"UseInputFileSet", u"Specify assemblies", u"Assemblies",
                    u".Net Assemblies (*.dll, *.exe)|*.dll;*.exe|All Files (*.*)|*.*", u"InputFileSetName");
  p.Section(u"Output file");
  p.FileEdit(u"OutputFile", u"Select File", u"All Files (*.*)|*.*");
}

void SandcastleReflectionOptionsPage(PageBuilder& p) {
  p.Name(u"Options");
  p.Section(u"Dependency assemblies");
  AddAssemblySource(p, u"UseDependencyFileSet", u"Specify dependency assemblies", u"DependencyAssemblies",
                    u".Net Assemblies|*.dll;*.exe|All Files|*.*", u"DependencyFileSetName");
  p.Section(u"Output content");
  p.Check(u"IncludeInternal", u"Include internal APIs in output");
  p.Check(u"IncludeNamespace", u"Include namespaces in output");
}

void SandcastleTopicsPage(PageBuilder& p) {
  p.Name(u"BuildAssembler Options");
  p.Section(u"Options");
  AddLabelledFile(p, u"ManifestFile", u"Manifest location", u"XML Manifest (*.xml)|*.xml|All Files (*.*)|*.*");
  AddLabelledFile(p, u"ConfigFile", u"Configuration file location",
                  u"Configuration File (*.config)|*.config|All Files (*.*)|*.*");
  p.Note(u"Note: The working directory will be set to the directory that contains the configuration file.");
}

void SandcastleTransformPage(PageBuilder& p) {
  constexpr TextView xmlFiles = u"Xml Files (*.xml)|*.xml|All Files (*.*)|*.*";
  p.Name(u"XslTransform Options");
  p.Section(u"File locations");
  AddLabelledFile(p, u"InputFile", u"Input file", xmlFiles);
  AddLabelledFile(p, u"OutputFile", u"Output file", xmlFiles);
  p.Note(u"Transform files");
  AddFileLines(p, u"TransformFiles", u"Xsl Files (*.xsl)|*.xsl|All Files (*.*)|*.*");
}

void SandcastleTransformArgumentsPage(PageBuilder& p) {
  p.Name(u"Arguments");
  p.Section(u"Arguments");
  AddValueList(p, u"Arguments", {});
}

void SandcastleOptionsPage(PageBuilder& p) {
  p.Name(u"SandCastle Options");
  p.Section(u"SandCastle location");
  for (TextView tool : {u"MRefBuilder", u"BuildAssembler", u"XslTransform"})
    AddLabelledFile(p, Concat({tool, u"Path"}), Concat({tool, u" location"}),
                    Concat({tool, u".exe|", tool, u".exe|All Files|*.*"}));
}

}  // namespace Orvane::DotNet
