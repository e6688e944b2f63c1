#include <gmock/gmock.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

void RemoveTree(const std::string& path) {
  std::error_code ignored;
  std::filesystem::remove_all(path, ignored);
}

namespace {

// Every test program works in a fresh ORVANE_ROOT of its own, so that programs can run side by side
// and none touches the folders of the user.
std::string MakeTestRoot() {
  const char* parent = std::getenv("ORVANE_ROOT");
  std::string root =
      (parent ? std::filesystem::path(parent) : std::filesystem::temp_directory_path()) / "test-XXXXXX";
  if (!mkdtemp(root.data())) {
    std::perror(root.c_str());
    std::exit(EXIT_FAILURE);
  }
  setenv("ORVANE_ROOT", root.c_str(), true);
  return root;
}

// Made before all other constants, since their initialisers may ask for folders.
[[gnu::init_priority(101)]] const std::string testRoot = MakeTestRoot();

}  // namespace

int main(int argc, char** argv) {
  testing::InitGoogleMock(&argc, argv);
  int result = RUN_ALL_TESTS();
  RemoveTree(testRoot);
  return result;
}
