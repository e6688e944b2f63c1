#include "Core/Actions/DefaultActionScripts.h"

#include "Core/Utils/Xml/XmlHelper.h"
#include "Runtime/Exceptions.h"
#include "Runtime/KnownFolders.h"

namespace Orvane {
namespace {

std::vector<TXmlNode> ElementsWith(const TXmlNode& parent, TextView name, TextView attribute,
                                   TextView value) {
  auto elements = parent.Elements(name);
  std::erase_if(elements, [&](auto& element) { return element.GetAttribute(attribute) != value; });
  return elements;
}

}  // namespace

TPMDefaultActionScriptProvider::TPMDefaultActionScriptProvider(TextView fileName)
    : FDocument(Make<TXmlDocument>()) {
  if (!FDocument->LoadFile(fileName))
    throw Exception(u"Error loading DefaultActionScripts.xml : " + FDocument->GetParseError().Reason);
}

Text TPMDefaultActionScriptProvider::GetDefaultScript(TextView language, TextView actionType,
                                                      TextView scriptName) const {
  TXmlNode root = FDocument->Root();
  if (root.Name() != u"defaultscripts") return {};
  for (auto& scripts : ElementsWith(root, u"scripts", u"language", language))
    for (auto& action : ElementsWith(scripts, u"action", u"type", actionType))
      for (auto& script : ElementsWith(action, u"script", u"name", scriptName)) return CDataOf(script);
  return {};
}

const TPMDefaultActionScriptProvider& PMDefaultActionScriptProvider() {
  static const auto& provider =
      *new TPMDefaultActionScriptProvider(KnownFolders::Installed(u"DefaultActionScripts.xml"));
  return provider;
}

}  // namespace Orvane
