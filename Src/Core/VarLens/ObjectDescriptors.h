#pragma once

#include "Core/VarLens/Members.h"
#include "Core/VarLens/ReferableObjects.h"

namespace Orvane {

class TProjectDescriptor : public TTypedDescriptor<> {
public:
  explicit TProjectDescriptor(const Ref<IReferableProject>& project);
  const Ref<IReferableProject>& GetProject() const { return FProject; }
  Variant GetValue() const override { return FProject->GetName(); }

private:
  const Ref<IReferableProject> FProject;
};

class TPropertySetDescriptor : public TBaseDescriptor {
public:
  explicit TPropertySetDescriptor(const Ref<IReferablePropertySet>& propertySet) : FPropertySet(propertySet) {}
  Text GetObjectTypeName() const override { return u"propertyset"; }
  std::vector<Text> GetMemberNames() const override { return FPropertySet->GetMemberNames(); }
  Ref<IDescriptor> TryGetMember(TextView name) override;
  Variant GetValue() const override { return FPropertySet->ToString(); }

private:
  const Ref<IReferablePropertySet> FPropertySet;
};

// Beside its members it knows names with options: "AllFiles:quote=single:sep=comma" and "File2:quote=double".
class TFileSetDescriptor : public TTypedDescriptor<> {
public:
  explicit TFileSetDescriptor(const Ref<IReferableFileSet>& fileSet);
  const Ref<IReferableFileSet>& GetFileSet() const { return FFileSet; }
  Ref<IDescriptor> TryGetMember(TextView name) override;
  Variant GetValue() const override;  // a line a file

private:
  Text AllFilesByOptions(TextView name) const;
  std::optional<Text> FileByOptions(TextView name) const;

  const Ref<IReferableFileSet> FFileSet;
};

class TTriggerFilesDescriptor : public TTypedDescriptor<> {
public:
  explicit TTriggerFilesDescriptor(const Ref<IReferableTriggerFiles>& files);
  const Ref<IReferableTriggerFiles>& GetTriggerFiles() const { return FFiles; }
  Ref<IDescriptor> TryGetMember(TextView name) override;
  Variant GetValue() const override { return FFiles->GetFileName(); }

private:
  const Ref<IReferableTriggerFiles> FFiles;
};

// One of them, by its index.
class TTriggerFileInfoDescriptor : public TTypedDescriptor<IFunctionDescriptor> {
public:
  explicit TTriggerFileInfoDescriptor(const Ref<IReferableTriggerFiles>& files);
  void SetParameters(TParameters parameters) override;
  const TReferableTriggerFile& GetFile() const { return FFile; }
  Variant GetValue() const override { return FFile.FileName; }

private:
  const Ref<IReferableTriggerFiles> FFiles;
  TReferableTriggerFile FFile;
};

}  // namespace Orvane
