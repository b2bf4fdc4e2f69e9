/*
 * Gathers the composed lines in one string under a mutex, so that a test can search them while
 * other threads still log.
 */
#pragma once
#include <mutex>
#include <string>

#include "backend/rpc/transport_logger.h"
#include "base/text.h"

namespace lumora::backend {

// For tests: keeps the lines of all threads.
class KeepingLogger : public ILogger {
 public:
  void Logf(LogLevel, std::string_view format, std::span<const std::string> arguments) override {
    const std::lock_guard lock(mutex);
    lines += Compose(format, arguments) + '\n';
  }
  bool Has(std::string_view text) {
    const std::lock_guard lock(mutex);
    // The lines are stored joined by '\n', so a text that spans several can be found too.
    return lines.find(text) != lines.npos;
  }

 private:
  std::mutex mutex;
  std::string lines;
};

}  // namespace lumora::backend
