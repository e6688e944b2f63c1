#pragma once

#include "Runtime/Exceptions.h"

#include <vector>

namespace Orvane::Host {

// What the command line asks for.
struct TOptions {
  bool Help = false;
  Text Project;
  std::vector<Text> Targets;
  std::vector<std::pair<Text, Text>> Variables;
  std::vector<Text> Shown;  // names of variables
  std::vector<Text> PackageFolders;
};

class EInvalidOption : public Exception { using Exception::Exception; };
const TOptions& ReadOptions(const std::vector<Text>& arguments);  // raises EInvalidOption
void PrintHelp();

}  // namespace Orvane::Host
