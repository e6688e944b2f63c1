/*
 * Declares serialization types for headers that need only their names.
 */
#pragma once

namespace Orvane {

class ICustomPropertyObject;
class ICustomPropertyWriter;
class ISerializeAs;
class TSerializableObject;

}  // namespace Orvane
