#include "Core/Scripting/ClassDescription.h"

namespace Orvane {
namespace {

Text NameForScripts(const TypeInfo& type) {
  switch (type.Kind) {
    case TypeKind::Integer:
    case TypeKind::Enumeration: return u"Int32";
    case TypeKind::Char: return u"Char";
    case TypeKind::Float: return u"Double";
    case TypeKind::Set: return u"Byte";
    case TypeKind::Class: return type.Name;
    case TypeKind::String: return u"String";
    default: return u"Object";
  }
}

Text DescribeParameter(const TypeInfo& type) {
  const Text text = u"const " + NameForScripts(type);
  return type.IsOptional ? Concat({u"[", text, u"]"}) : text;
}

Text DescribeMethod(const Method& method) {
  std::vector<Text> parameters;
  if (!method.Parameters()) parameters.push_back(u"...");
  else
    for (const TypeInfo* type : *method.Parameters()) parameters.push_back(DescribeParameter(*type));
  Text text = Concat({method.Result() ? u"function " : u"procedure ", method.Name()});
  if (!parameters.empty()) text += Concat({u"(", Join(parameters, u", "), u")"});
  if (method.Result()) text += u" : " + NameForScripts(*method.Result());
  return text + u";";
}

}  // namespace

Text DescribeForScripts(const ClassInfo& type) {
  std::vector<Text> lines{u"type", Concat({u" ", type.Name(), u" = class"}), u" public"};
  for (const Method* method : type.Methods()) lines.push_back(u"  " + DescribeMethod(*method));
  lines.push_back(u" published");
  for (const Property* property : type.Properties())
    if (property->IsPublished())
      lines.push_back(Concat({u"  Property ", property->Name(), u" : ", NameForScripts(property->Type()), u";"}));
  lines.push_back(u" end;");
  return Join(lines, CrLf) + Text(CrLf);
}

}  // namespace Orvane
