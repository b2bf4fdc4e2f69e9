#include "base/log.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <thread>

#include "base/type_name.h"

namespace lumora::log {
namespace {

struct State {
  std::recursive_mutex mutex;
  Event<const Line&> anyThread, mainThread;
  std::atomic<bool> printing = true;
  const std::thread::id main = std::this_thread::get_id();
};

// Never destroyed: other static objects may log while the program ends.
State& Get() {
  static State& state = *new State;
  return state;
}
// Made before main(), so that the main thread is known.
[[maybe_unused]] const State& early = Get();

void Write(Line line) {
  State& state = Get();
  const std::lock_guard lock(state.mutex);
  if (state.printing) {
    static constexpr const char* Names[] = {"info", "warning", "error", "exception", "assertion"};
    std::fprintf(stderr, "[%s] %s\n", Names[static_cast<int>(line.level)],
                 (line.printed.empty() ? line.text : line.printed).c_str());
  }
  state.anyThread.Fire(line);
  if (std::this_thread::get_id() == state.main) state.mainThread.Fire(line);
}

}  // namespace

void Info(std::string text) { Write({Level::Info, std::move(text), {}}); }
void Warning(std::string text) { Write({Level::Warning, std::move(text), {}}); }
void Error(std::string text, std::string printed) {
  Write({Level::Error, std::move(text), StackTrace(), std::move(printed)});
}
void Exception(const std::exception& error) { Write({Level::Exception, TextOf(error), StackTrace()}); }
void Assertion(std::string text) { Write({Level::Assertion, std::move(text), StackTrace()}); }

Subscription OnAnyThread(std::function<void(const Line&)> handler) {
  const std::lock_guard lock(Get().mutex);
  return Get().anyThread.On(std::move(handler));
}

Subscription OnMainThread(std::function<void(const Line&)> handler) {
  const std::lock_guard lock(Get().mutex);
  return Get().mainThread.On(std::move(handler));
}

void SetPrinting(bool on) { Get().printing = on; }

std::string TextOf(const std::exception& error) { return TypeName(typeid(error)) + ": " + error.what(); }

}  // namespace lumora::log
