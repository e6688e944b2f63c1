/*
 * Declares the actions that run sn.exe, with a common base that names the tool once for all of
 * them. Each derived action keeps its settings in private fields, publishes them in a static
 * Describe and turns them into arguments in GetCommandLine. The verifying action also decides for
 * itself what the exit code means. The page functions at the end build the matching settings
 * pages.
 */
#pragma once

#include "PlugIns/DotNetFrameWork/DotNetAction.h"

// Strong names of assemblies, by sn.exe.
namespace Orvane::DotNet {

class TSNBaseAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TSNBaseAction>& c) { c.Base<TPMDotNetAction>(); }
  TDotNetTool GetTool() const override { return {.Name = u"sn.exe", .Kind = ttSDK, .FollowsDefault = true}; }
};

class TSNGenerateKeyPair : public TSNBaseAction {
public:
  static void Describe(ClassBuilder<TSNGenerateKeyPair>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  Text FOutputFile;
};

class TSNVerifyAssembly : public TSNBaseAction {
public:
  static void Describe(ClassBuilder<TSNVerifyAssembly>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;
  // Succeeds when validity and expectation agree. Exit code 0 is a success normally and a failure
  // with FFailIfValid; exit code 1 is the reverse.
  bool InterpretResult(uint32_t exitCode) override { return (exitCode == 0) != FFailIfValid; }

private:
  Text FAssembly;
  bool FForce = false, FFailIfValid = false;
};

class TSNInstallKeyPair : public TSNBaseAction {
public:
  static void Describe(ClassBuilder<TSNInstallKeyPair>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  Text FKeyFile, FContainerFile;
};

enum class TSNExtractFromType { extractFromKeyFile, extractFromAssembly, extractFromContainer };
// Lists the names that the radio buttons of the page use as values, so a renamed enumerator must
// change here and there.
inline void Describe(EnumBuilder<TSNExtractFromType>& e) {
  e.Members(u"extractFromKeyFile extractFromAssembly extractFromContainer");
}
enum class TSNExtractToType { extractToKeyFile, extractToCSV, extractToClipboard };
inline void Describe(EnumBuilder<TSNExtractToType>& e) {
  e.Members(u"extractToKeyFile extractToCSV extractToClipboard");
}

class TSNExtractPublicKey : public TSNBaseAction {
public:
  static void Describe(ClassBuilder<TSNExtractPublicKey>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  // Returns a reference to one of the three source fields, valid only as long as this action
  // lives.
  const Text& GetSource() const;

  TSNExtractFromType FExtractFromType = TSNExtractFromType::extractFromKeyFile;
  // All three sources are stored side by side; FExtractFromType decides which one counts.
  Text FFromKeyFile, FFromAssembly, FFromContainer;
  TSNExtractToType FExtractToType = TSNExtractToType::extractToKeyFile;
  Text FToKeyFile, FToCSV;
};

class TSNResignAssembly : public TSNBaseAction {
public:
  static void Describe(ClassBuilder<TSNResignAssembly>& c);

protected:
  bool GetCommandLine(TCommandLine& line) override;

private:
  Text FAssembly;
  bool FUseKeyFile = true;
  Text FKeyFile, FContainer;
};

void GenerateKeyPairPage(PageBuilder& p);
void VerifyStrongNamePage(PageBuilder& p);
void InstallKeyPairPage(PageBuilder& p);
void ExtractPublicKeyPage(PageBuilder& p);
void ResignAssemblyPage(PageBuilder& p);

}  // namespace Orvane::DotNet
