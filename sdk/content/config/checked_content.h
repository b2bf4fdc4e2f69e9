#pragma once
#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace lumora {

// For a program that checks content with an SDK of its own, which it fills before that SDK reads anything.
struct CheckedContent {
  std::function<void(std::optional<int64_t> event, std::string_view path)>
      whenRead;                                               // in the configuration or an event
  const std::map<std::string, std::string>* files = nullptr;  // more of them than the game ships, by their location
};

}  // namespace lumora
