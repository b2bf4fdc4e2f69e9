/*
 * Composes level, time and text into one line for standard output and drops lines below the
 * logger's own level.
 */
#include "backend/rpc/transport_logger.h"

#include <cstdio>

#include "base/date_time.h"
#include "base/text.h"

namespace lumora::backend {

void ConsoleLogger::Logf(LogLevel lineLevel, std::string_view format, std::span<const std::string> arguments) {
  if (lineLevel < level) return;
  // Indexed by the value of the level, so the order must be that of LogLevel: Warning is 3.
  static constexpr const char* names[] = {"Trace", "Debug", "Info", "Warning", "Error"};
  std::string line = std::string("[ ") + names[static_cast<int>(lineLevel)] + ", " +
                     DateTime::Now().Text("yyyy-MM-dd HH:mm:ss") + " ]: " + Compose(format, arguments) + '\n';
  if (lineLevel == LogLevel::Error) {
    // The heading has 20 + 7 + 20 = 47 characters, the closing row as many.
    line = "******************** ERROR ********************\n\n" + line + '\n' + std::string(47, '*') + '\n';
  }
  std::fputs(line.c_str(), stdout);  // in one piece, whatever other threads write
}

}  // namespace lumora::backend
