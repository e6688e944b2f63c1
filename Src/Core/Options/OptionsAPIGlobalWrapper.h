#pragma once

#include "Core/Options/OptionsService.h"

namespace Orvane {

// The functions that every script has for options.
class TOptionsAPIGlobalWrapper : public TObject {
public:
  static void Describe(ClassBuilder<TOptionsAPIGlobalWrapper>& c) {
    c.Method(u"GetOptionsObject", &TOptionsAPIGlobalWrapper::GetOptionsObject);
  }
  Variant GetOptionsObject(const Text& name) const {
    Ref<TPMOptionsObject> found = OptionsService()->FindOptions(name);
    return found ? Variant(found) : Variant::Null();
  }
};

}  // namespace Orvane
