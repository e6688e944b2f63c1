#pragma once

#include "Core/Utils/SecretsInSight.h"
#include "Core/Variables/ValueTraits.h"
#include "Runtime/Encoding.h"
#include "Runtime/Exceptions.h"

#include <optional>

namespace Orvane {

// A text whose references have been expanded, and what may be shown of it: in logs, errors and titles. There a
// secret is hidden, and so is all that was made of one.
struct TExpanded {
  Text Value;
  std::optional<Text> Masked = {};  // only where a secret is in it
  bool IsLiteral = false;           // where it is kept and read again, nothing in it is a reference
  TFileNames FileNames = TFileNames::None;

  TExpanded() = default;
  explicit TExpanded(Text value) : Value(std::move(value)) {}
  TExpanded(Text value, Text masked) : Value(std::move(value)), Masked(std::move(masked)) {}
  TExpanded(Text value, const TValueTraits& traits)
      : Value(std::move(value)), IsLiteral(traits.IsLiteral), FileNames(traits.FileNames) {
    if (traits.IsSecret) Masked = cHiddenSecret;
  }

  bool IsSecret() const { return Masked.has_value(); }
  TValueTraits Traits() const { return {IsSecret(), IsLiteral, FileNames}; }
  const Text& Shown() const { return Masked ? *Masked : Value; }
  bool empty() const { return Value.empty(); }

  void Append(TextView text);
  void Append(const TExpanded& other);
  // Another text that was made of this one.
  TExpanded With(Text value) const { return {std::move(value), Traits()}; }
  // Applies a change, such as trimming, to both texts.
  template <class Change> TExpanded Changed(Change change) const {
    TExpanded changed = With(Text(change(Value)));
    if (Masked) changed.Masked = Text(change(*Masked));
    return changed;
  }
};

// The message of an error in work on a value. For a secret it is hidden, as the error may quote the value.
inline Text MessageOf(const std::exception& error, bool isAboutSecret) {
  return isAboutSecret ? Text(u"The value can't be used.") : MessageOf(error);
}
// The same where the message quotes the value as it is, such as a path.
inline Text MessageOf(const std::exception& error, const TExpanded& value) {
  const Text message = MessageOf(error);
  const bool isQuoted = value.IsSecret() && message.find(value.Value) != Text::npos;
  return isQuoted ? ReplaceAll(message, value.Value, value.Shown()) : MessageOf(error, value.IsSecret());
}

// A piece of what is told to people.
inline TextView ShownText(TextView text) { return text; }
inline TextView ShownText(const TExpanded& text) { return text.Shown(); }
template <class... Pieces> Text ShownTexts(const Pieces&... pieces) { return Concat({ShownText(pieces)...}); }

}  // namespace Orvane
