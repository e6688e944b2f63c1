#pragma once

#include "Core/Actions/CommandLineBuilder.h"

// The settings of an action that are switches of its tool, on or off, in a table that says all of them:
//
//   const TSwitch<TCopyAction> TCopyAction::Switches[] = {
//       {u"Verify", u"/V", &TCopyAction::FVerify},
//   };
namespace Orvane {

template <class T> struct TSwitch {
  TextView Property, Name;
  bool T::*IsOn;
};

template <class T, size_t N> void PublishSwitches(ClassBuilder<T>& c, const TSwitch<T> (&switches)[N]) {
  for (auto& each : switches) c.Published(each.Property, each.IsOn).Default();
}

template <class T, size_t N>
void AddSwitches(TCommandLine& line, const T& action, const TSwitch<T> (&switches)[N]) {
  for (auto& each : switches) line.AddSwitches({{each.Name, action.*each.IsOn}});
}

}  // namespace Orvane
