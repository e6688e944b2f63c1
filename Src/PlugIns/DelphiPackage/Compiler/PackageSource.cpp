/*
 * Rewrites the compiler directives in a package source so that they agree with the options, and
 * later puts the original back. Each line goes through UpdatedLine, which returns what it doesn't
 * recognise unchanged and builds the rest anew with Directive. UpdatePackageSource has to come
 * first, since it makes the backup that RestorePackageSource moves back over the source.
 */
#include "PlugIns/DelphiPackage/Compiler/PackageSource.h"

#include "Core/Actions/Action.h"
#include "Core/Utils/Strings/OrvaneStringList.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"

namespace Orvane::Delphi {
namespace {

using TSwitchField = bool TDelphiCompilerOptions::*;

constexpr std::pair<TextView, TSwitchField> SwitchDirectives[] = {
    {u"ASSERTIONS", &TDelphiCompilerOptions::Assertions},
    {u"BOOLEVAL", &TDelphiCompilerOptions::BoolEval},
    {u"DEBUGINFO", &TDelphiCompilerOptions::DebugInfo},
    {u"EXTENDEDSYNTAX", &TDelphiCompilerOptions::ExtendedSyntax},
    {u"IOCHECKS", &TDelphiCompilerOptions::IOChecking},
    {u"LOCALSYMBOLS", &TDelphiCompilerOptions::LocalSymbols},
    {u"LONGSTRINGS", &TDelphiCompilerOptions::HugeStrings},
    {u"OPENSTRINGS", &TDelphiCompilerOptions::OpenStrings},
    {u"OPTIMIZATION", &TDelphiCompilerOptions::Optimisation},
    {u"OVERFLOWCHECKS", &TDelphiCompilerOptions::OverflowChecking},
    {u"RANGECHECKS", &TDelphiCompilerOptions::RangeChecking},
    {u"SAFEDIVIDE", &TDelphiCompilerOptions::SafeDivide},
    {u"STACKFRAMES", &TDelphiCompilerOptions::StackFrames},
    {u"TYPEDADDRESS", &TDelphiCompilerOptions::TypedPointers},
    {u"VARSTRINGCHECKS", &TDelphiCompilerOptions::VarStringChecks},
    {u"WRITEABLECONST", &TDelphiCompilerOptions::AssignableConst},
};

Text Directive(TextView name, TextView value) { return Concat({u"{$", name, u" ", value, u"}"}); }
// The conversions to TextView matter: a bare literal would become a pointer, which C++ converts to
// bool sooner than to TextView, and this overload would call itself without end.
Text Directive(TextView name, bool isOn) { return Directive(name, isOn ? TextView(u"ON") : TextView(u"OFF")); }

Text AlignDirective(TCompilerVersion version, const TDelphiCompilerOptions& options) {
  using enum TCompilerVersion;
  // BCB3 and BCB4 come after Delphi6 in the enumeration, so the comparison alone would let them
  // through.
  const bool knowsNumbers = version != BCB3 && version != BCB4 && version >= Delphi6;
  if (!knowsNumbers) return Directive(u"ALIGN", options.GetAlignFields());
  // RecordFieldAlign is used as an exponent: 0 gives 1, and 3 gives 8.
  return Directive(u"ALIGN", IntToText(1 << int(options.RecordFieldAlign)));
}

// What the line becomes: itself, unless it is a directive that the options decide.
Text UpdatedLine(const Text& line, TCompilerVersion version, const TDelphiCompilerOptions& options) {
  if (!line.starts_with(u"{$")) return line;
  // In "{$OPTIMIZATION OFF}" the blank is at index 14, so the name is 12 characters long. Without
  // a blank the rest of the line is taken: "{$R+}" gives "R+}", which matches no name, and the
  // line stays.
  const Text name = UpperAscii(line.substr(2, line.find(u' ') - 2));
  for (auto& [known, field] : SwitchDirectives)
    if (name == known) return Directive(known, options.*field);
  if (name == u"ALIGN") return AlignDirective(version, options);
  if (name == u"IMAGEBASE") return Directive(name, u"$" + HexText(options.ImageBase, 8));
  if (name != u"REFERENCEINFO" && name != u"DEFINITIONINFO") return line;
  // "DEFINITIONINFO ON" needs both options. Without ReferenceInfo, either directive becomes
  // "REFERENCEINFO OFF".
  const bool isOfDefinitions = options.ReferenceInfo && options.DefinitionsOnly;
  return Directive(isOfDefinitions ? u"DEFINITIONINFO" : u"REFERENCEINFO", options.ReferenceInfo);
}

Text BackupOf(const Text& file) { return file + u".bak"; }
Text GivenToCompiler(const Text& file) { return file + u".modified"; }

bool AreSame(const Text& file, const Text& other) {
  return FileSystem::FileExists(file) && FileSystem::FileExists(other) &&
         FileSystem::ReadFile(file) == FileSystem::ReadFile(other);
}

}  // namespace

void UpdatePackageSource(const Text& file, TCompilerVersion version, const TDelphiCompilerOptions& options) {
  if (FileSystem::GetAttributes(file).Contains(TFileAttribute::faReadOnly))
    throw EFailAction(u"Cannot update package source - file is read only");
  const auto update = [&](const Text& path, TOrvaneStringList& lines) {
    lines.LoadFromFile(path);
    for (int i = 0; i < lines.GetCount(); ++i) lines.Set(i, UpdatedLine(lines[i], version, options));
  };
  TOrvaneStringList lines, kept;
  update(file, lines);
  const Text backup = BackupOf(file), given = GivenToCompiler(file);
  if (FileSystem::FileExists(backup)) update(backup, kept);
  // If a run was cut short, the source is still the changed one, and only the backup has the original: then keep
  // the backup. Otherwise it is an old one of the user's, and is replaced.
  const bool hasOriginal = AreSame(file, given) && kept.GetText() == lines.GetText();
  if (!hasOriginal) FileSystem::Copy(file, backup);
  // This copy is written before the source. The other way round, a run cut short between the two
  // could leave a changed source that differs from the copy, and the next run would put it over
  // the backup.
  lines.SaveToFile(given);
  lines.SaveToFile(file);
}

void RestorePackageSource(const Text& file) {
  // The backup is moved, not copied, so the next update doesn't find it and take it for one left
  // by a run cut short.
  if (FileSystem::FileExists(BackupOf(file))) FileSystem::Rename(BackupOf(file), file);
}

}  // namespace Orvane::Delphi
