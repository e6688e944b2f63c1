#pragma once

#include "Core/Scripting/JavaScript/JavaScriptHeap.h"

namespace Orvane {

// An object or a function of a script, in the hands of the host.
class TScriptedObject : public TObject, public IScriptObject {
public:
  TScriptedObject(JavaScriptHeap& heap, duk_idx_t index);
  ~TScriptedObject() override;

  int GetIDOfName(TextView name) override;
  ScriptMember KindOf(int id) override;
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes) override;

  // Puts the object itself on the stack, if it is of this heap.
  bool PushIfOf(duk_context* context) const;

private:
  // With the object and the member's value on the stack. The empty name is that of the object as a function.
  template <class Work> void WithMember(int id, Work work);

  const std::shared_ptr<JavaScriptHeap> FHeap;
  const uint64_t FAge;
  const uint32_t FNumber;
  std::vector<Text> FNames;
};

}  // namespace Orvane
