#pragma once

#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Java {

// An installed Java development kit, by the name that projects have for it.
struct TJDKInfo : TObject {
  static void Describe(ClassBuilder<TJDKInfo>& c);
  Ref<TJDKInfo> Clone() const;

  Text Name;
  Text JDKDir;  // its home folder, which may hold references
  Text ClassPath;  // in front of the class path of every action; may hold references
  Text CompilerType;  // the name of one of the JavaCompilers
  bool IsDefault = false;  // new actions get it
};

class TPMJDKOptions : public TPMOptionsObject {
public:
  static void Describe(ClassBuilder<TPMJDKOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  void SaveOptions(TPMOptionsStore& writer) const override;

  using TJDKs = std::vector<Ref<TJDKInfo>>;
  const TJDKs& GetJDKs() const { return FJDKs; }
  void SetJDKs(TJDKs value);  // the first is the default unless another is

  // These answer null when there is none.
  Ref<TJDKInfo> GetJDKInfo(int32_t index) const;
  Ref<TJDKInfo> GetJDKInfoByName(const Text& name) const;  // spelled exactly so
  Ref<TJDKInfo> GetDefaultJDK() const;

private:
  int32_t GetJDKCount() const { return int32_t(FJDKs.size()); }

  TJDKs FJDKs;
};

inline Ref<TPMJDKOptions> JDKOptions() { return Options<TPMJDKOptions>(); }

void JDKOptionsPage(PageBuilder& p);

}  // namespace Orvane::Java
