#pragma once

#include "Runtime/ClassInfo.h"

namespace Orvane {

// A dialog that changes a project. Packages register theirs; the designer shows them in its menu.
class IWizard {
public:
  virtual ~IWizard() = default;
  virtual void Execute() = 0;
};

struct TWizardClass {
  Ref<IWizard> (*Create)();
  Text MenuText, MenuHint, BitmapResourceID;
  bool RequiresProject;
};

// What an interactive designer does for wizards.
class IWizardService {
public:
  virtual ~IWizardService() = default;
  virtual const ClassInfo* GetActionClass(TextView actionName) = 0;  // null when there is none
  virtual int InsertActionsInCurrentList(const std::vector<Ref<TObject>>& actions) = 0;
  virtual void DefineProjectVariable(TextView name, TextView groupName, TextView defaultValue) = 0;
  virtual void RegisterWizardClass(const TWizardClass& wizard) = 0;
  virtual std::vector<Ref<TObject>> GetActionsOfType(const ClassInfo& type) = 0;  // in the selected project
  virtual void MarkSelectedProjectAsModified() = 0;
};

// The way to that service. Without a designer every call does nothing, and finds nothing.
class TCoreWizardService {
public:
  static void SetService(Ref<IWizardService> service);  // by the host, before packages load

  static const ClassInfo* GetActionClass(TextView actionName);
  static int InsertActionsInCurrentList(const std::vector<Ref<TObject>>& actions);
  static void DefineProjectVariable(TextView name, TextView groupName, TextView defaultValue);
  template <std::derived_from<IWizard> T>
  static void RegisterWizardClass(TextView menuText, TextView menuHint, TextView bitmapResourceID,
                                  bool requiresProject) {
    auto create = [] { return Ref<IWizard>(Make<T>()); };
    Register({create, Text(menuText), Text(menuHint), Text(bitmapResourceID), requiresProject});
  }
  template <class T> static std::vector<Ref<T>> GetActionsOfType() {
    std::vector<Ref<T>> actions;
    for (auto& action : FindActions(ClassInfo::Of<T>())) actions.push_back(Cast<T>(action));
    return actions;
  }
  static void MarkSelectedProjectAsModified();

private:
  static void Register(const TWizardClass& wizard);
  static std::vector<Ref<TObject>> FindActions(const ClassInfo& type);
};

}  // namespace Orvane
