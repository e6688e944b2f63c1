#include "Core/VarLens/ObjectDescriptors.h"

#include "Core/VarLens/ValueTypes.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Format.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace FileSetMembers {

using enum TFileSetQuoteType;
using enum TFileSetSepType;

constexpr std::pair<TextView, TFileSetQuoteType> QuoteWords[] = {
    {u"double", qtDouble}, {u"single", qtSingle}, {u"none", qtNone}};
constexpr std::pair<TextView, TFileSetSepType> SeparatorWords[] = {
    {u"crlf", spCRLF},   {u"cr", spCR},   {u"lf", spLF},       {u"comma", spComma},         {u"space", spSpace},
    {u"tab", spTab},     {u"colon", spColon}, {u"semicolon", spSemiColon}, {u"none", spNone}};

// Words are written just so.
template <class Type, size_t Count>
std::optional<Type> FindWord(const std::pair<TextView, Type> (&words)[Count], TextView word) {
  auto found = std::ranges::find(words, word, [](auto& each) { return each.first; });
  return found == std::end(words) ? std::nullopt : std::optional(found->second);
}

template <class Type, size_t Count>
Type ReadWord(const std::pair<TextView, Type> (&words)[Count], const Text& word, TextView complaint) {
  if (auto type = FindWord(words, word)) return *type;
  throw Exception(Format(complaint, {word}));
}

Text Quoted(const Text& fileName, TFileSetQuoteType quoting) {
  TextView quote = quoting == qtDouble ? u"\"" : quoting == qtSingle ? u"'" : u"";
  return Concat({quote, fileName, quote});
}

const IReferableFileSet& FilesOf(const IDescriptor& owner) {
  return *static_cast<const TFileSetDescriptor&>(owner).GetFileSet();
}

Variant Count(const IDescriptor& owner, const TParameters&) { return FilesOf(owner).GetCount(); }
Variant IsEmpty(const IDescriptor& owner, const TParameters&) { return FilesOf(owner).GetCount() == 0; }

Variant AllFiles(const IDescriptor& owner, const TParameters& parameters) {
  const IReferableFileSet& files = FilesOf(owner);
  if (parameters.size() > 2)
    throw Exception(Format(u"No known definition of AllFiles takes [%d] argument(s). AllFiles function is defined as "
                           u"AllFiles(quoteChr : TFileSetQuoteType = None; sepType: TFileSetSepType = None).",
                           {parameters.size()}));
  TFileSetQuoteType quoting = files.GetOutputQuoting();
  TFileSetSepType separator = files.GetOutputSeparator();
  if (parameters.size() > 0)
    quoting = ReadWord(QuoteWords, parameters[0],
                       u"Invalid FileSet quote type. AllFiles accepts 'double, single, or none', the requested quote "
                       u"type [%s] is invalid.");
  if (parameters.size() > 1)
    separator = ReadWord(SeparatorWords, parameters[1],
                         u"Invalid FileSet seperator type. AllFiles accepts 'CRLF, CR, LF, Comma, Space, Tab, Colon, "
                         u"SemiColon, or None', the requested seperator type [%s] is invalid.");
  return files.GetFileListAsString(quoting, separator);
}

Variant File(const IDescriptor& owner, const TParameters& parameters) {
  const IReferableFileSet& files = FilesOf(owner);
  if (parameters.empty() || parameters.size() > 2)
    throw Exception(Format(u"No known definition of File takes [%d] argument(s). File function is defined as "
                           u"File(fileIndex : integer; quoteChr : TFileSetQuoteType = None).",
                           {parameters.size()}));
  int index = ParameterToInt(parameters[0], -1);
  if (index == -1 || index >= files.GetCount())
    throw Exception(Format(u"Invalid FileSet index. The fileset contains [%d] items, the requested index [%s] is "
                           u"invalid.",
                           {files.GetCount(), parameters[0]}));
  TFileSetQuoteType quoting = qtNone;
  if (parameters.size() > 1)
    quoting = ReadWord(QuoteWords, parameters[1],
                       u"Invalid FileSet quote type. Files accepts 'double, single, or none', the requested quote type "
                       u"[%s] is invalid.");
  return Quoted(files.GetFileName(index), quoting);
}

constexpr TMember Members[] = {
    {u"Count", IntegerType, Count, TMember::Property},
    {u"IsEmpty", BooleanType, IsEmpty, TMember::Property},
    {u"AllFiles", TextResultType, AllFiles},
    {u"File", TextResultType, File},
};
constexpr TReferenceType Type{u"fileset", Members};

// The options behind a name: "quote=single:sep=comma".
struct Options {
  TFileSetQuoteType Quoting = qtNone;
  TFileSetSepType Separator = spNone;
};

Options ReadOptions(TextView text) {
  Options options;
  for (const Text& option : Split(text, u':')) {
    size_t equals = option.find(u'=');
    if (equals == Text::npos) continue;
    TextView key(option.data(), equals), value = TextView(option).substr(equals + 1);
    if (key == u"quote") options.Quoting = FindWord(QuoteWords, value).value_or(qtNone);
    if (key == u"sep") options.Separator = FindWord(SeparatorWords, value).value_or(spNone);
  }
  return options;
}

}  // namespace FileSetMembers

