#include "PlugIns/FileAndMiscPackage/Files/Checksums.h"

#include "Core/Actions/Complaints.h"
#include "Core/Utils/Crypto/Hash.h"
#include "Core/Utils/Files/FileInfo.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::Files {

size_t TFileUntilStop::Read(void* buffer, size_t count) {
  FAction.FailIfStopped();
  return TFileStream::Read(buffer, count);
}

Text MD5Of(const TPMAction& action, const Text& file) {
  TFileUntilStop content(action, file);
  return UpperAscii(THash::GetHashString(content, THashAlgorithm::MD5));
}

// ---- CRC32 and MD5 ----

void TFileChecksumAction::Describe(ClassBuilder<TFileChecksumAction>& c) {
  using T = TFileChecksumAction;
  c.Base<TPMAction>();
  c.Published(u"FileName", &T::FFileName);
  c.Published(u"PMVariable", &T::FPMVariable);
  c.Published(u"FailIfDiffToFile", &T::FFailIfDiffToFile).Default();
  c.Published(u"CompareToFile", &T::FCompareToFile);
  c.Required(u"File Name", u"Filename has not been set", &T::FFileName);
}

template <class T>
void TFileChecksumAction::DescribeChecksum(ClassBuilder<T>& c, const TTexts& texts) {
  const auto [name, shortName, matches] = texts;
  const Text failIfDifferent = Concat({u"FailIfDiffTo", shortName}),
             compareTo = Concat({u"CompareTo", shortName});
  c.template Base<TFileChecksumAction>().Title(Concat({u"Calculate File ", name}));
  c.Published(failIfDifferent, &TFileChecksumAction::FFailIfDiffToValue).Default();
  c.Published(compareTo, &TFileChecksumAction::FCompareToValue);
  c.Captions({Concat({u"[File ", name, u"]"}), u"FileName=Filename", u"PMVariable=Variable",
              u"FailIfDiffToFile=Fail if Different to File", u"CompareToFile=Comparison filename",
              Concat({failIfDifferent, u"=Fail if Different to ", shortName}),
              Concat({compareTo, u"=Comparison ", shortName})});
  const Text fails =
      Concat({u"=The action will fail if the ", name, u" of the main file is different from "});
  c.Help({Concat({u"FileName=Name of file to calculate the ", name}),
          Concat({u"PMVariable=Save the value of the file's ", name, u" to the variable"}),
          Concat({u"FailIfDiffToFile", fails, u"the ", name, u" of the comparison file"}),
          Concat({u"CompareToFile=The name of the 2nd file to calculate the ", name, u" of"}),
          Concat({failIfDifferent, fails, u"this specified ", name}),
          Concat({compareTo, u"=The comparison ", name})});
  c.Needs({u"CompareToFile=FailIfDiffToFile", Concat({compareTo, u"=", failIfDifferent})});
}

Text TFileChecksumAction::GetFormattedDescription() const {
  Text comparisons;
  if (FFailIfDiffToFile) comparisons += Concat({u" and compare to file: ", Path::Name(FCompareToFile)});
  if (FFailIfDiffToValue) comparisons += Concat({u" and compare to ", FTexts.Name, u": ", FCompareToValue});
  return Concat(
      {GetActionName(), u" [", comparisons.empty() ? FFileName : Path::Name(FFileName), comparisons, u"]"});
}

bool TFileChecksumAction::Execute() {
  const TExpanded file = ExpandRequired(u"FileName", FFileName);
  const Text checksum = CalculateExisting(file, false);
  LogInfo(FTexts.Name, u" for ", file, u" is ", checksum);
  if (!FPMVariable.empty()) SetVariable(FPMVariable, checksum);
  if (FFailIfDiffToFile) CompareToFile(checksum);
  if (FFailIfDiffToValue) CompareToValue(checksum);
  LogSuccess(u"Success");
  return true;
}

Text TFileChecksumAction::CalculateExisting(const TExpanded& file, bool isSecond) {
  if (!FileSystem::FileExists(file.Value)) Fail(u"File not found: ", file, ButThereIs(file));
  return Calculate(file, isSecond);
}

void TFileChecksumAction::CompareToFile(const Text& checksum) {
  const TExpanded file = ExpandRequired(u"Compare to File", FCompareToFile);
  const Text other = CalculateExisting(file, true);
  if (other != checksum) {
    LogError(FTexts.Short, u" don't match");
    Fail(u"File 2 ", FTexts.Short, u": ", other);
  }
  LogSuccess(FTexts.Short, u" matches file: ", file);
}

void TFileChecksumAction::CompareToValue(const Text& checksum) {
  // A program that prints the value ends it with a line break.
  const TExpanded value = ExpandRequired(Concat({u"Compare to ", FTexts.Short}), FCompareToValue).Changed(Trim);
  if (!IsSame(checksum, value.Value)) {
    LogError(FTexts.Short, u" don't match");
    Fail(u"Compare to ", FTexts.Short, u": ", value);
  }
  LogSuccess(FTexts.Matches, FCompareToValue);
}

