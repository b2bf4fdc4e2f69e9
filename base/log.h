#pragma once
#include <exception>
#include <functional>
#include <string>
#include <string_view>

#include "base/event.h"

// The engine's log: every line of the game ends here. Lines may come from any thread.
namespace lumora::log {

enum class Level { Info, Warning, Error, Exception, Assertion };

struct Line {
  Level level;
  std::string text;
  std::string stackTrace;  // of errors, exceptions and assertions
  std::string printed;     // with its values, of errors whose text is a pattern so that reports can group them
};

void Info(std::string text);
void Warning(std::string text);
void Error(std::string text, std::string printed = "");
void Exception(const std::exception& error);
void Assertion(std::string text);

// Runs what others wrote. When it throws, that is logged, and the caller goes on.
template <class Work>
void Guarded(Work&& work) {
  try {
    work();
  } catch (const std::exception& error) {
    Exception(error);
  }
}

// Hears every line, on the thread that wrote it and while the log is locked: be quick and log nothing.
[[nodiscard]] Subscription OnAnyThread(std::function<void(const Line&)> handler);
// Hears the lines that the main thread writes.
[[nodiscard]] Subscription OnMainThread(std::function<void(const Line&)> handler);

// Lines go to stderr unless switched off; tests that expect errors keep them out of their output this way.
void SetPrinting(bool on);

// Where the caller stands, one function a line. The first call reads the program's table of symbols.
std::string StackTrace();

// Text of an error: its class, a colon and its message.
std::string TextOf(const std::exception& error);

}  // namespace lumora::log
