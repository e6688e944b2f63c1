#include "Core/Scripting/VBScript/Parser.h"

namespace Orvane::VBScript {

void Parser::ReadClass() {
  auto definition = std::make_shared<ClassDefinition>();
  definition->Name = TakeName().Name;
  definition->Procedures.push_back(std::make_shared<Procedure>());
  definition->Fields = definition->Procedures.back();
  FClass = definition.get();
  ExpectEnd();
  for (SkipLineEnds(); !Is(Word::End); SkipLineEnds()) {
    ReadClassMember();
    ExpectEnd();
  }
  Take();
  Expect(Word::Class, u"Expected 'Class'");
  FClass = nullptr;
  FProgram->Classes.push_back(std::move(definition));
}

void Parser::ReadClassMember() {
  const bool isPrivate = Skip(Word::Private), hasAccess = isPrivate || Skip(Word::Public);
  const bool isDefault = IsName(u"Default");
  if (isDefault) Take();
  if (Is(Word::Sub) || Is(Word::Function) || IsName(u"Property")) return ReadClassProcedure(!isPrivate, isDefault);
  if (!Skip(Word::Dim) && !hasAccess) Fail(u"Expected 'End'");
  ReadFields(!isPrivate);
}

ClassMember& Parser::AddClassMember(const Token& name, bool isPublic) {
  if (FClass->Find(name.Name) >= 0) RaiseSyntax(u"Name redefined", name);
  return FClass->Members.emplace_back(ClassMember{.Name = Text(name.Name), .IsPublic = isPublic});
}

void Parser::ReadFields(bool isPublic) {
  do {
    const Token token = TakeName();
    AddClassMember(token, isPublic).Field = FClass->FieldCount++;
    Procedure& fields = *FClass->Procedures.front();
    if (Skip(u'(')) ReadFixedArray(token, fields.Names.Use(token.Name), fields.Arrays);
  } while (Skip(u','));
}

void Parser::ReadClassProcedure(bool isPublic, bool isDefault) {
  const bool isProperty = FToken.Kind == TokenKind::Name;
  bool isFunction = Take().Word == Word::Function;
  const Token accessor = isProperty ? Take() : Token();
  const bool isGet = SameText(accessor.Name, u"Get"), isSet = accessor.Word == Word::Set;
  if (isProperty && !isGet && !isSet && !SameText(accessor.Name, u"Let"))
    RaiseSyntax(u"Expected 'Let' or 'Set' or 'Get' in property declaration", accessor);
  const Token name = FToken;
  auto procedure = ReadProcedure(isFunction || isGet, isProperty);
  FClass->Procedures.push_back(procedure);
  if (SameText(procedure->Name, u"Class_Terminate")) return void(FClass->Terminate = procedure);
  if (SameText(procedure->Name, u"Class_Initialize")) return void(FClass->Initialize = procedure);
  const int known = isProperty ? FClass->Find(name.Name) : -1;
  ClassMember& member = known >= 0 ? FClass->Members[size_t(known)] : AddClassMember(name, isPublic);
  auto& place = isSet ? member.Set : isProperty && !isGet ? member.Let : member.Get;
  if (place || member.Field >= 0) RaiseSyntax(u"Name redefined", name);
  place = std::move(procedure);
  if (isDefault) FClass->Default = int(&member - FClass->Members.data());
}

}  // namespace Orvane::VBScript