void TFileChecksumAction::BuildPage(PageBuilder& p, const TTexts& texts) {
  const auto [name, shortName, matches] = texts;
  auto addFile = [&](TextView property) {
    p.FileEdit(property, u"Select File", u"All Files|*.*").Hint = u"Browse for file";
  };
  p.Section(u"Main file");
  addFile(u"FileName");
  p.VariableList(u"PMVariable", Concat({u"Save ", name, u" to variable"}));
  p.Section(u"Comparison");
  p.Check(u"FailIfDiffToFile", Concat({u"Fail if ", name, u" is different to file"}));
  addFile(u"CompareToFile");
  p.Check(Concat({u"FailIfDiffTo", shortName}), Concat({u"Fail if ", name, u" is different to ", name}));
  p.Edit(Concat({u"CompareTo", shortName}));
}

void TPMFileCRCAction::Describe(ClassBuilder<TPMFileCRCAction>& c) {
  DescribeChecksum(c, Texts);
  c.HelpPage(3290, u"Plugins\\FileCRC.html");
  c.Published(u"UseDecimal", &TPMFileCRCAction::FUseDecimal).Default();
  c.Captions({u"UseDecimal=Use Decimal"});
  c.Help(
      {u"UseDecimal=CRCs can be presented as in hexadecimal or decimal - checking this option will use the "
       u"decimal format, otherwise hexadecimal will be used"});
}

Text TPMFileCRCAction::Calculate(const TExpanded& file, bool isSecond) {
  return TryOrFail(isSecond ? u"Error getting crc32 for file 2 : " : u"Error getting crc32 : ", file, [&] {
    TFileUntilStop content(*this, file.Value);
    const Text crc = TFileInfo::GetFileCRC(content);
    return FUseDecimal ? UIntToText(TryHex(TextView(crc).substr(1)).value()) : crc;
  });
}

void TPMFileCRCAction::BuildPage(PageBuilder& p) {
  TFileChecksumAction::BuildPage(p, Texts);
  p.Section(u"Number base");
  p.Radio(u"UseDecimal", u"False", u"Hexidecimal");
  p.Radio(u"UseDecimal", u"True", u"Decimal");
}

void TPMFileMD5Action::Describe(ClassBuilder<TPMFileMD5Action>& c) {
  DescribeChecksum(c, Texts);
  c.HelpPage(3300, u"Plugins\\FileMD5.html");
}

Text TPMFileMD5Action::Calculate(const TExpanded& file, bool) {
  try {
    return MD5Of(*this, file.Value);
  } catch (const EOSError&) {
    Fail(u"Hash of file ", file, u" failed");
  }
}

void TPMFileMD5Action::BuildPage(PageBuilder& p) {
  p.Note(u"NOTe : This action is deprecated - use the Get File Hash action");
  TFileChecksumAction::BuildPage(p, Texts);
}

// ---- Get File Hash ----

void TFileHashAction::Describe(ClassBuilder<TFileHashAction>& c) {
  using T = TFileHashAction;
  c.Base<TPMAction>().Title(u"Get File Hash").HelpPage(3301);
  c.Published(u"FileName", &T::FFileName);
  c.Published(u"Variable", &T::FVariable);
  c.Published(u"Algorithm", &T::FAlgorithm).Default();
  c.Published(u"UpperCase", &T::FUpperCase).Default();
  c.Required(u"File Name", u"Filename has not been set", &T::FFileName);
}

Text TFileHashAction::GetFormattedDescription() const {
  return Concat({GetActionName(), u" [", Path::Name(FFileName), u"]"});
}

bool TFileHashAction::Execute() {
  const TExpanded file = ExpandRequired(u"FileName", FFileName);
  if (!FileSystem::FileExists(file.Value)) Fail(u"File [", file, u"] does not exist", ButThereIs(file));
  TFileUntilStop content(*this, file.Value);
  Text hash = THash::GetHashString(content, THashAlgorithm(FAlgorithm));
  if (FUpperCase) hash = UpperAscii(hash);
  const Text result = Concat(
      {LowerAscii(EnumInfo::Of<TFileHashAlgorithm>().NameOf(int64_t(FAlgorithm))), u" hash [", hash, u"]"});
  if (FVariable.empty()) {
    LogSuccess(u"File [", file, u"] ", result);
  } else {
    SetVariable(FVariable, hash);
    LogSuccess(u"Variable [", FVariable, u"] set to ", result);
  }
  return true;
}

void FileHashPage(PageBuilder& p) {
  p.Name(u"File");
  p.Section(u"Get File Hash");
  p.FileEdit(u"FileName", u"Select File", u"All Files|*.*").Hint = u"File to get the hash for";
  p.Choice(u"Algorithm", {u"MD5", u"SHA1", u"SHA256", u"SHA384", u"SHA512"}, u"Algorithm");
  p.Check(u"UpperCase", u"Uppercase");
  p.VariableList(u"Variable", u"Save Hash to variable");
}

}  // namespace Orvane::Files
