/*
 * Implements five actions that run sn.exe, each with its settings, its command line and its page.
 * Describe publishes the fields and states which of them must be filled. GetCommandLine then picks
 * the option of the tool and adds the operands, whose order matters because sn.exe knows them by
 * position. Two actions have alternative settings, of which only the selected one is demanded and
 * passed on. The page functions tie their controls to the settings by published name, so those
 * names must match the ones in Describe.
 */
#include "PlugIns/DotNetFrameWork/Tools/StrongNames.h"

#include "Core/Actions/OtherLetters.h"
#include "PlugIns/DotNetFrameWork/PageParts.h"
#include "PlugIns/DotNetFrameWork/ToolPaths.h"
#include "Runtime/FileSystem.h"

#include <algorithm>

namespace Orvane::DotNet {

// ---- Generate a key pair ----

void TSNGenerateKeyPair::Describe(ClassBuilder<TSNGenerateKeyPair>& c) {
  c.Base<TSNBaseAction>().Title(u"Generate Key Pair").HelpPage(2660, u"Plugins\\DotNetGenerateKeyPair.html");
  c.Published(u"OutputFile", &TSNGenerateKeyPair::FOutputFile);
  c.Required(u"Output file", u"Output filename has not been set", &TSNGenerateKeyPair::FOutputFile);
}

bool TSNGenerateKeyPair::GetCommandLine(TCommandLine& line) {
  line.AddPath(u"-k", u"Output File", FOutputFile, Required);
  return true;
}

void GenerateKeyPairPage(PageBuilder& p) {
  p.Name(u"Generate Key Pair");
  p.Section(u"Output file");
  TControl& file = p.Edit(u"OutputFile");
  // The dialog starts from the text of the box, or from keypair.snk when the box is empty. That
  // name is only the dialog's proposal: the check below still refuses a blank box.
  file.ButtonClick = p.Browse(file, [](const Text& path) {
    return TPathDialog{.Ask = TPathDialog::Kind::OpenFile,
                       .Title = u"Select File",
                       .Filter = Text(KeyFiles),
                       .Path = path.empty() ? u"keypair.snk" : path};
  });
  // An empty text as the answer means that there is no complaint.
  p.Validate([&] { return file.GetText().empty() ? u"Output file cannot be blank" : Text(); });
  AddToolVersion(p);
}

// ---- Verify ----

void TSNVerifyAssembly::Describe(ClassBuilder<TSNVerifyAssembly>& c) {
  using T = TSNVerifyAssembly;
  c.Base<TSNBaseAction>()
      .Title(u"Verify Assembly Strong Name")
      .HelpPage(2670, u"Plugins\\DotNetVerifyAssembly.html");
  c.Published(u"Assembly", &T::FAssembly);
  c.Published(u"Force", &T::FForce).Default();
  c.Published(u"FailIfValid", &T::FFailIfValid).Default();
  c.Required(u"Assembly", u"Assembly filename has not been set", &T::FAssembly);
}

// Uses -vf instead of -v when verification is to be forced. The meaning of the tool's exit code is
// settled afterwards by InterpretResult, which turns it round when FFailIfValid is set.
bool TSNVerifyAssembly::GetCommandLine(TCommandLine& line) {
  const TExpanded assembly = ExpandUnquoted(*this, u"Assembly", FAssembly);
  // For the tool, a missing assembly is the same as an invalid one.
  if (FFailIfValid && !assembly.empty() && !FileSystem::FileExists(assembly.Value))
    Fail(u"Assembly does not exist : ", assembly, ButThereIs(assembly));
  line.AddPath(FForce ? u"-vf" : u"-v", u"Assembly", FAssembly, Required);
  return true;
}

void VerifyStrongNamePage(PageBuilder& p) {
  p.Name(u"Verify Strong Name");
  p.Section(u"Assembly");
  AddFileEdit(p, u"Assembly", AssemblyFiles, u"Assembly");
  p.Check(u"Force", u"Force");
  p.Check(u"FailIfValid", u"Fail if valid strong name");
  AddToolVersion(p);
}

// ---- Install a key pair ----

void TSNInstallKeyPair::Describe(ClassBuilder<TSNInstallKeyPair>& c) {
  using T = TSNInstallKeyPair;
  c.Base<TSNBaseAction>().Title(u"Install Key file").HelpPage(2680, u"Plugins\\DotNetInstallKeyPair.html");
  c.Published(u"KeyFile", &T::FKeyFile);
  c.Published(u"ContainerFile", &T::FContainerFile);
  c.Required(u"Key file", u"Key filename has not been set", &T::FKeyFile);
}

bool TSNInstallKeyPair::GetCommandLine(TCommandLine& line) {
  line.AddPath(u"-i", u"Key File", FKeyFile, Required);
  // The container is a name and not a file, so it goes in by AddOption where the key file uses
  // AddPath. It must come second, as -i expects the key file first.
  line.AddOption({}, u"Container File", FContainerFile, Required);
  return true;
}

void InstallKeyPairPage(PageBuilder& p) {
  p.Name(u"Install Key Pair");
  p.Section(u"Key pair");
  AddFileEdit(p, u"KeyFile", KeyFiles, u"Key file:");
  AddFileEdit(p, u"ContainerFile", {}, u"Container:");
  AddToolVersion(p);
}

// ---- Extract a public key ----

using enum TSNExtractFromType;
using enum TSNExtractToType;

void TSNExtractPublicKey::Describe(ClassBuilder<TSNExtractPublicKey>& c) {
  using T = TSNExtractPublicKey;
  c.Base<TSNBaseAction>().Title(u"Extract Public Key").HelpPage(2690, u"Plugins\\DotNetExtractPublicKey.html");
  c.Published(u"ExtractFromType", &T::FExtractFromType).Default();
  c.Published(u"FromKeyFile", &T::FFromKeyFile);
  c.Published(u"FromAssembly", &T::FFromAssembly);
  c.Published(u"FromContainer", &T::FFromContainer);
  c.Published(u"ExtractToType", &T::FExtractToType).Default();
  c.Published(u"ToKeyFile", &T::FToKeyFile);
  c.Published(u"ToCSV", &T::FToCSV);

  // Makes a rule that applies only while the given type setting has the given value. With
  // extractFromAssembly and an empty FFromAssembly, the Assembly rule fails, while the Key File
  // and Container rules pass because their value is not the selected one. The auto parameters let
  // it serve both enums. The inner lambda copies what it captures, since the parameters of this
  // helper are gone when the rule is tested later.
  const auto needs = [&](TextView setting, TextView complaint, auto type, auto value, Text T::*field) {
    c.Required(setting, complaint, [=](const T& t) { return t.*type != value || !(t.*field).empty(); });
  };
  const auto from = &T::FExtractFromType;
  needs(u"Key File", u"Key file has not been set", from, extractFromKeyFile, &T::FFromKeyFile);
  needs(u"Assembly", u"Assembly filename has not been set", from, extractFromAssembly, &T::FFromAssembly);
  needs(u"Container", u"Container has not been set", from, extractFromContainer, &T::FFromContainer);
  // There is no rule for extractToClipboard, as that target has no field to fill.
  const auto to = &T::FExtractToType;
  needs(u"Key File", u"Extract to key filename has not been set", to, extractToKeyFile, &T::FToKeyFile);
  needs(u"CSV File", u"Extract to CSV filename has not been set", to, extractToCSV, &T::FToCSV);
  c.Help({u"FromKeyFile=With extractFromKeyFile",
          u"FromAssembly=With extractFromAssembly",
          u"FromContainer=With extractFromContainer",
          u"ToKeyFile=With extractToKeyFile",
          u"ToCSV=With extractToCSV"});
}

namespace {

// What the tool can do.
struct TExtraction {
  TSNExtractFromType From;
  TSNExtractToType To;
  TextView Option;
};
// Of the nine pairs of source and target, the five listed here are accepted. An assembly or a
// container can go to a key file only. The CSV file and the clipboard share -o: sn.exe writes to
// the clipboard when no output file follows. Keep each pair unique, because the search stops at
// the first match.
constexpr TExtraction Extractions[] = {{extractFromAssembly, extractToKeyFile, u"-e"},
                                       {extractFromKeyFile, extractToCSV, u"-o"},
                                       {extractFromKeyFile, extractToClipboard, u"-o"},
                                       {extractFromKeyFile, extractToKeyFile, u"-p"},
                                       {extractFromContainer, extractToKeyFile, u"-pc"}};

}  // namespace

// Returns the field that belongs to the selected source type. The container is the fallback, so a
// new source type would end up there unless it gets its own test.
const Text& TSNExtractPublicKey::GetSource() const {
  if (FExtractFromType == extractFromAssembly) return FFromAssembly;
  return FExtractFromType == extractFromKeyFile ? FFromKeyFile : FFromContainer;
}

// Looks up the option for the chosen pair, then adds the source and the target. From app.dll to
// pub.snk this gives "-e app.dll pub.snk"; from key.snk to the clipboard it gives "-o key.snk" and
// nothing more.
bool TSNExtractPublicKey::GetCommandLine(TCommandLine& line) {
  const auto extraction = std::ranges::find_if(Extractions, [this](const TExtraction& each) {
    return each.From == FExtractFromType && each.To == FExtractToType;
  });
  // The code below reads through the iterator, so it depends on Fail not returning: at the end of
  // the table there is no entry to read.
  if (extraction == std::end(Extractions)) Fail(u"The options for the infile and outfile are not valid");
  // A container name is not a file name, so it must not be handled as a path like the two other
  // sources.
  const bool isInContainer = FExtractFromType == extractFromContainer;
  line.AddOption(extraction->Option, u"Extract From", GetSource(),
                 {.IsRequired = true, .Setting = isInContainer ? TToolSetting::Any : TToolSetting::Path});
  if (FExtractToType == extractToKeyFile) line.AddPath({}, u"Extract To", FToKeyFile, Required);
  if (FExtractToType == extractToCSV) line.AddPath({}, u"Extract To", FToCSV);
  return true;
}

void ExtractPublicKeyPage(PageBuilder& p) {
  p.Name(u"Extract Public Key");
  p.Section(u"Extract from");
  // Radio buttons with the same setting name form one choice. The second text is the enumerator's
  // name as listed in the Members call of the enum, so the two have to stay equal.
  p.Radio(u"ExtractFromType", u"extractFromKeyFile", u"Extract the public key from a key file");
  AddFileEdit(p, u"FromKeyFile", KeyFiles);
  p.Radio(u"ExtractFromType", u"extractFromAssembly", u"Extract the public key from an assembly");
  AddFileEdit(p, u"FromAssembly", AssemblyFiles);
  p.Radio(u"ExtractFromType", u"extractFromContainer", u"Extract the public key from a container");
  AddFileEdit(p, u"FromContainer", {});
  p.Section(u"Extract to");
  p.Radio(u"ExtractToType", u"extractToKeyFile", u"Output to key file");
  AddFileEdit(p, u"ToKeyFile", KeyFiles);
  p.Radio(u"ExtractToType", u"extractToCSV", u"Output to CSV");
  AddFileEdit(p, u"ToCSV", u"CSV Files (*.csv)|*.csv");
  p.Radio(u"ExtractToType", u"extractToClipboard", u"Output to clipboard as CSV");
  AddToolVersion(p);
}

// ---- Sign again ----

void TSNResignAssembly::Describe(ClassBuilder<TSNResignAssembly>& c) {
  using T = TSNResignAssembly;
  c.Base<TSNBaseAction>().Title(u"Re-sign Assembly").HelpPage(2700, u"Plugins\\DotNetResignAssembly.html");
  c.Published(u"Assembly", &T::FAssembly);
  c.Published(u"UseKeyFile", &T::FUseKeyFile).Default();
  c.Published(u"KeyFile", &T::FKeyFile);
  c.Published(u"Container", &T::FContainer);
  c.Required(u"Assembly", u"Assembly filename has not been set", &T::FAssembly);
  // This rule and the next exclude each other through FUseKeyFile, so exactly one of the two
  // fields is demanded. The other may hold a leftover value, which GetCommandLine ignores.
  c.Required(u"Key File", u"Key file has not been set",
             [](const T& t) { return !t.FUseKeyFile || !t.FKeyFile.empty(); });
  c.Required(u"Container", u"Container has not been set",
             [](const T& t) { return t.FUseKeyFile || !t.FContainer.empty(); });
  c.Help({u"KeyFile=With UseKeyFile",
          u"Container=Without UseKeyFile: the key container"});
}

// The option tells the tool how to read the last operand: -R takes a key file, -Rc a container.
// The assembly comes before it in both cases, as in "-R app.dll key.snk".
bool TSNResignAssembly::GetCommandLine(TCommandLine& line) {
  line.AddPath(FUseKeyFile ? u"-R" : u"-Rc", u"Assembly", FAssembly, Required);
  if (FUseKeyFile) line.AddPath({}, u"Key File", FKeyFile, Required);
  else line.AddOption({}, u"Container", FContainer, Required);
  return true;
}

void ResignAssemblyPage(PageBuilder& p) {
  p.Name(u"Re-sign Assembly");
  p.Section(u"Assembly");
  AddFileEdit(p, u"Assembly", AssemblyFiles, u"Assembly");
  p.Section(u"Sign with");
  // UseKeyFile is a bool shown as two radio buttons, so the choices are the texts True and False
  // instead of enumerator names.
  p.Radio(u"UseKeyFile", u"True", u"Key file");
  AddFileEdit(p, u"KeyFile", KeyFiles);
  p.Radio(u"UseKeyFile", u"False", u"Container");
  AddFileEdit(p, u"Container", {});
  AddToolVersion(p);
}

}  // namespace Orvane::DotNet
