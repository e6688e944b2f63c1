#include "Core/Scripting/TriggerFiles.h"

#include "Core/BuildContext/HalyardContext.h"
#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/FileSystem.h"

#include <mutex>

namespace Orvane {
namespace {

std::mutex triggerFilesLock;  // guards the one reference

Ref<TPMTriggerFiles>& ProcessTriggerFiles() {
  static auto& files = *new Ref<TPMTriggerFiles>;
  return files;
}

Text ModificationValue(const TXmlNode& item, TextView type) {
  for (const TXmlNode& value : item.Child(u"values").Elements(u"value"))
    if (value.GetAttribute(u"type") == type) return value.GetText();
  return {};
}

}  // namespace

// ---- One file ----

TPMTriggerFileInfo::TPMTriggerFileInfo(Text fileName, Text version, Text userName, Text action, Text comment)
    : FFileName(std::move(fileName)),
      FVersion(std::move(version)),
      FUserName(std::move(userName)),
      FAction(std::move(action)),
      FComment(std::move(comment)) {}

void TPMTriggerFileInfo::Describe(ClassBuilder<TPMTriggerFileInfo>& c) {
  c.Public(u"FileName", &TPMTriggerFileInfo::GetFileName);
  c.Public(u"Version", &TPMTriggerFileInfo::GetVersion);
  c.Public(u"UserName", &TPMTriggerFileInfo::GetUserName);
  c.Public(u"Comment", &TPMTriggerFileInfo::GetComment);
  c.Public(u"Action", &TPMTriggerFileInfo::GetAction);
  c.Method(u"ToString", &TPMTriggerFileInfo::ToString);
}

Text TPMTriggerFileInfo::ToString() const {
  return Concat({FFileName, u"|", FAction, u"|", FUserName, u"|", FComment});
}

Text TPMTriggerFileInfo::ToXMLString() const {
  Text xml = Concat({u"<FileModificationItem name=\"", EscapeForXML(FFileName, true, false), u"\"><values>"});
  const std::pair<TextView, const Text&> values[] = {
      {u"Version", FVersion}, {u"Action", FAction}, {u"User", FUserName}, {u"Comment", FComment}};
  for (auto& [type, value] : values)
    if (!value.empty())
      xml += Concat({u"<value type=\"", type, u"\">", EscapeForXML(value, false, false), u"</value>"});
  return xml + u"</values></FileModificationItem>";
}

// ---- The list ----

void TPMTriggerFiles::Describe(ClassBuilder<TPMTriggerFiles>& c) {
  c.Public(u"Count", &TPMTriggerFiles::GetCount);
  c.Public(u"FileName", &TPMTriggerFiles::GetFileName);
  c.Public(u"TriggerName", &TPMTriggerFiles::GetTriggerName);
  c.Method(u"Item", &TPMTriggerFiles::GetItem);
  c.Method(u"GetCount", &TPMTriggerFiles::GetCount).Method(u"GetItem", &TPMTriggerFiles::GetItem);
  c.Method(u"GetFileName", &TPMTriggerFiles::GetFileName);
  c.Method(u"GetTriggerName", &TPMTriggerFiles::GetTriggerName);
  c.Method(u"ToString", &TPMTriggerFiles::ToString);
}

Ref<TPMTriggerFileInfo> TPMTriggerFiles::GetItem(int32_t index) const {
  return size_t(index) < FItems.size() ? FItems[size_t(index)] : nullptr;
}

TReferableTriggerFile TPMTriggerFiles::GetFile(int index) const {
  const TPMTriggerFileInfo& file = *FItems.at(size_t(index));
  return {file.GetFileName(), file.GetUserName(), file.GetAction(), file.GetComment()};
}

Text TPMTriggerFiles::ToString() const {
  Text lines;
  for (auto& file : FItems) lines.append(file->ToString()).append(CrLf);
  return lines;
}

void TPMTriggerFiles::Add(const Text& fileName, const Text& version, const Text& userName, const Text& action,
                          const Text& comment) {
  FItems.push_back(Make<TPMTriggerFileInfo>(fileName, version, userName, action, comment));
}

bool TPMTriggerFiles::LoadFromFile(const Text& fileName) {
  if (!FileSystem::FileExists(fileName)) return false;
  Clear();
  auto document = Make<TXmlDocument>();
  if (!document->LoadFile(fileName)) return false;
  FFileName = fileName;
  FTriggerName = document->Root().GetAttribute(u"TriggerName", FTriggerName);
  for (auto& item : document->Node().SelectNodes(u"TriggerOutput/ArrayOfModifications/FileModificationItem"))
    Add(item.GetAttribute(u"name"), ModificationValue(item, u"Version"), ModificationValue(item, u"User"),
        ModificationValue(item, u"Action"), ModificationValue(item, u"Comment"));
  return true;
}

bool TPMTriggerFiles::LoadFromHalyardContext(const Ref<TPMHalyardContext>& context) {
  if (!context) return false;
  Clear();
  auto changeSets = context->GetBuild()->GetChangesSet();
  for (int i = 0; i < changeSets->GetCount(); i++) {
    auto changeSet = changeSets->GetItem(i);
    auto user = changeSet->GetUser();
    const Text userName = user->GetFullname().empty() ? user->GetName() : user->GetFullname();
    auto files = changeSet->GetFiles();
    for (int f = 0; f < files->GetCount(); f++)
      Add(files->GetItem(f)->GetRelativePathToFile(), changeSet->GetRepoChangeSetID(), userName,
          files->GetItem(f)->GetActionName(), changeSet->GetComment());
  }
  return true;
}

// ---- That of the process ----

Ref<TPMTriggerFiles> TriggerFiles() {
  std::lock_guard lock(triggerFilesLock);
  Ref<TPMTriggerFiles>& files = ProcessTriggerFiles();
  if (!files) files = Make<TPMTriggerFiles>();
  return files;
}

void ShutDownTriggerFiles() {
  std::lock_guard lock(triggerFilesLock);
  ProcessTriggerFiles() = nullptr;
}

}  // namespace Orvane
