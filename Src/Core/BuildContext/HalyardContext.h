#pragma once

#include "Core/BuildContext/Forward.h"
#include "Core/BuildContext/HalyardContextBuild.h"

namespace Orvane {

class TPMHalyardContextBuildRepo : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextBuildRepo>& c);
  explicit TPMHalyardContextBuildRepo(const TXmlNode& repository) : THalyardContextNode(repository) {}
  Text GetRepoName() const { return TextOf(u"name"); }
  Text GetBranchDisplayName() const { return TextOf(u"branch-display-name"); }
  Text GetBranch() const { return TextOf(u"branch"); }
  Text GetRepoType() const { return TextOf(u"type"); }
  Text GetURL() const { return TextOf(u"url"); }
};
using TPMHalyardContextBuildRepos = THalyardContextList<TPMHalyardContextBuildRepo>;

class TPMHalyardContextAgentProperty : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextAgentProperty>& c);
  explicit TPMHalyardContextAgentProperty(const TXmlNode& property) : THalyardContextNode(property) {}
  Text GetPropertyName() const { return TextOf(u"name"); }
  Text GetNamespace() const { return TextOf(u"namespace"); }
  Text GetValue() const { return Element().GetText(); }
  bool GetIsUserSupplied() const { return BooleanOf(u"is-user-supplied"); }
};

// Scripts can also name a property in place of its number.
class TPMHalyardContextAgentProperties : public THalyardContextList<TPMHalyardContextAgentProperty> {
public:
  static void Describe(ClassBuilder<TPMHalyardContextAgentProperties>& c);
  using THalyardContextList::THalyardContextList;

protected:
  int IndexOfMember(TextView name) const override {
    return IndexOfName(&TPMHalyardContextAgentProperty::GetPropertyName, name);
  }
};

class TPMHalyardContextVariable : public THalyardContextNode {
public:
  static void Describe(ClassBuilder<TPMHalyardContextVariable>& c);
  explicit TPMHalyardContextVariable(const TXmlNode& variable);
  Text GetName() const { return Element().GetAttribute(u"name"); }
  Text GetValue() const;
};

class TPMHalyardContextVariables : public THalyardContextList<TPMHalyardContextVariable> {
public:
  static void Describe(ClassBuilder<TPMHalyardContextVariables>& c);
  using THalyardContextList::THalyardContextList;
  Ref<TPMHalyardContextVariable> GetVariable(int index) const { return GetItem(index); }
  Ref<TPMHalyardContextVariable> GetVariableByName(const Text& name) const {  // nothing: there is none
    return GetItem(IndexOfName(&TPMHalyardContextVariable::GetName, name));
  }
};

// What the continuous-integration server tells of the build that it runs here. Without such a server, all
// values are empty. The host loads it before builds run; from then on any thread may read it.
class TPMHalyardContext : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMHalyardContext>& c);

  // False when there is no such file, or it is no XML. What it holds may still be refused, or raise: then
  // GetErrors says why, the content stays what it was, and we don't count as running under the server.
  bool LoadFromFile(const Text& fileName);
  bool LoadFromElement(const TXmlNode& context);  // false when it is refused

  bool GetIsRunningUnderHalyard() const { return !FFileName.empty(); }
  const Text& GetErrors() const { return FErrors; }
  Ref<TPMHalyardContextBuild> GetBuild() const { return FContent.Build; }
  Ref<TPMHalyardContextBuildRepos> GetRepos() const { return FContent.Repos; }
  Ref<TPMHalyardContextAgentProperties> GetAgentProperties() const { return FContent.AgentProperties; }
  Ref<TPMHalyardContextVariables> GetVariables() const { return FContent.Variables; }
  bool GetAutoLoadVariables() const { return FContent.AutoLoadVariables; }

private:
  struct TContent {
    void Load(const TXmlNode& context);  // keeps what the context says nothing of

    Ref<TPMHalyardContextBuild> Build = Make<TPMHalyardContextBuild>(TXmlNode());
    Ref<TPMHalyardContextBuildRepos> Repos = Make<TPMHalyardContextBuildRepos>(TXmlNode(), u"");
    Ref<TPMHalyardContextAgentProperties> AgentProperties =
        Make<TPMHalyardContextAgentProperties>(TXmlNode(), u"");
    Ref<TPMHalyardContextVariables> Variables = Make<TPMHalyardContextVariables>(TXmlNode(), u"");
    bool AutoLoadVariables = false;
  };
  bool Refuse(const Text& reason);

  TContent FContent;
  Text FErrors;
  Text FFileName;  // of what was loaded last
};

// The one of the process; scripts know it as "Halyard".
Ref<TPMHalyardContext> HalyardContext();

}  // namespace Orvane
