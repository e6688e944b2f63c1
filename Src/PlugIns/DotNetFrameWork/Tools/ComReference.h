#pragma once

#include "Core/Actions/Action.h"
#include "Core/Utils/Xml/XmlSource.h"
#include "Forms/PropertyPage.h"

namespace Orvane::DotNet {

// Lets a reference of a project point at the type library that is registered on this machine.
class TPMDotNetComReferenceFixAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMDotNetComReferenceFixAction>& c);
  bool Execute() override;

private:
  struct TTypeLibrary {
    Text Guid;
    uint64_t Major = 0, Minor = 0;
  };
  TTypeLibrary FindTypeLibrary(const TExpanded& progID);
  void FindLatestVersion(TTypeLibrary& library);
  void UpdateReference(TXmlSource& project, const Text& way, const Text& name,
                       const TTypeLibrary& library) const;

  Text FProgID, FReferenceName, FProjectFile;
};

void ComReferencePage(PageBuilder& p);

}  // namespace Orvane::DotNet
