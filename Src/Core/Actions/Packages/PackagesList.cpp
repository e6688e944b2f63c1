#include "Core/Actions/Packages/PackagesList.h"

#include "Core/Options/OptionsStore.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace {

constexpr TextView KnownSection = u"KnownPackages";
constexpr TextView DisabledSection = u"DisabledPackages";
constexpr TextView RemovedSection = u"RemovedActionDefPackages";

bool IsActionDefPackage(TextView file) {
  Text extension = Path::Extension(file);
  return SameText(extension, u".pmap") || SameText(extension, u".pmapx") || SameText(extension, u".pkg");
}

// A package and its enciphered form are the same one.
Text EncipheredForm(TextView file) {
  return SameText(Path::Extension(file), u".pmap") ? Concat({file, u"x"}) : Text();
}

Text BelowProgram(TextView file) {
  return file.empty() || Path::IsAbsolute(file) ? Text(file) : Path::Join(KnownFolders::Application(), file);
}

// So that the settings stay right when the program moves.
Text SeenFromProgram(TextView path) {
  Text program = KnownFolders::Application();
  return Path::IsWithin(path, program) ? Path::Relative(path, program) : Text(path);
}

void ReadNames(TPMOptionsStore& store, TextView section, TStrings& names) {
  store.SetKey(section);
  store.ReadCurrentSectionNames(names);
}

void WriteNames(TPMOptionsStore& store, TextView section, const TStrings& names) {
  store.SetKey(section, true);
  for (auto& name : names) store.WriteString(name.String, {});
}

}  // namespace

void TPMPackagesList::Load() {
  TStrings known, disabled;
  auto machine = NewOptionsReader(TPMOptionType::ktMachine);
  ReadNames(*machine, KnownSection, known);
  for (auto& file : known) AddPackage(file.String, machine->ReadString(file.String, file.String));
  ReadNames(*NewOptionsReader(TPMOptionType::ktUser), DisabledSection, disabled);
  for (auto& file : disabled) DisablePackage(file.String);
  ReadNames(*machine, RemovedSection, FRemovedActionDefPackages);
}

void TPMPackagesList::Save() const {
  // The user's own first: he may lack the rights for the rest.
  auto user = NewOptionsWriter(TPMOptionType::ktUser);
  WriteNames(*user, DisabledSection, FDisabledPackages);
  user->Commit();

  auto machine = NewOptionsWriter(TPMOptionType::ktMachine);
  machine->SetKey(KnownSection, true);
  for (auto& package : FKnownPackages)
    machine->WriteString(SeenFromProgram(package.File), package.Description);
  WriteNames(*machine, RemovedSection, FRemovedActionDefPackages);
  machine->Commit();
}

void TPMPackagesList::AddPackage(TextView file, TextView description, bool enabled) {
  Text path = BelowProgram(file), name = Path::Name(path);
  for (int i; (i = FRemovedActionDefPackages.IndexOf(name)) >= 0;) FRemovedActionDefPackages.Delete(i);
  FKnownPackages.push_back({path, Text(description)});
  if (!enabled) FDisabledPackages.Add(name);
}

void TPMPackagesList::DeletePackage(int index) {
  Text path = GetPackageFile(index);
  FKnownPackages.erase(FKnownPackages.begin() + index);
  if (IsActionDefPackage(path)) FRemovedActionDefPackages.Add(Path::Name(path));
  RemoveDisabledEntry(path);
}

void TPMPackagesList::Clear() {
  while (GetCount() > 0) DeletePackage(0);
}

void TPMPackagesList::EnablePackage(TextView file) {
  if (IsKnownPackage(file)) RemoveDisabledEntry(file);
  else AddPackage(file, file);
}

void TPMPackagesList::DisablePackage(TextView file) {
  int known = KnownPackageIndex(file);
  if (known >= 0 && IsPackageEnabled(known)) FDisabledPackages.Add(Path::Name(GetPackageFile(known)));
}

int TPMPackagesList::IndexOfPath(TextView path) const {
  return IndexOfNamed(FKnownPackages, path, &TKnownPackage::File);
}

int TPMPackagesList::KnownPackageIndex(TextView file) const {
  for (int i = 0; i < GetCount(); i++)
    if (SameText(Path::Name(GetPackageFile(i)), file)) return i;
  int index = IndexOfPath(BelowProgram(file));
  if (index >= 0) return index;
  Text enciphered = EncipheredForm(file);
  return enciphered.empty() ? -1 : IndexOfPath(BelowProgram(enciphered));
}

int TPMPackagesList::DisabledIndex(TextView file) const {
  Text name = Path::Name(file);
  for (const Text& form : {name, BelowProgram(file), EncipheredForm(name)}) {
    int index = FDisabledPackages.IndexOf(form);
    if (index >= 0) return index;
  }
  return -1;
}

void TPMPackagesList::RemoveDisabledEntry(TextView file) {
  int index = DisabledIndex(file);
  if (index >= 0) FDisabledPackages.Delete(index);
}

void TPMPackagesList::AddRemovedActionDefPackage(TextView file) {
  int known = IndexOfPath(BelowProgram(file));
  if (known >= 0) FKnownPackages.erase(FKnownPackages.begin() + known);
  FRemovedActionDefPackages.Add(Path::Name(file));
}

bool TPMPackagesList::IsRemovedActionDefPackage(TextView file) const {
  return FRemovedActionDefPackages.Contains(Path::Name(file));
}

}  // namespace Orvane
