#pragma once

namespace Orvane {

class TInputReader;
class TYAMLTagInfo;
class TYAMLValue;
class TYAMLCollection;
class TYAMLSequence;
class TYAMLSet;
class TYAMLMapping;
class TYAMLDocument;
class TYAMLVersionDirective;
class TYAMLTagDirective;
class TYAMLEmitOptions;
class TYAMLParserOptions;

using IInputReader = TInputReader;
using IYAMLTagInfo = TYAMLTagInfo;
using IYAMLValue = TYAMLValue;
using IYAMLCollection = TYAMLCollection;
using IYAMLSequence = TYAMLSequence;
using IYAMLSet = TYAMLSet;
using IYAMLMapping = TYAMLMapping;
using IYAMLDocument = TYAMLDocument;
using IYAMLVersionDirective = TYAMLVersionDirective;
using IYAMLTagDirective = TYAMLTagDirective;
using IYAMLEmitOptions = TYAMLEmitOptions;
using IYAMLParserOptions = TYAMLParserOptions;

}  // namespace Orvane
