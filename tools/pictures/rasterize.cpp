#include "tools/pictures/rasterize.h"

#include <spawn.h>
#include <sys/wait.h>

#include <stdexcept>
#include <vector>

#include "base/files.h"

extern char** environ;

namespace lumora {

void Rasterize(std::string_view drawing, float scale, const std::filesystem::path& png) {
  const auto source = std::filesystem::path(png).replace_extension(".svg");
  const auto half = std::filesystem::path(png).replace_extension(".part");
  if (!WriteFile(source, drawing)) throw std::runtime_error(source.string() + " cannot be written");
  std::string words[] = {"rsvg-convert", "--zoom", std::to_string(scale), "-o", half.string(), source.string()};
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  pid_t child = 0;
  int status = -1;
  if (posix_spawnp(&child, words[0].c_str(), nullptr, nullptr, arguments.data(), environ) ||
      waitpid(child, &status, 0) < 0)
    throw std::runtime_error("rsvg-convert does not start");
  std::filesystem::remove(source);
  if (status) throw std::runtime_error("rsvg-convert cannot draw it");
  std::filesystem::rename(half, png);
}
}  // namespace lumora
