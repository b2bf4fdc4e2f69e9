// wiregen turns the schema files of the backend's interface into C++.
//
//   wiregen FOLDER FILE.schema...   writes the C++ into the folder; files that stay the same are not touched
//   wiregen --list FILE.schema...   prints all definitions, one JSON object a line
#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "backend/generator/output.h"

namespace lumora::backend::schema {
namespace {

std::string ReadFile(const std::filesystem::path& path) {
  std::ifstream file(path, std::ios::binary);
  if (!file) throw std::runtime_error("cannot read " + path.string());
  std::ostringstream text;
  text << file.rdbuf();
  return text.str();
}

void WriteIfChanged(const std::filesystem::path& path, const std::string& text) {
  if (std::filesystem::exists(path) && ReadFile(path) == text) return;
  std::ofstream file(path, std::ios::binary);
  file << text;
  if (!file.flush()) throw std::runtime_error("cannot write " + path.string());
}

void Run(const std::string& target, std::vector<std::string> paths) {
  std::ranges::sort(paths);
  std::vector<File> files;
  for (const std::string& path : paths) files.push_back(Parse(ReadFile(path), path));
  const Packages packages = Resolve(files);
  if (target == "--list") {
    std::fputs(List(packages).c_str(), stdout);
    return;
  }
  const std::filesystem::path folder = target;
  std::filesystem::create_directories(folder);
  for (const auto& package : packages) {
    WriteIfChanged(folder / (package->stem + ".h"), PackageHeader(*package));
    WriteIfChanged(folder / (package->stem + ".cpp"), PackageSource(*package));
    WriteIfChanged(folder / (package->stem + "_server.h"), PackageServerHeader(*package));
    WriteIfChanged(folder / (package->stem + "_server.cpp"), PackageServerSource(*package));
  }
  WriteIfChanged(folder / "mixins.cpp", MixinsSource(packages));
  WriteIfChanged(folder / "all_types.cpp", AllTypesSource(packages));
}

}  // namespace
}  // namespace lumora::backend::schema

int main(int argc, char** argv) {
  if (argc < 3) {
    std::fputs("usage: wiregen FOLDER|--list FILE.schema...\n", stderr);
    return 2;
  }
  try {
    lumora::backend::schema::Run(argv[1], {argv + 2, argv + argc});
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
