/*
 * Starts a Python script for the tests and learns its ports from what it prints. The constructor
 * blocks until five numbers have come through a pipe; the destructor closes the script's input
 * before it waits for the process to end.
 */
#pragma once

#include "Runtime/NativePath.h"
#include "Runtime/Process.h"
#include "Support.h"

#include <fcntl.h>
#include <memory>

namespace Orvane {

// The servers of server.py, which run for as long as this object lives.
class TestServer {
public:
  TestServer() {
    int input[2], output[2];
    if (pipe2(input, O_CLOEXEC) != 0 || pipe2(output, O_CLOEXEC) != 0) RaiseLastOSError();
    ProcessStart start{u"/usr/bin/python3", {FromUtf8(TEST_FILES_DIR "/server.py"), Folder.Path()}};
    start.Input = input[0];
    start.Output = output[1];
    FProcess = std::make_unique<TProcess>(start);
    FInput = input[1];
    close(input[0]);
    // Were this write end still open, fscanf would wait forever for a child that died before
    // printing.
    close(output[1]);
    FILE* ports = fdopen(output[0], "r");
    if (fscanf(ports, "%d %d %d %d %d", &Plain, &SelfSigned, &Expired, &Issued, &Revoked) != 5)
      throw Exception(u"The test server hasn't started");
    fclose(ports);
  }
  ~TestServer() {
    close(FInput);
    FProcess->Wait();
  }

  int Plain, SelfSigned, Expired, Issued, Revoked;  // ports

private:
  TemporaryFolder Folder;
  std::unique_ptr<TProcess> FProcess;
  int FInput;
};

}  // namespace Orvane
