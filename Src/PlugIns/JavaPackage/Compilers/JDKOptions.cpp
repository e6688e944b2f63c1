/*
 * Keeps the list of JDKs that Java actions choose from by name. LoadOptions reads numbered entries
 * from the options store and, if there are none, takes the JDKs from the Windows registry; either
 * list goes through SetJDKs, which sees to it that a list with entries has a default. SaveOptions
 * writes the same numbered form back. The lookups return null when they find nothing, so callers
 * have to check.
 */
#include "PlugIns/JavaPackage/Compilers/JDKOptions.h"

#include "Core/Serialization/ObjectCopier.h"
#include "PlugIns/JavaPackage/Compilers/JavaCompilers.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"
#include "Runtime/Registry.h"

#include <algorithm>

namespace Orvane::Java {
namespace {

Text CompilerTypeOf(TextView javaVersion) {
  // Compares only the end of the name, so 1.8 finds Oracle Javac 1.8 whoever the maker is. The
  // name made up below for other versions can't be in the list, or it would have matched here.
  for (const TJavaCompiler& compiler : JavaCompilers())
    if (compiler.Name.ends_with(Concat({u" Javac ", javaVersion}))) return Text(compiler.Name);
  return Concat({u"Sun Javac ", javaVersion});
}

TPMJDKOptions::TJDKs JDKsOf(const TRegistryKey& installed) {
  const Text current = installed.ReadText(u"CurrentVersion");
  TPMJDKOptions::TJDKs jdks;
  for (const Text& version : installed.KeyNames()) {
    const Text home = installed.Subkey(version).ReadText(u"JavaHome");
    // A key without a home folder can't be used and is left out.
    if (home.empty()) continue;
    // A second reference to the object in the list, so what is set below reaches the list.
    const auto jdk = jdks.emplace_back(Make<TJDKInfo>());
    jdk->Name = u"JDK " + version;
    jdk->JDKDir = home;
    jdk->ClassPath = Concat({home, u"\\lib\\tools.jar;", home, u"\\jre\\lib\\rt.jar"});
    // The first three characters are the version the compilers are named by: 1.8.0_202 gives 1.8.
    jdk->CompilerType = CompilerTypeOf(Copy(version, 1, 3));
    // Needs the exact key name. If the current version is 1.8, the key 1.8 is the default and
    // 1.8.0_202 is not.
    jdk->IsDefault = version == current;
  }
  return jdks;
}

TPMJDKOptions::TJDKs InstalledJDKs() {
  try {
    return JDKsOf(TRegistryKey(TRegistryRoot::HKEY_LOCAL_MACHINE, u"SOFTWARE\\JavaSoft\\Java Development Kit"));
  } catch (const Exception&) {
    return {};  // an unreadable registry names none, and must not keep other options from loading
  }
}

}  // namespace

void TJDKInfo::Describe(ClassBuilder<TJDKInfo>& c) {
  c.Published(u"Name", &TJDKInfo::Name);
  c.Published(u"JDKDir", &TJDKInfo::JDKDir);
  c.Published(u"ClassPath", &TJDKInfo::ClassPath);
  c.Published(u"IsDefault", &TJDKInfo::IsDefault);
  c.Published(u"CompilerType", &TJDKInfo::CompilerType);
}

Ref<TJDKInfo> TJDKInfo::Clone() const {
  // A separate object, so changes to the clone don't reach the JDK in the options.
  auto clone = Make<TJDKInfo>();
  CopyProperties(*this, *clone);
  return clone;
}

void TPMJDKOptions::Describe(ClassBuilder<TPMJDKOptions>& c) {
  using T = TPMJDKOptions;
  c.Base<TPMOptionsObject>().Title(u"JDK Configuration").StoredAs(u"JDK");
  c.Public(u"DefaultJDK", &T::GetDefaultJDK);
  c.Public(u"JDKCount", &T::GetJDKCount);
  c.Public(u"DefaultConfig", &T::GetDefaultJDK);
  // GetJDKVar, GetJDKInfo and GetJDKByIndex are three names for the same lookup by index.
  c.Method(u"GetJDKVar", &T::GetJDKInfo);
  c.Method(u"GetJDKByName", &T::GetJDKInfoByName);
  c.Method(u"GetJDKInfo", &T::GetJDKInfo);
  c.Method(u"GetJDKByIndex", &T::GetJDKInfo);
  c.Method(u"GetDefaultJDK", &T::GetDefaultJDK);
  c.Help({u"Name0=The name by which projects choose the JDK. The next one has Name1, Home1 …",
          u"Home0=Its folder, such as /usr/lib/jvm/java-17-openjdk-amd64",
          u"CompilerType0=Oracle Javac 1.8, also for later ones. Those refuse the Target that the Java "
          u"action has at first: write target = jtDefault",
          u"ClassPath0=Comes in front of the class path of each action",
          u"IsDefault0=1 for the one that new actions get"});
}

// ---- Storing: "Name0", "Home0" ... "Name1" ... ----

void TPMJDKOptions::LoadOptions(TPMOptionsStore& reader) {
  TJDKs jdks;
  for (;;) {
    // The count so far is the number of the next entry, so reading ends at the first gap: with
    // Name0 and Name2 but no Name1, only the first is loaded.
    const Text number = UIntToText(jdks.size());
    const auto read = [&](TextView name) { return reader.ReadString(Concat({name, number}), {}); };
    const Text name = read(u"Name");
    if (name.empty()) break;
    const auto jdk = jdks.emplace_back(Make<TJDKInfo>());
    jdk->Name = name;
    jdk->JDKDir = read(u"Home");
    jdk->ClassPath = read(u"ClassPath");
    jdk->CompilerType = read(u"CompilerType");
    jdk->IsDefault = reader.ReadBool(u"IsDefault" + number, false);
  }
  // The registry is asked only when no entry is stored. If it has none either, the list stays
  // empty and the compiler action turns to the environment.
  SetJDKs(jdks.empty() ? InstalledJDKs() : std::move(jdks));
}

void TPMJDKOptions::SaveOptions(TPMOptionsStore& writer) const {
  for (size_t i = 0; i < FJDKs.size(); i++) {
    // Numbers follow the position in the list and have no gaps, as LoadOptions needs.
    const Text number = UIntToText(i);
    const TJDKInfo& jdk = *FJDKs[i];
    writer.WriteString(u"Name" + number, jdk.Name);
    writer.WriteString(u"Home" + number, jdk.JDKDir);
    writer.WriteString(u"ClassPath" + number, jdk.ClassPath);
    writer.WriteString(u"CompilerType" + number, jdk.CompilerType);
    writer.WriteBool(u"IsDefault" + number, jdk.IsDefault);
  }
}

// ---- Finding ----

void TPMJDKOptions::SetJDKs(TJDKs value) {
  FJDKs = std::move(value);
  // Marks the first JDK if none is marked. Several marks are left as they are, and the first of
  // them counts. The list must be in place before, since GetDefaultJDK searches it.
  if (const auto jdk = GetDefaultJDK()) jdk->IsDefault = true;
}

Ref<TJDKInfo> TPMJDKOptions::GetJDKInfo(int32_t index) const {
  return index >= 0 && index < GetJDKCount() ? FJDKs[size_t(index)] : nullptr;
}

Ref<TJDKInfo> TPMJDKOptions::GetJDKInfoByName(const Text& name) const {
  // If two JDKs share a name, the first is found.
  const auto found = std::ranges::find_if(FJDKs, [&](auto& jdk) { return jdk->Name == name; });
  return found == FJDKs.end() ? nullptr : *found;
}

Ref<TJDKInfo> TPMJDKOptions::GetDefaultJDK() const {
  const auto found = std::ranges::find_if(FJDKs, [](auto& jdk) { return jdk->IsDefault; });
  // Falls back on the first JDK, which is null for an empty list.
  return found == FJDKs.end() ? GetJDKInfo(0) : *found;
}

}  // namespace Orvane::Java
