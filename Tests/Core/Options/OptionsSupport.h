/*
 * Supplies a fixture that points ORVANE_ROOT at a temporary folder and runs pieces of a test in
 * forked children. A child inherits that environment, registers the option types, does its work
 * and reports through its exit status, which Await turns into an expectation in the parent.
 */
#pragma once

#include "Core/Options/CryptoOptions.h"
#include "Core/Options/RegisterOptionTypes.h"
#include "Core/Utils/Files/WellKnownFiles.h"
#include "Runtime/Environment.h"
#include "Runtime/Path.h"
#include "Support.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <cstdlib>
#include <sys/wait.h>

namespace Orvane {

// A machine without settings. Options live as long as their process, so each look at them takes a new one.
class OptionsTest : public testing::Test {
protected:
  OptionsTest() { Environment::Set(u"ORVANE_ROOT", FRoot.Path()); }
  ~OptionsTest() override { Environment::Set(u"ORVANE_ROOT", FOldRoot); }

  template <class Work> static pid_t Start(Work work) {
    // Output still buffered at the fork would be printed by both processes.
    std::fflush(nullptr);
    pid_t process = fork();
    if (process != 0) return process;
    try {
      RegisterOptionTypes();
      work();
    } catch (const std::exception& error) {
      ADD_FAILURE() << error.what();
    }
    // The child must end here; returning would let it go on with the parent's tests.
    std::exit(HasFailure());  // sanitizers report now
  }
  static void Await(pid_t process) {
    int status;
    waitpid(process, &status, 0);
    EXPECT_EQ(status, 0);
  }
  template <class Work> static void InNewProcess(Work work) { Await(Start(work)); }

  static void SaveFile(TextView path, BytesView content) {
    FileSystem::CreateDirectories(Path::Folder(path));
    FileSystem::Save(path, content);
  }

private:
  // Members are initialised before the constructor's body, so this still sees the old value.
  Text FOldRoot = Environment::Get(u"ORVANE_ROOT");
  TemporaryFolder FRoot;
};

}  // namespace Orvane
