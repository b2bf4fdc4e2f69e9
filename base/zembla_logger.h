#pragma once
#include <exception>
#include <initializer_list>
#include <string>
#include <string_view>

#include "base/event.h"

namespace lumora {

// What the game's modules log through, wherever the text is to reach the crash reports in groups; the engine and the
// SDK, which stand below them, use log:: directly. Information and warnings carry the device's local time. Errors go
// out as they are, and their arguments and the stack trace go to the crash report as lines of their own, so that it can
// group errors by their text; only the printed line has them filled in.
class ZemblaLogger {
 public:
  using Arguments = std::initializer_list<std::string>;

  static void Log(std::string_view text);
  static void Log(std::string_view format, Arguments arguments);
  static void LogWarning(std::string_view text);
  static void LogWarning(std::string_view format, Arguments arguments);
  static void LogError(std::string_view text);
  static void LogError(std::string_view format, Arguments arguments);
  static void LogError(const std::exception& error);

  // Lines for the crash report.
  static Event<const std::string&>& CrashlyticsLogRequired();
};

}  // namespace lumora
