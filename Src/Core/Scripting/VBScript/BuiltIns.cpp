#include "Core/Scripting/VBScript/BuiltIns.h"

#include "Core/Scripting/WrittenDate.h"

#include <array>
#include <cmath>

namespace Orvane::VBScript {
namespace {

struct NumberConstant {
  TextView Name;
  int32_t Value;
};

constexpr NumberConstant NumberConstants[] = {
    {u"vbBinaryCompare", 0}, {u"vbTextCompare", 1},
    {u"vbTrue", -1}, {u"vbFalse", 0}, {u"vbUseDefault", -2},
    {u"vbObjectError", INT32_MIN + 0x40000},
    {u"vbEmpty", 0}, {u"vbNull", 1}, {u"vbInteger", 2}, {u"vbLong", 3}, {u"vbSingle", 4}, {u"vbDouble", 5},
    {u"vbCurrency", 6}, {u"vbDate", 7}, {u"vbString", 8}, {u"vbObject", 9}, {u"vbError", 10}, {u"vbBoolean", 11},
    {u"vbVariant", 12}, {u"vbDataObject", 13}, {u"vbByte", 17}, {u"vbArray", 8192},
    {u"vbUseSystemDayOfWeek", 0}, {u"vbSunday", 1}, {u"vbMonday", 2}, {u"vbTuesday", 3}, {u"vbWednesday", 4},
    {u"vbThursday", 5}, {u"vbFriday", 6}, {u"vbSaturday", 7},
    {u"vbUseSystem", 0}, {u"vbFirstJan1", 1}, {u"vbFirstFourDays", 2}, {u"vbFirstFullWeek", 3},
    {u"vbGeneralDate", 0}, {u"vbLongDate", 1}, {u"vbShortDate", 2}, {u"vbLongTime", 3}, {u"vbShortTime", 4},
    {u"vbOKOnly", 0}, {u"vbOKCancel", 1}, {u"vbAbortRetryIgnore", 2}, {u"vbYesNoCancel", 3}, {u"vbYesNo", 4},
    {u"vbRetryCancel", 5}, {u"vbCritical", 16}, {u"vbQuestion", 32}, {u"vbExclamation", 48},
    {u"vbInformation", 64}, {u"vbDefaultButton1", 0}, {u"vbDefaultButton2", 256}, {u"vbDefaultButton3", 512},
    {u"vbDefaultButton4", 768}, {u"vbApplicationModal", 0}, {u"vbSystemModal", 4096},
    {u"vbOK", 1}, {u"vbCancel", 2}, {u"vbAbort", 3}, {u"vbRetry", 4}, {u"vbIgnore", 5}, {u"vbYes", 6},
    {u"vbNo", 7},
    {u"vbBlack", 0}, {u"vbRed", 0xFF}, {u"vbGreen", 0xFF00}, {u"vbYellow", 0xFFFF}, {u"vbBlue", 0xFF0000},
    {u"vbMagenta", 0xFF00FF}, {u"vbCyan", 0xFFFF00}, {u"vbWhite", 0xFFFFFF}};

struct TextConstant {
  TextView Name, Value;
};

constexpr TextConstant TextConstants[] = {
    {u"vbCr", u"\r"}, {u"vbCrLf", CrLf}, {u"vbNewLine", CrLf}, {u"vbLf", u"\n"}, {u"vbTab", u"\t"},
    {u"vbNullChar", TextView(u"\0", 1)}, {u"vbNullString", u""}, {u"vbBack", u"\b"}, {u"vbFormFeed", u"\f"},
    {u"vbVerticalTab", u"\v"}};

template <class Entry>
NameMap<const Entry*> MapByName(std::initializer_list<std::span<const Entry>> tables) {
  NameMap<const Entry*> map;
  for (auto table : tables)
    for (const Entry& entry : table) map[Text(entry.Name)] = &entry;
  return map;
}

template <class Entry>
const Entry* Find(const NameMap<const Entry*>& map, TextView name) {
  auto found = map.find(name);
  return found == map.end() ? nullptr : found->second;
}

}  // namespace

const Text& Arguments::GetText(size_t i) const {
  if (!FValues[i].Is(Type::Text)) FValues[i] = Return(FValues[i].ToText());
  return FValues[i].GetText();
}

size_t Arguments::GetCount(size_t i) const {
  const int64_t count = GetWhole(i);
  if (count < 0) throw Failure(Error::InvalidCall);
  return size_t(count);
}

double Arguments::GetDate(size_t i) const {
  const Value value = FValues[i].Plain();
  const auto date = value.Is(Type::Text) ? TryWrittenDate(value.GetText()) : value.ToNumber();
  if (!date) throw Failure(Error::TypeMismatch, value.Describe());
  return Value::Date(*date).GetNumber();
}

Value Arguments::Return(std::vector<Value> items) const {
  auto array = std::make_unique<ArrayBody>(Script.Heap, ArrayBody::Sizes{int32_t(items.size())});
  array->Items = std::move(items);
  return Value(array.release());
}

const BuiltIn* FindBuiltIn(TextView name) {
  static const auto functions =
      MapByName<BuiltIn>({TextFunctions(), NumberFunctions(), DateFunctions(), ValueFunctions()});
  return Find(functions, name);
}

std::optional<Value> FindConstant(Memory& memory, TextView name) {
  static const auto numbers = MapByName<NumberConstant>({NumberConstants});
  static const auto texts = MapByName<TextConstant>({TextConstants});
  if (auto number = Find(numbers, name)) return Value::Whole(number->Value);
  if (auto text = Find(texts, name)) return Value(memory, Text(text->Value));
  return std::nullopt;
}

Value CallBuiltIn(Frame& frame, const BuiltIn& function, const ExpressionList& arguments) {
  const size_t count = arguments.size();
  if (count < function.Least || count > function.Most) throw Failure(Error::WrongArguments, function.Name);
  std::array<Value, 8> few;
  std::vector<Value> many(count > few.size() ? count : 0);
  std::span<Value> values = many.empty() ? std::span(few).first(count) : std::span(many);
  for (size_t i = 0; i < count; i++)
    if (arguments[i]) values[i] = arguments[i]->Evaluate(frame);
  if (function.PassesNullOn && count > 0 && values[0].Is(Type::Null)) return Value::Null();
  return function.Run(Arguments(frame, values));
}

}  // namespace Orvane::VBScript
