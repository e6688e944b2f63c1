#include "Core/Utils/Strings/StringQuotes.h"
#include "Core/VarLens/ObjectDescriptors.h"
#include "Core/VarLens/ValueTypes.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Format.h"

#include <algorithm>

namespace Orvane {
namespace {

using enum TFileSetQuoteType;
using enum TFileSetSepType;

constexpr std::pair<TextView, TFileSetQuoteType> QuoteWords[] = {
    {u"double", qtDouble},
    {u"single", qtSingle},
    {u"none", qtNone},
};
constexpr std::pair<TextView, TFileSetSepType> SeparatorWords[] = {
    {u"crlf", spCRLF},   {u"cr", spCR},   {u"lf", spLF},       {u"comma", spComma},
    {u"space", spSpace}, {u"tab", spTab}, {u"colon", spColon}, {u"semicolon", spSemiColon},
    {u"none", spNone},
};

// Words are written just so.
template <class Type, size_t Count>
std::optional<Type> FindWord(const std::pair<TextView, Type> (&words)[Count], TextView word) {
  auto found = std::ranges::find(words, word, [](auto& each) { return each.first; });
  return found == std::end(words) ? std::nullopt : std::optional(found->second);
}

template <class Type, size_t Count>
Type NeedWord(const std::pair<TextView, Type> (&words)[Count], const Text& word, TextView complaint) {
  if (auto type = FindWord(words, word)) return *type;
  throw Exception(Format(complaint, {word}));
}

// The options behind a name: "quote=single:sep=comma".
struct FileSetOptions {
  explicit FileSetOptions(TextView text) {
    for (const Text& option : Split(text, u':')) {
      size_t equals = std::min(option.find(u'='), option.size());
      TextView key = TextView(option).substr(0, equals);
      Text value = Copy(option, equals + 2);
      if (key == u"quote") Quoting = FindWord(QuoteWords, value).value_or(qtNone);
      if (key == u"sep") Separator = FindWord(SeparatorWords, value).value_or(spNone);
    }
  }
  TFileSetQuoteType Quoting = qtNone;
  TFileSetSepType Separator = spNone;
};

Variant CountFiles(const TBaseDescriptor& owner, const TParameters&);
Variant HasNoFiles(const TBaseDescriptor& owner, const TParameters&);
Variant AllFiles(const TBaseDescriptor& owner, const TParameters& parameters);
Variant FileByIndex(const TBaseDescriptor& owner, const TParameters& parameters);

constexpr TMember FileSetMembers[] = {
    {u"Count", IntegerType, CountFiles, TMember::Property},
    {u"IsEmpty", BooleanType, HasNoFiles, TMember::Property},
    {u"AllFiles", TextResultType, AllFiles},
    {u"File", TextResultType, FileByIndex},
};
constexpr TReferenceType FileSetType{u"fileset", FileSetMembers};

// Beside its members it knows names with options: "AllFiles:quote=single:sep=comma" and "File2:quote=double".
class TFileSetDescriptor : public TTypedDescriptor<> {
public:
  explicit TFileSetDescriptor(const Ref<IReferableFileSet>& fileSet)
      : TTypedDescriptor(FileSetType), FFileSet(fileSet) {}
  const IReferableFileSet& GetFileSet() const { return *FFileSet; }
  Ref<TBaseDescriptor> TryGetMember(TextView name) override;
  Variant GetValue() const override;  // a line a file

private:
  Text AllFilesByOptions(TextView name) const;
  std::optional<Text> FileByOptions(TextView name) const;