namespace ProjectMembers {

Text NameOf(const IDescriptor& owner) {
  return static_cast<const TProjectDescriptor&>(owner).GetProject()->GetName();
}

constexpr TMember Members[] = {
    {u"Name", TextType, [](auto& owner, auto&) -> Variant { return NameOf(owner); }, TMember::Property},
    {u"Path", TextType, [](auto& owner, auto&) -> Variant { return Path::Folder(NameOf(owner)); },
     TMember::Property},
};
constexpr TReferenceType Type{u"project", Members};

}  // namespace ProjectMembers

namespace TriggerFileMembers {

const IReferableTriggerFiles& FilesOf(const IDescriptor& owner) {
  return *static_cast<const TTriggerFilesDescriptor&>(owner).GetTriggerFiles();
}

constexpr TMember Members[] = {
    {u"Count", IntegerType, [](auto& owner, auto&) -> Variant { return FilesOf(owner).GetCount(); },
     TMember::Property},
    {u"FileName", TextType, [](auto& owner, auto&) -> Variant { return FilesOf(owner).GetFileName(); },
     TMember::Property},
};
constexpr TReferenceType Type{u"TriggerFiles", Members};

template <Text TReferableTriggerFile::*Field>
Variant Read(const IDescriptor& owner, const TParameters&) {
  return static_cast<const TTriggerFileInfoDescriptor&>(owner).GetFile().*Field;
}

constexpr TMember InfoMembers[] = {
    {u"FileName", TextType, Read<&TReferableTriggerFile::FileName>, TMember::Property},
    {u"UserName", TextType, Read<&TReferableTriggerFile::UserName>, TMember::Property},
    {u"Action", TextType, Read<&TReferableTriggerFile::Action>, TMember::Property},
    {u"Comment", TextType, Read<&TReferableTriggerFile::Comment>, TMember::Property},
};
constexpr TReferenceType InfoType{u"", InfoMembers};

}  // namespace TriggerFileMembers

TProjectDescriptor::TProjectDescriptor(const Ref<IReferableProject>& project)
    : TTypedDescriptor(ProjectMembers::Type), FProject(project) {}

Ref<IDescriptor> TPropertySetDescriptor::TryGetMember(TextView name) {
  std::optional<Text> value = FPropertySet->TryGetProperty(name);
  return value ? Make<TTextDescriptor>(std::move(*value)) : nullptr;
}

TFileSetDescriptor::TFileSetDescriptor(const Ref<IReferableFileSet>& fileSet)
    : TTypedDescriptor(FileSetMembers::Type), FFileSet(fileSet) {}

Variant TFileSetDescriptor::GetValue() const {
  Text lines;
  for (int i = 0; i < FFileSet->GetCount(); i++) lines.append(FFileSet->GetFileName(i)).append(CrLf);
  return lines;
}

Ref<IDescriptor> TFileSetDescriptor::TryGetMember(TextView name) {
  if (Ref<IDescriptor> member = TTypedDescriptor::TryGetMember(name)) return member;
  std::optional<Text> value;
  if (PosText(u"AllFiles", name) > 0) value = AllFilesByOptions(name);
  else if (PosText(u"File", name) > 0) value = FileByOptions(name);
  return value ? Make<TTextDescriptor>(std::move(*value)) : nullptr;
}

Text TFileSetDescriptor::AllFilesByOptions(TextView name) const {
  size_t colon = name.find(u':');
  if (colon == TextView::npos)
    return FFileSet->GetFileListAsString(FFileSet->GetOutputQuoting(), FFileSet->GetOutputSeparator());
  auto options = FileSetMembers::ReadOptions(name.substr(colon + 1));
  return FFileSet->GetFileListAsString(options.Quoting, options.Separator);
}

std::optional<Text> TFileSetDescriptor::FileByOptions(TextView name) const {
  size_t colon = std::min(name.find(u':'), name.size());
  int index = ParameterToInt(Copy(name.substr(0, colon), 5), -1);
  if (index == -1 || index >= FFileSet->GetCount()) return std::nullopt;
  TFileSetQuoteType quoting = colon == name.size()
                                  ? FFileSet->GetOutputQuoting()
                                  : FileSetMembers::ReadOptions(name.substr(colon + 1)).Quoting;
  return FileSetMembers::Quoted(FFileSet->GetFileName(index), quoting);
}

TTriggerFilesDescriptor::TTriggerFilesDescriptor(const Ref<IReferableTriggerFiles>& files)
    : TTypedDescriptor(TriggerFileMembers::Type), FFiles(files) {}

Ref<IDescriptor> TTriggerFilesDescriptor::TryGetMember(TextView name) {
  if (Ref<IDescriptor> member = TTypedDescriptor::TryGetMember(name)) return member;
  return name.starts_with(u"File") ? Make<TTriggerFileInfoDescriptor>(FFiles) : nullptr;
}

TTriggerFileInfoDescriptor::TTriggerFileInfoDescriptor(const Ref<IReferableTriggerFiles>& files)
    : TTypedDescriptor(TriggerFileMembers::InfoType), FFiles(files) {}

void TTriggerFileInfoDescriptor::SetParameters(TParameters parameters) {
  if (parameters.size() != 1)
    throw Exception(Format(u"No known definition of File takes [%d] argument(s). File function is defined as "
                           u"File(index : integer).",
                           {parameters.size()}));
  int index = ParameterToInt(parameters[0], 0), count = FFiles->GetCount();
  if (count == 0) return;  // the build was started by something else, and all is empty
  if (index < 0 || index >= count)
    throw Exception(Format(u"Invalid File index. The trigger files contains [%d] items, the requested index [%s] is "
                           u"invalid.",
                           {count, parameters[0]}));
  FFile = FFiles->GetFile(index);
}

}  // namespace Orvane
