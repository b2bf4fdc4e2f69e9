#pragma once
#include <filesystem>
#include <stdexcept>

#include "base/files.h"
#include "base/json_source.h"

namespace lumora {

// Calls `read` with the file's document. What is wrong with the file, or what `read` finds, is thrown as
// std::runtime_error the way compilers tell it: "content/levels/level_03.json:4:12: error: expected a number".
template <class Reader>
auto ReadJsonFile(const std::filesystem::path& file, Reader read) {
  const auto text = ReadFile(file);
  if (!text) throw std::runtime_error(file.string() + ": error: cannot be read");
  try {
    return read(ParseJsonSource(*text));
  } catch (const JsonError& error) {
    throw std::runtime_error(file.string() + ':' + std::to_string(error.line) + ':' + std::to_string(error.column) +
                             ": error: " + error.reason);
  }
}
}  // namespace lumora
