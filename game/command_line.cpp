/*
 * Turns arguments into a CommandLine, or into nothing at the first one that makes no sense.
 * Options without a value are dealt with first; the others take the next argument, and those of
 * the testers are tried last. Which options go together is judged only after the loop, so their
 * order does not matter.
 */
#include "game/command_line.h"

#include <algorithm>
#include <cctype>
#include <iterator>

#include "base/read_number.h"
#include "engine/native/window.h"

namespace lumora {
namespace {

// The digest is kept in lower case, so that both spellings give the same text; it stays untouched
// when the text is refused.
bool ReadDigest(std::string_view text, std::optional<std::string>& digest) {
  constexpr size_t Digits = 64;
  if (text.size() != Digits || text.find_first_not_of("0123456789abcdefABCDEF") != text.npos) return false;
  std::ranges::transform(text, std::back_inserter(digest.emplace()), [](unsigned char c) { return std::tolower(c); });
  return true;
}

// False for an option that is none of the testers'.
bool ReadForTesters(std::string_view option, std::string_view value, CommandLine& line) {
  if (option == "--console") return ReadDigest(value, line.console);
  if (option == "--tap") return Take(ReadNumber(value, 0), line.tapped);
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
    // Counts every mention, so one tool given twice is refused just as two tools are.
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
    // Taking the value moves `i`, so it is not read as an option next. A missing one becomes empty
    // and is refused; so is "--frames --shot", since a value cannot start with two dashes.
    const std::string_view value = ++i < arguments.size() ? arguments[i] : "";
    if (value.empty() || value.starts_with("--")) return std::nullopt;
    if (option == "--size") {
      if (!Take(ReadWindowSize(value), line.size)) return std::nullopt;
    } else if (option == "--frames") {
      if (!Take(ReadNumber(value, 0), line.frames)) return std::nullopt;
    } else if (option == "--replay") {
      if (!Take(ReadNumber(value, 0), line.replay)) return std::nullopt;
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
  // A tool brings its own profile and so excludes --profile: "--pick --profile x" counts 1 + 1.
  // Debugging needs the file of --level.
  if (tools + !line.profile.empty() > 1 || (line.debug && line.level.empty())) return std::nullopt;
  if (tools > 0) line.profile = ToolsProfile;
  return line;
}

}  // namespace lumora
