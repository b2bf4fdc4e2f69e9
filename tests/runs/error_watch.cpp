#include "tests/runs/error_watch.h"

#include <algorithm>
#include <utility>

#include "base/log.h"
#include "base/text.h"
#include "tests/players/player.h"

namespace lumora {

ErrorWatch::ErrorWatch() {
  listening = log::OnAnyThread([this](const log::Line& line) {
    if (line.level < log::Level::Error) return;
    const std::string& text = line.printed.empty() ? line.text : line.printed;
    const std::lock_guard lock(mutex);
    const auto isIt = [&](const std::string& part) { return text.find(part) != text.npos; };
    const auto found = std::ranges::find_if(announced, isIt);
    if (found != announced.end()) {
      announced.erase(found);
    } else if (std::ranges::none_of(allowed, isIt)) {
      unannounced.push_back(text);
    }
  });
}

void ErrorWatch::Announce(std::string text) {
  const std::lock_guard lock(mutex);
  announced.push_back(std::move(text));
}

void ErrorWatch::Allow(std::string text) {
  const std::lock_guard lock(mutex);
  allowed.push_back(std::move(text));
}

void ErrorWatch::Check() {
  const std::lock_guard lock(mutex);
  if (!unannounced.empty()) throw Disappointment("an error was logged: " + Join(std::exchange(unannounced, {}), "\n"));
}

void ErrorWatch::CheckAtLast() {
  Check();
  const std::lock_guard lock(mutex);
  if (!announced.empty()) throw Disappointment("an announced error never came: " + Join(announced, "\n"));
}

}  // namespace lumora
