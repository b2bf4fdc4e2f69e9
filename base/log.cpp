#include "base/log.h"

#include <cxxabi.h>
#include <execinfo.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <memory>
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
void Error(std::string text, std::string printed) { Write({Level::Error, std::move(text), {}, std::move(printed)}); }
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

std::string StackTrace() {
  void* frames[64];
  const int count = backtrace(frames, 64);
  const std::unique_ptr<char*, void (*)(void*)> lines(backtrace_symbols(frames, count), std::free);
  std::string text;
  for (int i = 1; i < count; ++i) {  // without this function
    std::string line = lines.get()[i];
    const size_t start = line.find('('), end = line.find('+', start);
    if (start != line.npos && end != line.npos && end > start + 1) {
      int status = 0;
      const std::string symbol = line.substr(start + 1, end - start - 1);
      const std::unique_ptr<char, void (*)(void*)> readable(
          abi::__cxa_demangle(symbol.c_str(), nullptr, nullptr, &status), std::free);
      line = status == 0 ? readable.get() : symbol;
    }
    text += "  at " + line + '\n';
  }
  return text;
}

std::string TextOf(const std::exception& error) { return TypeName(typeid(error)) + ": " + error.what(); }

}  // namespace lumora::log
