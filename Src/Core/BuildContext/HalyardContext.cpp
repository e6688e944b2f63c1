#include "Core/BuildContext/HalyardContext.h"

#include "Core/Utils/CoreIoC.h"

namespace Orvane {

void TPMHalyardContextBuildRepo::Describe(ClassBuilder<TPMHalyardContextBuildRepo>& c) {
  c.Public(u"RepoName", &TPMHalyardContextBuildRepo::GetRepoName);
  c.Public(u"BranchDisplayName", &TPMHalyardContextBuildRepo::GetBranchDisplayName);
  c.Public(u"Branch", &TPMHalyardContextBuildRepo::GetBranch);
  c.Public(u"RepoType", &TPMHalyardContextBuildRepo::GetRepoType);
  c.Public(u"URL", &TPMHalyardContextBuildRepo::GetURL);
}

void TPMHalyardContextAgentProperty::Describe(ClassBuilder<TPMHalyardContextAgentProperty>& c) {
  c.Public(u"PropertyName", &TPMHalyardContextAgentProperty::GetPropertyName);
  c.Public(u"Namespace", &TPMHalyardContextAgentProperty::GetNamespace);
  c.Public(u"Value", &TPMHalyardContextAgentProperty::GetValue);
  c.Public(u"IsUserSupplied", &TPMHalyardContextAgentProperty::GetIsUserSupplied);
}

void TPMHalyardContextAgentProperties::Describe(ClassBuilder<TPMHalyardContextAgentProperties>& c) {
  c.Base<THalyardContextList>();
}

void TPMHalyardContextVariable::Describe(ClassBuilder<TPMHalyardContextVariable>& c) {
  c.Public(u"Name", &TPMHalyardContextVariable::GetName);
  c.Public(u"Value", &TPMHalyardContextVariable::GetValue);
}

TPMHalyardContextVariable::TPMHalyardContextVariable(const TXmlNode& variable)
    : THalyardContextNode(variable) {
  if (!variable.HasAttribute(u"name"))
    throw EArgumentOutOfRangeException(u"name attribute missing from variable");
}

Text TPMHalyardContextVariable::GetValue() const {
  Text value = ReplaceAll(Element().GetText(), u"@@SEMICOLON@@", u";");
  value = ReplaceAll(value, u"!!@PM@CRLF@!!", CrLf);
  return ReplaceAll(value, u"@@DQ@@", u"\"");
}

void TPMHalyardContextVariables::Describe(ClassBuilder<TPMHalyardContextVariables>& c) {
  c.Base<THalyardContextList>();
  c.Method(u"GetVariableByName", &TPMHalyardContextVariables::GetVariableByName);
}

// ---- TPMHalyardContext ----

void TPMHalyardContext::Describe(ClassBuilder<TPMHalyardContext>& c) {
  c.Public(u"Build", &TPMHalyardContext::GetBuild);
  c.Public(u"Repos", &TPMHalyardContext::GetRepos);
  c.Public(u"AgentProperties", &TPMHalyardContext::GetAgentProperties);
  c.Public(u"IsRunningUnderHalyard", &TPMHalyardContext::GetIsRunningUnderHalyard);
}

bool TPMHalyardContext::LoadFromFile(const Text& fileName) {
  auto document = Make<TXmlDocument>();
  if (!document->LoadFile(fileName)) return false;
  FFileName = fileName;
  LoadFromElement(document->Node().Child(u"context"));
  return true;
}

bool TPMHalyardContext::LoadFromElement(const TXmlNode& context) {
  if (!context.HasAttribute(u"context-major-version"))
    return Refuse(u"Unknown contextVersion - possibly a halyard/pellmar version mismatch");
  Text version = context.GetAttribute(u"context-major-version");
  if (version != u"2")
    return Refuse(Concat({u"Expected Halyard Context version [2] but file is version [", version, u"]."}));
  try {
    TContent content = FContent;
    content.Load(context);
    FContent = std::move(content);
    return true;
  } catch (const Exception& error) {
    Refuse(error.Message());
    throw;
  }
}

bool TPMHalyardContext::Refuse(const Text& reason) {
  FFileName.clear();
  FErrors = reason;
  return false;
}

void TPMHalyardContext::TContent::Load(const TXmlNode& context) {
  if (auto build = context.Child(u"build")) Build = Make<TPMHalyardContextBuild>(build);
  if (auto repositories = context.Child(u"build-repositories"))
    Repos = Make<TPMHalyardContextBuildRepos>(repositories, u"build-repository");
  if (auto properties = context.Child(u"agent-properties"))
    AgentProperties = Make<TPMHalyardContextAgentProperties>(properties, u"agent-property");
  if (auto variables = context.Child(u"variables")) {
    Variables = Make<TPMHalyardContextVariables>(variables, u"variable");
    if (variables.HasAttribute(u"autoLoadVariables"))
      AutoLoadVariables = TryBool(variables.GetAttribute(u"autoLoadVariables")).value_or(false);
  }
}

Ref<TPMHalyardContext> HalyardContext() { return TCoreIoC::Resolve<TPMHalyardContext>(); }

}  // namespace Orvane
