/*
 * Starts the engine twice, reads a variable whose default refers to another, and shuts down.
 */
#include "Core/BuildContext/HalyardContext.h"
#include "Core/Startup.h"
#include "Core/Variables/VariableNamespace.h"

#include <gtest/gtest.h>

namespace Orvane {

TEST(Startup, MakesTheEngineReady) {
  InitCore();
  InitCore();  // a host may have several parts that do so
  auto variables = Make<TVariableNamespace>();
  variables->AddVariable({.Name = u"Name", .DefaultValue = u"World"});
  auto greeting = variables->AddVariable({.Name = u"Greeting", .DefaultValue = u"Hello %Name%"});
  // Reset puts the default in force; reading it then expands %Name% to World.
  greeting->Reset();
  EXPECT_EQ(greeting->GetAsString(), u"Hello World");
  EXPECT_FALSE(HalyardContext()->GetIsRunningUnderHalyard());
  ShutDownCore();
}

}  // namespace Orvane
