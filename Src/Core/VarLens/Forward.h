#pragma once

namespace Orvane {

class IFunctionDescriptor;
class IObjectTypeResolver;
class IVariable;
class IVariableDescriptor;
class TBaseDescriptor;
class TVarLensParser;

}  // namespace Orvane
