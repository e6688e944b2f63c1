#pragma once

#include "Core/Options/OptionsObject.h"

namespace Orvane {

// An options set that a package defines as data. Scripts work with its properties directly.
class TPMUserOptionsObject : public TPMOptionsObject {
public:
  static void Describe(ClassBuilder<TPMUserOptionsObject>& c) { c.Base<TPMOptionsObject>(); }

  const Ref<TPropertyStore>& GetPropertyStore() const { return FPropertyStore; }
  Ref<TObject> Delegate() const override { return FPropertyStore; }

  void LoadOptions(TPMOptionsStore& reader) override;
  void SaveOptions(TPMOptionsStore& writer) const override;
  bool IsModified() const override;  // also while a property isn't in the store yet

private:
  Ref<TPropertyStore> FPropertyStore = Make<TPropertyStore>();
};

}  // namespace Orvane
