#pragma once

#include "Core/Actions/ActionService.h"

namespace Orvane {

// One line of a package's table of actions. The pages are made known only where a designer shows them.
struct TActionRegistration {
  TextView Category;
  TClassReference ActionClass;
  TextView Icon;
  std::vector<TPropertyPageFactory> PropertyPages = {};
};

// What a package is given to make itself known with:
//
//   void PMRegister(const TPackageLoadContext& context) {
//     context.RegisterActions({
//         {u"Files & Directories", ActionClass<TCopyFilesAction>, u"HCOPYFILES"},
//         {u"Files & Directories", ActionClass<TMoveFilesAction>, u"HMOVEFILES"},
//     });
//   }
//
// The services of the engine are there as well.
class TPackageLoadContext {
public:
  explicit TPackageLoadContext(bool isIDE) : FIsIDE(isIDE) {}

  bool GetIsIDE() const { return FIsIDE; }  // whether a designer loads it, which wants pages and editors too
  void RegisterActions(std::initializer_list<TActionRegistration> actions) const;
  // A value such as the path of a tool is literal; what users have set elsewhere may hold references.
  void AddSystemVariable(const Text& name, const Text& value, const Text& description,
                         bool isLiteral = true) const;
  bool IsSystemVariableDefined(TextView name) const;

private:
  bool FIsIDE;
};

}  // namespace Orvane
