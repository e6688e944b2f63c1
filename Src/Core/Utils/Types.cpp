#include "Core/Utils/Types.h"

#include "Runtime/Exceptions.h"

namespace Orvane {

Text TVariableTypeHelper::Name(TVariableType type) {
  switch (type) {
    case TVariableType::btVariant: return u"Variant";
    case TVariableType::btString: return u"String";
    case TVariableType::btInteger: return u"Integer";
    case TVariableType::btDouble: return u"Double";
    case TVariableType::btDateTime: return u"DateTime";
    case TVariableType::btBoolean: return u"Boolean";
    case TVariableType::btPassword: return u"Password";
  }
  throw Exception(u"Invalid Variable Type");
}

}  // namespace Orvane
