#pragma once

#include "Core/VarLens/AST.h"
#include "Core/VarLens/CommandPlace.h"
#include "Core/VarLens/ExpressionExpander.h"
#include "Core/VarLens/Resolver.h"

#include <optional>

namespace Orvane {

// Turns a text with references into what it stands for. It lives for one expansion. The references in the
// values that it meets are its work too, so that a name means the same at every depth.
class TExpressionEngine {
public:
  TExpressionEngine(const Ref<TVariableNamespace>& variableNamespace, const Ref<IReferableProject>& project,
                    TVariableAntiRecursion& antiRecursion, const TExpressionExpanderOptions& options);

  struct TResult {
    TExpanded Value = {};
    Text Errors = {};  // what the parser found, joined by "|"
    std::optional<TCommandPlace> Place = {};  // behind the value

    void Append(TextView text);
  };
  // A reference that can't be read stays as written, and so does all text behind it; by `KeepsUnresolved`, an
  // unknown variable alone stays. What goes wrong in a value is raised.
  TResult Expand(const Text& text, std::vector<TValuePlace>* values = nullptr);
  TExpanded ExpandOrRaise(const Text& text);

private:
  struct TReferenceInText {
    bool IsVariable = false, IsOfFileSet = false;
    TextView Behind;  // the text that follows it
  };

  size_t ExpandStart(TextView text, TResult& result, std::vector<TValuePlace>* values);
  size_t BehindNextSign(TextView text, size_t from) const;
  template <class GetValue>
  void AppendValue(TResult& result, const TReferenceInText& reference, GetValue getValue);
  std::optional<TResult> ExpandPlainNames(const Text& text, std::vector<TValuePlace>* values);
  Text ExpandMacro(const Text& value) const;
  TExpanded ValueOf(const TVarLensASTNodeBase& node);
  TExpanded ValueOfReference(const TVarLensASTNodeBase& reference);
  TExpanded ValueOf(IVariable& variable, bool useDefault, bool expands);
  TExpanded ExpandValue(const IVariable& variable, const Text& value);
  void SetParameters(const TVarLensASTNodeBase& reference);
  Text ValueOfPieces(const TVarLensASTNodeBase& parameter);

  const Ref<TVariableNamespace> FVariableNamespace;
  const Ref<IReferableProject> FProject;
  const TExpressionExpanderOptions FOptions;
  const TVariableExpansion FExpansion;
  TVarLensResolver FResolver;
  std::optional<TCommandPlace> FPlace;  // of the text that is being expanded; none: it is no part of a command
};

}  // namespace Orvane
