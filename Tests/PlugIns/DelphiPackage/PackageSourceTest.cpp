#include "PlugIns/DelphiPackage/Compiler/PackageSource.h"

#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane::Delphi {

using enum TCompilerVersion;

class PackageSource : public testing::Test {
protected:
  Bytes Read(TextView ending = {}) { return FileSystem::ReadFile(FFile + Text(ending)); }
  void Update(TCompilerVersion version) { UpdatePackageSource(FFile, version, *FOptions); }

  static constexpr BytesView Source =
      "package Ledger; // \xE4\r\n{$R *.res}\r\n{$align 1}\r\n {$ALIGN 1}\r\n{$RANGECHECKS OFF}\r\n"
      "{$REFERENCEINFO OFF}\r\n{$IMAGEBASE $1}\r\nend.\r\n";
  TemporaryFolder FFolder;
  Text FFile = FFolder.File(u"Ledger.dpk", Source);
  Ref<TDelphiCompilerOptions> FOptions = Make<TDelphiCompilerOptions>();
};

TEST_F(PackageSource, DirectivesFollowTheOptionsWhileItIsCompiled) {
  FOptions->RangeChecking = true;
  Update(Delphi7);
  const Bytes updated =
      "package Ledger; // \xE4\r\n{$R *.res}\r\n{$ALIGN 8}\r\n {$ALIGN 1}\r\n{$RANGECHECKS ON}\r\n"
      "{$DEFINITIONINFO ON}\r\n{$IMAGEBASE $00400000}\r\nend.\r\n";
  EXPECT_EQ(Read(), updated);
  RestorePackageSource(FFile);
  EXPECT_EQ(Read(), Source);
  EXPECT_EQ(Read(u".modified"), updated);
  EXPECT_FALSE(FileSystem::FileExists(FFile + u".bak"));

  Update(Delphi5);
  EXPECT_NE(Read().find("{$ALIGN ON}"), Bytes::npos);
}

TEST_F(PackageSource, ARunThatWasCutShortDoesNotCostTheOriginal) {
  Update(Delphi7);
  FOptions->RangeChecking = true;
  Update(Delphi7);
  RestorePackageSource(FFile);
  EXPECT_EQ(Read(), Source);
  // A backup that the user has made isn't restored, even if it differs in a directive alone.
  Bytes older(Source);
  older.replace(older.find("CHECKS OFF"), 10, "CHECKS ON");
  FFolder.File(u"Ledger.dpk.bak", older);
  Update(Delphi7);
  RestorePackageSource(FFile);
  EXPECT_EQ(Read(), Source);
}

TEST_F(PackageSource, AReadOnlySourceStays) {
  FileSystem::SetAttributes(FFile, {TFileAttribute::faReadOnly});
  EXPECT_EQ(ErrorOf([&] { Update(Delphi7); }), u"Cannot update package source - file is read only");
  EXPECT_EQ(Read(), Source);
}

}  // namespace Orvane::Delphi
