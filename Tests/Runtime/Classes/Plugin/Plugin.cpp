#include "../Samples.h"

namespace {
struct TPluginAction : Samples::TAction {
  static void Describe(Orvane::ClassBuilder<TPluginAction>& c) {
    c.Base<Samples::TAction>().StoredAs(u"action.plugin");
    c.Published(u"Extra", &TPluginAction::FExtra).Default();
  }
  int32_t FExtra = 5;
};
}  // namespace

extern "C" const Orvane::ClassInfo* RegisterPlugin() { return &Orvane::ClassInfo::Of<TPluginAction>(); }
