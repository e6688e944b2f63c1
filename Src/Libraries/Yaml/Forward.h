/*
 * Declares the library's classes by name alone, so that headers can refer to them without
 * including each other.
 */
#pragma once

namespace Orvane {

class TInputReader;
class TYAMLTagInfo;
class TYAMLValue;
class TYAMLCollection;
class TYAMLSequence;
class TYAMLMatches;
class TYAMLSet;
class TYAMLMapping;
class TYAMLDocument;
class TYAMLVersionDirective;
class TYAMLTagDirective;
class TYAMLEmitOptions;
class TYAMLParserOptions;

}  // namespace Orvane
