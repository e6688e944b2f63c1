#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Core/VarLens/ReferableObjects.h"
#include "Runtime/NameMap.h"

// A project with a property set "Build", a file set "Src" and trigger files.
namespace Orvane {

struct FakePropertySet : TObject, IReferablePropertySet {
  Text ToString() const override { return u"1.2.3.4"; }
  std::vector<Text> GetMemberNames() const override { return {u"MajorVersion", u"CompanyName"}; }
  std::optional<Text> TryGetProperty(TextView name) const override {
    Reads++;
    if (SameText(name, u"MajorVersion")) return u"1";
    if (SameText(name, u"CompanyName")) return u"A 100% company";
    return std::nullopt;
  }
  mutable int Reads = 0;
};

struct FakeFileSet : TObject, IReferableFileSet {
  std::vector<Text> Files{u"a.cs", u"b.cs", u"c.cs"};
  int GetCount() const override { return int(Files.size()); }
  Text GetFileName(int index) const override {
    return index >= 0 && index < GetCount() ? Files[size_t(index)] : Text();
  }
  TFileSetQuoteType GetOutputQuoting() const override { return TFileSetQuoteType::qtSingle; }
  TFileSetSepType GetOutputSeparator() const override { return TFileSetSepType::spComma; }
  // Shows what it was asked for.
  Text GetFileListAsString(TFileSetQuoteType quoting, TFileSetSepType separator) const override {
    return Concat({EnumInfo::Of<TFileSetQuoteType>().NameOf(int64_t(quoting)), u" ",
                   EnumInfo::Of<TFileSetSepType>().NameOf(int64_t(separator))});
  }
};

struct FakeTriggerFiles : TObject, IReferableTriggerFiles {
  std::vector<TReferableTriggerFile> Files{{u"x.c", u"ann", u"edit", u"mended"},
                                           {u"y.c", u"bob", u"add", u""}};
  int GetCount() const override { return int(Files.size()); }
  TReferableTriggerFile GetFile(int index) const override { return Files.at(size_t(index)); }
  Text GetFileName() const override { return u"/ci/triggers.xml"; }
};

struct FakeProject : TSerializableObject, IReferableProject {
  Text GetName() const override { return u"/work/app/Main.opj"; }
  Ref<IReferablePropertySet> FindPropertySet(TextView name) const override {
    return SameText(name, u"Build") ? PropertySet : nullptr;
  }
  Ref<IReferableFileSet> FindFileSet(TextView name) const override {
    return SameText(name, u"Src") || SameText(name, u"PM") ? Make<FakeFileSet>() : nullptr;
  }
  std::vector<Text> GetReferableNames() const override { return {u"Build", u"Src"}; }
  Ref<IReferableTriggerFiles> GetTriggerFiles() const override { return TriggerFiles; }
  Ref<FakePropertySet> PropertySet = Make<FakePropertySet>();
  Ref<FakeTriggerFiles> TriggerFiles = Make<FakeTriggerFiles>();
};

}  // namespace Orvane