  const Ref<IReferableFileSet> FFileSet;
};

Variant TFileSetDescriptor::GetValue() const {
  const Text lines = FFileSet->GetFileListAsString(qtNone, spCRLF);
  return Concat({lines, lines.empty() ? u"" : CrLf});
}

Ref<TBaseDescriptor> TFileSetDescriptor::TryGetMember(TextView name) {
  if (Ref<TBaseDescriptor> member = TTypedDescriptor::TryGetMember(name)) return member;
  std::optional<Text> value;
  if (PosText(u"AllFiles", name) > 0) value = AllFilesByOptions(name);
  else if (PosText(u"File", name) > 0) value = FileByOptions(name);
  return value ? Make<TValueDescriptor>(TextType, *value) : nullptr;
}

Text TFileSetDescriptor::AllFilesByOptions(TextView name) const {
  size_t colon = name.find(u':');
  if (colon == TextView::npos)
    return FFileSet->GetFileListAsString(FFileSet->GetOutputQuoting(), FFileSet->GetOutputSeparator());
  FileSetOptions options(name.substr(colon + 1));
  return FFileSet->GetFileListAsString(options.Quoting, options.Separator);
}

std::optional<Text> TFileSetDescriptor::FileByOptions(TextView name) const {
  size_t colon = std::min(name.find(u':'), name.size());
  int index = ParameterToInt(Copy(name.substr(0, colon), 5), -1);
  if (index == -1 || index >= FFileSet->GetCount()) return std::nullopt;
  bool hasOptions = colon < name.size();
  return QuotedFileName(FFileSet->GetFileName(index), hasOptions
                                                          ? FileSetOptions(name.substr(colon + 1)).Quoting
                                                          : FFileSet->GetOutputQuoting());
}

const IReferableFileSet& FileSetOf(const TBaseDescriptor& owner) {
  return static_cast<const TFileSetDescriptor&>(owner).GetFileSet();
}

Variant CountFiles(const TBaseDescriptor& owner, const TParameters&) { return FileSetOf(owner).GetCount(); }
Variant HasNoFiles(const TBaseDescriptor& owner, const TParameters&) { return FileSetOf(owner).GetCount() == 0; }

Variant AllFiles(const TBaseDescriptor& owner, const TParameters& parameters) {
  constexpr TextView wrongCount =
      u"No known definition of AllFiles takes [%d] argument(s). AllFiles function is defined as "
      u"AllFiles(quoteChr : TFileSetQuoteType = None; sepType: TFileSetSepType = None).";
  constexpr TextView wrongQuote =
      u"Invalid FileSet quote type. AllFiles accepts 'double, single, or none', the requested quote type [%s] "
      u"is invalid.";
  constexpr TextView wrongSeparator =
      u"Invalid FileSet seperator type. AllFiles accepts 'CRLF, CR, LF, Comma, Space, Tab, Colon, SemiColon, "
      u"or None', the requested seperator type [%s] is invalid.";
  const IReferableFileSet& files = FileSetOf(owner);
  const size_t count = parameters.size();
  if (count > 2) throw Exception(Format(wrongCount, {count}));
  const auto quoting = count > 0 ? NeedWord(QuoteWords, parameters[0], wrongQuote) : files.GetOutputQuoting();
  const auto separator =
      count > 1 ? NeedWord(SeparatorWords, parameters[1], wrongSeparator) : files.GetOutputSeparator();
  return files.GetFileListAsString(quoting, separator);
}

Variant FileByIndex(const TBaseDescriptor& owner, const TParameters& parameters) {
  constexpr TextView wrongCount =
      u"No known definition of File takes [%d] argument(s). File function is defined as File(fileIndex : "
      u"integer; quoteChr : TFileSetQuoteType = None).";
  constexpr TextView wrongIndex =
      u"Invalid FileSet index. The fileset contains [%d] items, the requested index [%s] is invalid.";
  constexpr TextView wrongQuote =
      u"Invalid FileSet quote type. Files accepts 'double, single, or none', the requested quote type [%s] is "
      u"invalid.";
  const IReferableFileSet& files = FileSetOf(owner);
  const size_t count = parameters.size();
  if (count < 1 || count > 2) throw Exception(Format(wrongCount, {count}));
  const int index = ParameterToInt(parameters[0], -1);
  if (index == -1 || index >= files.GetCount())
    throw Exception(Format(wrongIndex, {files.GetCount(), parameters[0]}));
  return QuotedFileName(files.GetFileName(index),
                        count > 1 ? NeedWord(QuoteWords, parameters[1], wrongQuote) : qtNone);
}

}  // namespace

Ref<TBaseDescriptor> DescribeFileSet(const Ref<IReferableFileSet>& fileSet) {
  return Make<TFileSetDescriptor>(fileSet);
}

}  // namespace Orvane
