/*
 * Builds the linker page: map file, executable options, memory sizes and description, read from
 * and written to the compiler options. The three sizes go through AddSize, which shows a number as
 * hex text and reads hex or decimal back through TrySize. The settings object made first brackets
 * the page's own rules, so that it can lock the page while the project file supplies these values.
 */
#include "PlugIns/DelphiPackage/Pages/CompilerPages.h"
#include "PlugIns/DelphiPackage/Pages/SettingsSource.h"
#include "PlugIns/DelphiPackage/Pages/ShownValues.h"
#include "Runtime/Numbers.h"

namespace Orvane::Delphi {
namespace {

// "$00400000" or "4194304"
std::optional<int64_t> TrySize(TextView text) {
  const bool isHex = text.starts_with(u'$');
  // Unreadable hex becomes UINT64_MAX, which the cast turns into -1, the mark that unreadable
  // decimal text gets too, so that one range check refuses both. "$100000000" is one above
  // UINT32_MAX and is refused as well.
  const int64_t size =
      isHex ? int64_t(TryHex(text.substr(1)).value_or(UINT64_MAX)) : TryInt(text).value_or(-1);
  return size >= 0 && size <= UINT32_MAX ? std::optional(size) : std::nullopt;
}

void AddSize(PageBuilder& p, const Text& property, TextView caption, const Text& name) {
  TControl& control = p.Add(TControlKind::Edit, caption);
  p.Bind<TObject>(
      property, control,
      [=, &control](TObject& options) {
        const int64_t size = options.GetClass().PropertyNamed(property).GetValue(options).ToInt();
        control.SetText(u"$" + HexText(uint64_t(size), 8));
      },
      [=, &control](TObject& options) {
        // Text that isn't a size leaves the property as it was; the validation below gives the
        // message.
        if (const auto size = TrySize(control.GetText()))
          options.GetClass().PropertyNamed(property).SetValue(options, *size);
      });
  p.Validate([=, &control] {
    const Text& text = control.GetText();
    return TrySize(text) ? Text() : Concat({u"Invalid integer value for ", name, u": ", text});
  });
}

}  // namespace

void LinkerPage(PageBuilder& p) {
  p.Name(u"Linker");
  // Has to be declared before the rules of this page and live until the function ends, because its
  // destructor adds the rule that must run last.
  const TSettingsOfProject settings(p, TPMUseProjectSetting::usLinker);
  p.PropertiesOf(CompilerOptionsOf);
  p.Section(u" Map file ");
  p.Radio(u"Mapfile", u"0", u"O&ff");
  p.Radio(u"Mapfile", u"1", u"&Segments");
  p.Radio(u"Mapfile", u"2", u"&Publics");
  p.Radio(u"Mapfile", u"3", u"&Detailed");

  p.Section(u" EXE and DLL options ");
  p.Check(u"ConsoleApp", u"Generate &console application");
  p.Check(u"IncludeTD32", u"Include &TD32 debug info");
  TControl& external = p.Check(u"ExternalTD32", u"Place in separate TDS file.");
  p.Rule([&, &page = p.Page()] {
    external.IsEnabled = ShownTarget(page).Version >= TCompilerVersion::DelphiXE;
  });
  p.Check(u"IncludeRemoteSymbols", u"Include &remote debug symbols");

  p.Section(u" Memory sizes ");
  AddSize(p, u"MinStackSize", u"Mi&n stack size:", u"Stack Size");
  AddSize(p, u"MaxStackSize", u"Ma&x stacksize:", u"Max Stack Size");
  AddSize(p, u"ImageBase", u"&Image base:", u"Image Base");

  p.Section(u" Description ");
  p.Edit(u"ExeDescription", u"&EXE description:");
}

}  // namespace Orvane::Delphi
