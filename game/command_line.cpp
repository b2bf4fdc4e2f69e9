#include "game/command_line.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <iterator>
#include <limits>

namespace lumora {
namespace {

constexpr int LongestSide = 16384;  // of a window

bool ReadCount(std::string_view text, int least, int most, int& count) {
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), count);
  return error == std::errc() && end == text.data() + text.size() && count >= least && count <= most;
}

bool ReadWindowSize(std::string_view text, Vec2& size) {
  const size_t cross = text.find('x');
  int width = 0, height = 0;
  if (cross == text.npos || !ReadCount(text.substr(0, cross), 1, LongestSide, width) ||
      !ReadCount(text.substr(cross + 1), 1, LongestSide, height))
    return false;
  size = {static_cast<float>(width), static_cast<float>(height)};
  return true;
}

bool ReadDigest(std::string_view text, std::optional<std::string>& digest) {
  constexpr size_t Digits = 64;
  if (text.size() != Digits || text.find_first_not_of("0123456789abcdefABCDEF") != text.npos) return false;
  std::ranges::transform(text, std::back_inserter(digest.emplace()), [](unsigned char c) { return std::tolower(c); });
  return true;
}

// False for an option that is none of the testers'.
bool ReadForTesters(std::string_view option, std::string_view value, CommandLine& line) {
  if (option == "--console") return ReadDigest(value, line.console);
  if (option == "--tap") return ReadCount(value, 0, std::numeric_limits<int>::max(), line.tapped);
  if (option != "--save-snapshot" && option != "--load-snapshot") return false;
  (option == "--save-snapshot" ? line.saveSnapshot : line.loadSnapshot) = value;
  return true;
}

}  // namespace

std::optional<CommandLine> CommandLine::Read(const std::vector<std::string_view>& arguments, Audience audience) {
  CommandLine line;
  int tools = 0;
  for (size_t i = 0; i < arguments.size(); ++i) {
    const std::string_view option = arguments[i];
    tools += option == "--pick" || option == "--level" || option == "--replay";
    if (option == "--headless" || option == "--debug" || option == "--pick") {
      line.headless |= option == "--headless";
      line.debug |= option == "--debug";
      continue;
    }
    if (option == "--notifications" && audience == Audience::Testers) {
      line.listsNotifications = true;
      continue;
    }
    const std::string_view value = ++i < arguments.size() ? arguments[i] : "";
    if (value.empty() || value.starts_with("--")) return std::nullopt;
    if (option == "--size") {
      if (!ReadWindowSize(value, line.size)) return std::nullopt;
    } else if (option == "--frames") {
      if (!ReadCount(value, 0, std::numeric_limits<int>::max(), line.frames)) return std::nullopt;
    } else if (option == "--replay") {
      if (!ReadCount(value, 0, std::numeric_limits<int>::max(), line.replay)) return std::nullopt;
    } else if (option == "--level") {
      line.level = value;
    } else if (option == "--profile") {
      line.profile = value;
    } else if (option == "--shot") {
      line.shot = value;
    } else if (option == "--backend") {
      if (value != "none" && !value.starts_with("http://") && !value.starts_with("https://")) return std::nullopt;
      line.backend = value;
    } else if (option == "--data") {
      line.data = value;
    } else if (audience != Audience::Testers || !ReadForTesters(option, value, line)) {
      return std::nullopt;
    }
  }
  if (tools + !line.profile.empty() > 1 || (line.debug && line.level.empty())) return std::nullopt;
  if (tools > 0) line.profile = ToolsProfile;
  return line;
}

}  // namespace lumora
