/*
 * Hands the work of a document on: path queries start at its root value in TYAMLPathProcessor,
 * while writing passes the whole document to TYAML, so that its directives and options can go
 * along with the values.
 */
#include "Libraries/Yaml/Document.h"

#include "Libraries/Yaml/Path.h"
#include "Libraries/Yaml/Yaml.h"
#include "Runtime/Numbers.h"

namespace Orvane {

Text TYAMLVersionDirective::ToString() const { return Concat({IntToText(FMajor), u".", IntToText(FMinor)}); }

TYAMLMatches TYAMLDocument::Query(TextView path) const { return TYAMLPathProcessor::Query(FRoot, path); }
bool TYAMLDocument::QuerySingle(TextView path, Ref<TYAMLValue>& value) const {
  return TYAMLPathProcessor::QuerySingle(FRoot, path, value);
}

void TYAMLDocument::WriteToFile(TextView fileName) { TYAML::WriteToFile(this, fileName); }
Text TYAMLDocument::ToYAMLString() { return TYAML::WriteToString(this); }

}  // namespace Orvane
