#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"
#include "Runtime/FileStream.h"

namespace Orvane::Files {

// A file that can be read as long as its action isn't stopped: large ones take minutes.
class TFileUntilStop : public TFileStream {
public:
  TFileUntilStop(const TPMAction& action, const Text& path) : TFileStream(path, FileMode::Read), FAction(action) {}
  size_t Read(void* buffer, size_t count) override;

private:
  const TPMAction& FAction;
};

Text MD5Of(const TPMAction& action, const Text& file);  // in capitals; raises when it can't be read

// The base of actions that tell a file's checksum, and may compare it with that of another file, or with a
// value.
class TFileChecksumAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TFileChecksumAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

protected:
  struct TTexts {
    TextView Name;     // "CRC32"
    TextView Short;    // "CRC"
    TextView Matches;  // stands before the value that matches
  };
  explicit TFileChecksumAction(const TTexts& texts) : FTexts(texts) {}
  template <class T>
  static void DescribeChecksum(ClassBuilder<T>& c, const TTexts& texts);
  static void BuildPage(PageBuilder& p, const TTexts& texts);
  virtual Text Calculate(const TExpanded& file, bool isSecond) = 0;  // or fails
  virtual bool IsSame(const Text& checksum, const Text& value) const = 0;

private:
  Text CalculateExisting(const TExpanded& file, bool isSecond);
  void CompareToFile(const Text& checksum);
  void CompareToValue(const Text& checksum);

  const TTexts& FTexts;
  Text FFileName, FCompareToFile, FCompareToValue;
  TVariableName FPMVariable;
  bool FFailIfDiffToFile = false, FFailIfDiffToValue = false;
};

class TPMFileCRCAction : public TFileChecksumAction {
public:
  static void Describe(ClassBuilder<TPMFileCRCAction>& c);
  static void BuildPage(PageBuilder& p);
  TPMFileCRCAction() : TFileChecksumAction(Texts) {}

protected:
  Text Calculate(const TExpanded& file, bool isSecond) override;
  bool IsSame(const Text& checksum, const Text& value) const override {
    const bool isHex = checksum.starts_with(u'$');  // other programs write no "$"
    return SameText(checksum, isHex && !value.starts_with(u'$') ? u"$" + value : value);
  }

private:
  static constexpr TTexts Texts{u"CRC32", u"CRC", u"CRC matches: "};
  bool FUseDecimal = false;
};

class TPMFileMD5Action : public TFileChecksumAction {
public:
  static void Describe(ClassBuilder<TPMFileMD5Action>& c);
  static void BuildPage(PageBuilder& p);
  TPMFileMD5Action() : TFileChecksumAction(Texts) {}

protected:
  Text Calculate(const TExpanded& file, bool isSecond) override;
  bool IsSame(const Text& checksum, const Text& value) const override { return SameText(checksum, value); }

private:
  static constexpr TTexts Texts{u"MD5", u"MD5", u"MD5 matches "};
};

enum class TFileHashAlgorithm { MD5, SHA1, SHA256, SHA384, SHA512 };
inline void Describe(EnumBuilder<TFileHashAlgorithm>& e) { e.Members(u"MD5 SHA1 SHA256 SHA384 SHA512"); }

class TFileHashAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TFileHashAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  Text FFileName;
  TVariableName FVariable;
  TFileHashAlgorithm FAlgorithm = TFileHashAlgorithm::SHA256;
  bool FUpperCase = false;
};
void FileHashPage(PageBuilder& p);

}  // namespace Orvane::Files
