#pragma once

#include "Core/Scripting/VBScript/Value.h"
#include "Runtime/NameMap.h"

#include <deque>

namespace Orvane::VBScript {

class Procedure;
struct BuiltIn;

// What scripts share under one name, from one text to the next: a variable, a constant or a procedure.
struct Global {
  Value Content;
  std::shared_ptr<const Procedure> Code;
  bool IsConstant = false;
  bool IsDeclared = false;  // else the host is asked for the name first
};

// A name in one scope of a text. What it means is settled before the text runs.
struct Name {
  enum class Meaning { Open, Local, Shared, Constant, BuiltIn, Member };

  Text Spelling;
  Meaning Is = Meaning::Open;  // one that stays open is the host's, or a variable that nobody declared
  bool IsDeclared = false;
  bool IsSized = false;  // ReDim declares what nothing else does
  int Slot = -1;         // of a variable of the procedure, or the number of a member of its class
  int SlotAround = -1;  // where the variable really is: in the procedure that executes this text
  Global* Shared = nullptr;
  const BuiltIn* Function = nullptr;
  Value Constant;

  // What the host has answered in this run.
  int HostID = IScriptObject::UnknownName;
  uint64_t AskedInRun = 0;
  uint32_t LinkedAt = 0;  // the DeclarationCount at that time
};

// The names of a procedure, or of what stands outside of them. They never move.
class Scope {
public:
  Name& Use(TextView spelling) {
    auto [known, isNew] = FKnown.try_emplace(Text(spelling));
    if (isNew) known->second = &Add(spelling);
    return *known->second;
  }
  Name* Find(TextView spelling) const {
    auto known = FKnown.find(spelling);
    return known == FKnown.end() ? nullptr : known->second;
  }
  // Adds a name that the script can't reach by its spelling.
  Name& Add(TextView spelling) { return Names.emplace_back(Name{.Spelling = Text(spelling)}); }

  void MakeLocal(Name& name) {
    name.Is = Name::Meaning::Local;
    name.Slot = SlotCount++;
  }

  std::deque<Name> Names;
  int SlotCount = 0;

private:
  NameMap<Name*> FKnown;
};

}  // namespace Orvane::VBScript
