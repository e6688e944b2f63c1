/*
 * Turns a tree of values into JSON text by recursion. WriteValue opens a collection, lets
 * BeginMember put the comma and the line break before each member, calls itself for the member and
 * closes the collection; other values go to WriteScalar. All of them append to the same FText, so
 * the order of calls is the order of the output.
 */
#include "Libraries/Yaml/JsonWriter.h"

#include "Libraries/Yaml/CharUtils.h"

#include <cmath>

namespace Orvane {

void TJSONWriterImpl::WriteValue(TYAMLValue& value, int depth) {
  if (!value.IsCollection()) return WriteScalar(value);
  CheckDepth(depth);
  bool isFirst = true;
  FText += value.IsMapping() ? u'{' : u'[';
  if (value.IsMapping()) {
    for (const auto& [key, member] : *value.AsMapping()) {
      BeginMember(isFirst, depth + 1);
      WriteString(key);
      FText += FPrettyPrint ? u": " : u":";
      WriteValue(*member, depth + 1);
    }
  } else {
    // What is a collection but no mapping must be a TYAMLSequence here, as the cast doesn't check
    // it.
    for (const Ref<TYAMLValue>& item : static_cast<TYAMLSequence&>(value)) {
      BeginMember(isFirst, depth + 1);
      WriteValue(*item, depth + 1);
    }
  }
  // An empty collection never reaches BeginMember, so `isFirst` is still true and the brackets
  // stay together: "[]".
  if (!isFirst) BreakLine(depth);
  FText += value.IsMapping() ? u'}' : u']';
}

void TJSONWriterImpl::BeginMember(bool& isFirst, int depth) {
  if (!std::exchange(isFirst, false)) FText += u',';
  PassOn(8192);
  BreakLine(depth);
}

void TJSONWriterImpl::BreakLine(int depth) {
  if (!FPrettyPrint) return;
  FText += CrLf;
  // At depth 2 with an indent size of 2, a line begins with 4 blanks.
  FText.append(size_t(depth) * size_t(FOptions->GetIndentSize()), u' ');
}

void TJSONWriterImpl::WriteScalar(TYAMLValue& value) {
  switch (value.GetValueType()) {
    case TYAMLValueType::vtNull: FText += u"null"; return;
    case TYAMLValueType::vtBoolean: FText += value.AsBoolean() ? u"true" : u"false"; return;
    case TYAMLValueType::vtInteger: FText += PlainNumber(value); return;
    case TYAMLValueType::vtFloat: {
      const Text number = PlainNumber(value);
      FText += TYAMLScalars::IsJSONNumber(number) ? number : u"null";  // JSON has no infinity
      return;
    }
    default: WriteString(value.GetRawValue());
  }
}

void TJSONWriterImpl::WriteString(TextView text) {
  FText += u'"';
  TYAMLCharUtils::EscapeStringForJSON(text, FText);
  FText += u'"';
}

}  // namespace Orvane
