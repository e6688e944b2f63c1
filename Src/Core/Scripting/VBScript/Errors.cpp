#include "Core/Scripting/VBScript/Errors.h"

#include "Core/Scripting/Interpreter.h"

#include <algorithm>
#include <cerrno>
#include <new>
#include <stdexcept>

namespace Orvane::VBScript {
namespace {

struct KnownError {
  int Number;
  TextView Description;
};

constexpr KnownError KnownErrors[] = {
    {5, u"Invalid procedure call or argument"},
    {6, u"Overflow"},
    {7, u"Out of memory"},
    {9, u"Subscript out of range"},
    {10, u"This array is fixed or temporarily locked"},
    {11, u"Division by zero"},
    {13, u"Type mismatch"},
    {28, u"Out of stack space"},
    {53, u"File not found"},
    {58, u"File already exists"},
    {70, u"Permission denied"},
    {76, u"Path not found"},
    {91, u"Object variable not set"},
    {92, u"For loop not initialized"},
    {94, u"Invalid use of Null"},
    {424, u"Object required"},
    {429, u"ActiveX component can't create object"},
    {438, u"Object doesn't support this property or method"},
    {445, u"Object doesn't support this action"},
    {449, u"Argument not optional"},
    {450, u"Wrong number of arguments or invalid property assignment"},
    {451, u"Object not a collection"},
    {500, u"Variable is undefined"},
    {501, u"Illegal assignment"},
    {506, u"Class not defined"},
};

Text WithDetail(TextView description, TextView detail) {
  return detail.empty() ? Text(description) : Concat({description, u": '", detail, u"'"});
}

// The numbers that scripts look for, such as 53 for a missing file.
int NumberOf(const EOSError& error) {
  switch (error.Code()) {
    case ENOENT: return 53;
    case EEXIST: return 58;
    case EACCES:
    case EPERM: return 70;
    case ENOTDIR: return 76;
    default: return int(Error::Host);
  }
}

}  // namespace

TextView DescriptionOf(int number) {
  auto known = std::ranges::find(KnownErrors, number, &KnownError::Number);
  return known == std::end(KnownErrors) ? TextView(u"Unknown runtime error") : known->Description;
}

Failure::Failure(int number, TextView source, TextView description, TextView detail)
    : Exception(WithDetail(description, detail)), Number(number), Source(source), Description(description) {}

Failure Failure::Current() {
  try {
    throw;
  } catch (const Failure& failure) {
    return failure;
  } catch (const EScriptInterrupted&) {
    throw;
  } catch (const EScriptError& error) {  // of another script, which the host has run for this one
    return {int(Error::Host), error.Source, error.Message()};
  } catch (const EOSError& error) {
    return {NumberOf(error), error.ClassName(), error.Message()};
  } catch (const Exception& error) {
    return {int(Error::Host), error.ClassName(), error.Message()};
  } catch (const std::bad_alloc&) {
    return Failure(Error::OutOfMemory);
  } catch (const std::length_error&) {
    return Failure(Error::OutOfMemory);
  } catch (const std::exception& error) {
    return {int(Error::Host), u"Exception", MessageOf(error)};
  }
}

}  // namespace Orvane::VBScript
