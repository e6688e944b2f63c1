#include "Core/BuiltInActions/Variables/VariableModifier.h"

#include "Core/Actions/Action.h"
#include "Core/Utils/Crypto/CryptoSettings.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane {
namespace {

using Modified = std::optional<Text>;

template <auto Function> Modified ModifyBy(const TPMAction&, const Text& value) {
  return Text(Function(value));
}

template <int Difference> Modified ModifyNumber(const TPMAction&, const Text& value) {
  const auto number = TryInt(Trim(value));
  int64_t result;
  if (!number || __builtin_add_overflow(*number, Difference, &result)) return {};
  return IntToText(result);
}

Text WithoutExtension(const Text& path) { return Path::ChangeExtension(path, {}); }
Text InSingleQuotes(const Text& value) { return QuoteString(value); }
Text InDoubleQuotes(const Text& value) { return DoubleQuoteString(value); }

// Linux has no short names, so the short name of a file is its own name.
Text ShortFileName(const Text& path) {
  return FileSystem::FileExists(path) || FileSystem::DirectoryExists(path) ? path : Text();
}

// The short name of each path in a list, up to the first empty one.
Text ShortFileNames(const Text& value) {
  if (value.find(u';') == Text::npos) return ShortFileName(value);
  std::vector<Text> names;
  for (const Text& part : Split(value, u';')) {
    TextView path = TrimLeft(part);
    if (path.empty()) break;
    names.push_back(ShortFileName(StripQuotes(path)));
  }
  return Join(names, u";");
}

Modified Encipher(const TPMAction& action, const Text& value) {
  return action.EncryptString(value, CryptoSettings::Current().VariableModifierKey);
}
Modified Decipher(const TPMAction& action, const Text& value) {
  return action.DecryptString(value, CryptoSettings::Current().VariableModifierKey);
}

constexpr TVariableModifier VariableModifiers[] = {
    {},
    {u"Trim", u"Trim whitespace from both sides of string", u"Value trimmed.", ModifyBy<Trim>},
    {u"TrimLeft", u"Trim whitespace from left side of string", u"Value left trimmed.", ModifyBy<TrimLeft>},
    {u"TrimRight", u"Trim whitespace from right side of string", u"Value right trimmed.",
     ModifyBy<TrimRight>},
    {u"IncludeTrailingBackSlash", u"Include Trailing Backslash - adds a \\ if not already there",
     u"Included trailing path delimiter on value.", ModifyBy<Path::WithSeparator>},
    {u"ExcludeTrailingBackSlash", u"Exclude Trailing Backslash - removes \\ if it exists",
     u"Excluded trailing path delimiter on value.", ModifyBy<Path::WithoutSeparator>},
    {u"ExtractFileName", u"Extract the Filename portion from a path/filename",
     u"Extracted filename from value.", ModifyBy<Path::Name>},
    {u"ExtractFilePath", u"Extract the path portion from a path/filename", u"Extracted file path from value.",
     ModifyBy<Path::Folder>},
    {u"ExtractFileDrive", u"Extract the drive letter portion from a path",
     u"Extracted file drive from value.", ModifyBy<Path::Drive>},
    {u"ExtractFileExt", u"Extract the extension from a filename", u"Extracted file extension from value.",
     ModifyBy<Path::Extension>},
    {u"ShortFileName", u"Convert a path to a DOS 8.3 short filename", u"Converted to short file name.",
     ModifyBy<ShortFileNames>},
    {u"AddQuotes", u"Add single quotes to a string", u"Quoted value.", ModifyBy<InSingleQuotes>},
    {u"AddDoubleQuotes", u"Add double quotes to a string", u"Double quoted value.", ModifyBy<InDoubleQuotes>},
    {u"StripQuotes", u"Strip single and double quotes surrounding a string", u"Quotes stripped from value.",
     ModifyBy<StripQuotes>},
    {u"Increment", u"Increment an integer value", u"Value incremented.", ModifyNumber<1>,
     u"Value not incremented as it does not seem to be an integer"},
    {u"Deincrement", u"Decrement an integer value", u"Value decremented.", ModifyNumber<-1>,
     u"Value not decremented as it does not seem to be an integer"},
    {u"LowerCase", u"Convert string to lowercase", u"Converted value to lower case.", ModifyBy<LowerCase>},
    {u"UpperCase", u"Convert string to UPPERCASE", u"Converted value to upper case.", ModifyBy<UpperCase>},
    {u"Encrypt", u"Encrypt string using blowfish", u"Encrypted value.", Encipher},
    {u"Decrypt", u"Decrypt string using blowfish", u"Decrypted value.", Decipher},
    {u"RemoveFileExt", u"Remove the file extension from a filename", u"Removed file extension from value.",
     ModifyBy<WithoutExtension>},
};

}  // namespace

std::span<const TVariableModifier> GetVariableModifiers() { return VariableModifiers; }

}  // namespace Orvane
