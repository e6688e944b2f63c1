#include "Core/VarLens/ObjectDescriptors.h"
#include "Core/VarLens/ValueTypes.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Format.h"

namespace Orvane {
namespace {

template <Text TReferableTriggerFile::*Field>
Variant ReadTriggerFile(const TBaseDescriptor& file, const TParameters&);

constexpr TMember TriggerFileMembers[] = {
    {u"FileName", TextType, ReadTriggerFile<&TReferableTriggerFile::FileName>, TMember::Property},
    {u"UserName", TextType, ReadTriggerFile<&TReferableTriggerFile::UserName>, TMember::Property},
    {u"Action", TextType, ReadTriggerFile<&TReferableTriggerFile::Action>, TMember::Property},
    {u"Comment", TextType, ReadTriggerFile<&TReferableTriggerFile::Comment>, TMember::Property},
};
constexpr TReferenceType TriggerFileType{u"", TriggerFileMembers};

// One of them, by its index.
class TTriggerFileInfoDescriptor : public TTypedDescriptor<IFunctionDescriptor> {
public:
  explicit TTriggerFileInfoDescriptor(const Ref<IReferableTriggerFiles>& files)
      : TTypedDescriptor(TriggerFileType), FFiles(files) {}
  void SetParameters(TParameters parameters) override;
  const TReferableTriggerFile& GetFile() const { return FFile; }
  Variant GetValue() const override { return FFile.FileName; }

private:
  const Ref<IReferableTriggerFiles> FFiles;
  TReferableTriggerFile FFile;
};

template <Text TReferableTriggerFile::*Field>
Variant ReadTriggerFile(const TBaseDescriptor& file, const TParameters&) {
  return static_cast<const TTriggerFileInfoDescriptor&>(file).GetFile().*Field;
}

void TTriggerFileInfoDescriptor::SetParameters(TParameters parameters) {
  constexpr TextView wrongCount =
      u"No known definition of File takes [%d] argument(s). File function is defined as File(index : integer).";
  constexpr TextView wrongIndex =
      u"Invalid File index. The trigger files contains [%d] items, the requested index [%s] is invalid.";
  if (parameters.size() != 1) throw Exception(Format(wrongCount, {parameters.size()}));
  const int index = ParameterToInt(parameters[0], 0), count = FFiles->GetCount();
  if (count == 0) return;  // something else has started the build, and all is empty
  if (index < 0 || index >= count) throw Exception(Format(wrongIndex, {count, parameters[0]}));
  FFile = FFiles->GetFile(index);
}

class TTriggerFilesDescriptor : public TBaseDescriptor {
public:
  explicit TTriggerFilesDescriptor(const Ref<IReferableTriggerFiles>& files) : FFiles(files) {}
  Text GetObjectTypeName() const override { return u"TriggerFiles"; }
  std::vector<Text> GetMemberNames() const override { return {u"Count", u"FileName", u"File"}; }
  Ref<TBaseDescriptor> TryGetMember(TextView name) override {
    if (SameText(name, u"Count")) return Make<TValueDescriptor>(IntegerType, FFiles->GetCount());
    if (SameText(name, u"FileName")) return Make<TValueDescriptor>(TextType, FFiles->GetFileName());
    return name.starts_with(u"File") ? Make<TTriggerFileInfoDescriptor>(FFiles) : nullptr;
  }
  Variant GetValue() const override { return FFiles->GetFileName(); }

private:
  const Ref<IReferableTriggerFiles> FFiles;
};

}  // namespace

Ref<TBaseDescriptor> DescribeTriggerFiles(const Ref<IReferableTriggerFiles>& triggerFiles) {
  return Make<TTriggerFilesDescriptor>(triggerFiles);
}

}  // namespace Orvane
