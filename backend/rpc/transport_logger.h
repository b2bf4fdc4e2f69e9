#pragma once
#include <exception>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "backend/rpc/http/http_client.h"

namespace lumora::backend {

enum class LogLevel { Trace, Debug, Info, Warning, Error };

// Where transports and servers tell what they do. Callable from any thread.
class ILogger {
 public:
  virtual ~ILogger() = default;
  // The arguments stand for "{0}", "{1}" ... in the format.
  virtual void Logf(LogLevel level, std::string_view format, std::span<const std::string> arguments) = 0;

  void Logf(LogLevel level, std::string_view format, std::initializer_list<std::string> arguments = {}) {
    Logf(level, format, std::span(arguments.begin(), arguments.size()));
  }
};

class ITransportLogger : public ILogger {
 public:
  // The headers hold the player's token, which must not get into any log.
  virtual void LogRequest(std::string_view method, std::string_view url, const std::optional<std::string>& body,
                          const HttpHeaders& headers) = 0;
  virtual void LogResponse(std::string_view method, std::string_view url, const std::optional<std::string>& text,
                           std::optional<int> code, double seconds, const std::exception_ptr& error) = 0;
};

// Writes lines of its own level and above to the console. Unused in this game.
class ConsoleLogger : public ILogger {
 public:
  explicit ConsoleLogger(LogLevel level) : level(level) {}
  using ILogger::Logf;
  void Logf(LogLevel level, std::string_view format, std::span<const std::string> arguments) override;

 private:
  const LogLevel level;
};

class DummyLogger : public ITransportLogger {
 public:
  using ILogger::Logf;
  void Logf(LogLevel, std::string_view, std::span<const std::string>) override {}
  void LogRequest(std::string_view, std::string_view, const std::optional<std::string>&, const HttpHeaders&) override {}
  void LogResponse(std::string_view, std::string_view, const std::optional<std::string>&, std::optional<int>, double,
                   const std::exception_ptr&) override {}
};

}  // namespace lumora::backend
