#include "Core/Project/LegacyProject.h"

#include "Core/Actions/TargetReference.h"
#include "Core/Project/OVXML.h"
#include "Core/Project/PM1Project.h"
#include "Core/Project/Project.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Targets/TargetCollection.h"
#include "Core/Targets/TargetDependencies.h"
#include "Core/Utils/Files/FileReader.h"
#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/NameSearch.h"

#include <algorithm>

namespace Orvane {
namespace {

// The scope of a variable had the name that its type has now.
void RenameVariableScopes(const TXmlDocument& document) {
  for (const TXmlNode& property : document.Node().SelectNodes(u"//Property[@name='VariableType']")) {
    property.SetAttribute(u"name", u"VariableScope");
    property.SetAttribute(u"type", u"TPMVariableScope");
  }
}

// Global scripts were texts of the project.
void TakeGlobalScripts(const TXmlNode& stored, TPMProject& project) {
  static constexpr std::pair<TextView, TextView> scripts[] = {{u"GlobalJScript", u"JavaScript"},
                                                              {u"GlobalVBScript", u"VBScript"}};
  for (auto& [name, language] : scripts) {
    const Text path = Concat({u"Property[@name='", name, u"']"});
    const TScriptProperty script(TextView(UnEscapeForXML(stored.SelectSingleNode(path).GetText())));
    if (!script.empty()) project.GetProjectGlobalScript(language)->SetScript(script);
  }
}

// ---- Targets ----
//
// A run began with the target "Main", and when that had failed, it went on with "OnFailure".

bool IsTargetReferredTo(const TTargetCollection& targets, TextView targetID) {
  return std::ranges::any_of(targets.GetTargets(), [&](auto& target) {
    bool found = target->GetDependencies()->IndexOf(targetID) >= 0;
    target->ForEachAction([&](TPMAction& action) {
      auto* reference = dynamic_cast<ITargetReference*>(&action);
      found |= reference && SameText(reference->GetReferredTargetID(), targetID);
      // An action of an unknown class may call the target by any of its properties.
      found |= FindNamed(action.GetUnusedContent().Texts, targetID, &TUnusedText::Stored) != nullptr;
    });
    return found;
  });
}

// "Default" is the name of the target that a run begins with now.
void FreeDefaultName(TTargetCollection& targets) {
  auto target = targets.GetStartActionList();
  if (!target) return;
  Text name = Text(cDefaultTargetName);
  while (targets.GetListByName(name)) name += u'_';
  target->SetListName(name);
  target->SetIsMain(false);
}

// By its stored name: the actions themselves stand above the project.
Ref<TPMAction> AddActionBelow(const Ref<TPMAction>& parent, TextView storedName) {
  auto action = Cast<TPMAction>(TSerializationRegistry::FindClass(storedName)->Create());
  parent->AddChildAction(action);
  return action;
}

Ref<TPMAction> AddCallBelow(const Ref<TPMAction>& parent, const TTarget& target) {
  auto call = AddActionBelow(parent, u"action.actionlist.run");
  dynamic_cast<ITargetReference&>(*call).SetReferredTargetID(target.GetTargetID());
  return call;
}

void AddDefaultTarget(TTargetCollection& targets, const TTarget& main, const TTarget& onFailure) {
  auto target = Make<TTarget>();
  target->SetListName(Text(cDefaultTargetName));
  target->SetIsMain(true);
  targets.Insert(target, 0);

  Ref<TPMAction> root = target->GetRootAction();
  AddCallBelow(AddActionBelow(root, u"action.try"), main);
  auto caught = AddActionBelow(root, u"action.catch");
  AddCallBelow(caught, onFailure)->SetEnabled(onFailure.HasActions());
  AddActionBelow(caught, u"action.build.stop");
  AddActionBelow(root, u"action.end");
}

void UpgradeTargetsTo8(TTargetCollection& targets) {
  auto main = targets.GetListByName(u"Main"), onFailure = targets.GetListByName(u"OnFailure");
  if (!main) return;  // nobody can say what the run was
  FreeDefaultName(targets);
  if (onFailure && onFailure->GetActionCount() > 0) {
    main->SetIsMain(false);
    return AddDefaultTarget(targets, *main, *onFailure);
  }
  main->SetListName(Text(cDefaultTargetName));
  main->SetIsMain(true);
  targets.RemoveActionList(*main);
  targets.Insert(main, 0);  // where reading puts it
  if (onFailure && !IsTargetReferredTo(targets, onFailure->GetTargetID()))
    targets.RemoveActionList(*onFailure);  // it is empty
}

}  // namespace

Ref<TStoredProject> TOVXMLProjectReader::LoadFromStream(TStream& stream) {
  using enum TProjectFileVersion;
  const TProjectFileVersion version = GetProjectVersion();
  if (version == pfInvalid) throw Exception(u"Unknown project version");
  if (version == pm8) throw Exception(u"Cannot load PM8 project using TOVXMLProjectReader");

  auto document =
      version == pm1 ? ConvertPM1Document(TFileReader::LoadFromStream(stream)) : ReadXMLDoc(stream);
  if (version < pm7) RenameVariableScopes(*document);
  auto warn = [this](int line, const Text& text) { Warn(line, text); };
  auto project = Cast<TPMProject>(TOVXMLReader(*document, warn).ReadObject());
  if (!project) throw Exception(u"Invalid project file: there is no project in it");
  if (version == pm4 || version == pm5) TakeGlobalScripts(document->Root().FirstChild(), *project);
  UpgradeTargetsTo8(*project->GetActionLists());
  return project;
}

}  // namespace Orvane
