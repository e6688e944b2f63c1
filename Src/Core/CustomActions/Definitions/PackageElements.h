#pragma once

#include "Core/CustomActions/Definitions/DefinitionTypes.h"
#include "Runtime/Xml.h"

#include <optional>

namespace Orvane::ActionPackageXml {

// Two ways to go through an element of a package file. They have the same members, so that one function says
// once what the element of a definition holds, and both writes and reads it:
//
//   template <class Element> void Fill(Element& e, TPMUserActionEventDef& event) {
//     e.Escaped(u"name", event.Name);
//     e.Section(u"description", event.Description);
//     e.List(u"parameters", u"parameter", event.Parameters);  // by the function for these
//   }
//
// Escaped texts are escaped once more than XML asks for.

class TElementWriter {
public:
  static constexpr bool IsReading = false;
  explicit TElementWriter(TXmlNode element) : FElement(std::move(element)) {}
  const TXmlNode& Node() const { return FElement; }

  void Escaped(TextView name, Text& value);
  void Raw(TextView name, Text& value) { FElement.SetAttribute(name, value); }
  void RawIfAny(TextView name, Text& value) {
    if (!value.empty()) Raw(name, value);
  }
  void Number(TextView name, int32_t& value);
  void StrictNumber(TextView name, int32_t& value) { Number(name, value); }
  void NumberUnless(TextView name, int32_t usual, int32_t& value) {
    if (value != usual) Number(name, value);
  }
  void TrueOnly(TextView name, bool& value) {
    if (value) FElement.SetAttribute(name, u"true");
  }
  void TrueOrFalse(TextView name, bool& value) { FElement.SetAttribute(name, value ? u"True" : u"False"); }
  void MinusOneOrZero(TextView name, bool& value) { FElement.SetAttribute(name, value ? u"-1" : u"0"); }
  template <class E>
  void Word(TextView name, E& value) {
    FElement.SetAttribute(name, ToFileWord(value));
  }

  void Section(TextView name, Text& value);  // an element with text of any length
  void RawSection(TextView name, Text& value);

  // The elements `name`, in an element `group`, or directly in this one when that is empty.
  template <class Part>
  void List(TextView group, TextView name, std::vector<Part>& parts, const Part& = Part()) {
    const TXmlNode parent = group.empty() ? FElement : FElement.AppendElement(group);
    for (Part& part : parts) {
      TElementWriter element(parent.AppendElement(name));
      Fill(element, part);
    }
  }
  template <class Part>
  void ListIfAny(TextView group, TextView name, std::vector<Part>& parts, const Part& = Part()) {
    if (!parts.empty()) List(group, name, parts);
  }

private:
  TXmlNode FElement;
};

class TElementReader {
public:
  static constexpr bool IsReading = true;
  // `mistakes` gets what the elements within this one say in vain.
  explicit TElementReader(TXmlNode element, std::vector<Text>* mistakes = nullptr)
      : FElement(std::move(element)), FMistakes(mistakes) {}
  const TXmlNode& Node() const { return FElement; }

  std::optional<Text> Attribute(TextView name) const;
  void TellUnknownAttributes() const;  // those that nobody has asked for
  void Escaped(TextView name, Text& value) const;
  void Raw(TextView name, Text& value) const { value = Attribute(name).value_or(value); }
  void RawIfAny(TextView name, Text& value) const { Raw(name, value); }
  void Number(TextView name, int32_t& value) const;
  void StrictNumber(TextView name, int32_t& value) const;  // raises for what is none
  void NumberUnless(TextView name, int32_t, int32_t& value) const { Number(name, value); }
  void TrueOnly(TextView name, bool& value) const;
  void TrueOrFalse(TextView name, bool& value) const { TrueOnly(name, value); }
  void MinusOneOrZero(TextView name, bool& value) const { TrueOnly(name, value); }
  template <class E>
  void Word(TextView name, E& value) const {
    if (const auto word = Attribute(name)) value = FromFileWord<E>(*word);
  }

  void Section(TextView name, Text& value) const;
  void RawSection(TextView name, Text& value) const;

  // Each part begins as the pattern.
  template <class Part>
  void List(TextView group, TextView name, std::vector<Part>& parts, const Part& pattern = Part()) const {
    for (const TXmlNode& child : (group.empty() ? FElement : FElement.Child(group)).Elements(name)) {
      TElementReader element(child, FMistakes);
      Fill(element, parts.emplace_back(pattern));
      element.TellUnknownAttributes();
    }
  }
  template <class Part>
  void ListIfAny(TextView group, TextView name, std::vector<Part>& parts,
                 const Part& pattern = Part()) const {
    List(group, name, parts, pattern);
  }

private:
  TXmlNode FElement;
  std::vector<Text>* const FMistakes;
  mutable std::vector<Text> FAsked;
};

}  // namespace Orvane::ActionPackageXml
