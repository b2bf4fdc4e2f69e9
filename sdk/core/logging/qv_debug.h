#pragma once
#include <atomic>
#include <functional>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

#include "base/event.h"

// The SDK's log: one logger for each area, all writing to one sink. Lines may come from any thread.
namespace lumora {

struct GlobalLogSettings;
struct LogSettings;
enum class BackendEnvironment;

namespace Logging {

enum class Channel { Log, Warning, Error, ToFirebase, SendToFirebase };  // the last two: for crash reports only

class ILogger {
 public:
  virtual ~ILogger() = default;
  // The arguments stand for "{0}", "{1}" ... in the text; without any, the text is taken as it is.
  virtual void Write(Channel channel, std::string_view text, std::span<const std::string> arguments) = 0;
};

}  // namespace Logging

// Writes to the engine's log. An error keeps its placeholders, so that reports can group it; its values go to the
// crash log.
class DefaultLogger : public Logging::ILogger {
 public:
  void Write(Logging::Channel channel, std::string_view text, std::span<const std::string> arguments) override;
};

// Another sink, for a console that shows the lines. Unused in this game.
class DebugLogger : public Logging::ILogger {
 public:
  Event<const std::string&> OnLog, OnWarning, OnError;
  void Write(Logging::Channel channel, std::string_view text, std::span<const std::string> arguments) override;
};

namespace Core {

// One area of the log:  QVDebug::Store.LogError("StoreController:: No package \"{0}\".", {id});
class Logger {
 public:
  using Arguments = std::initializer_list<std::string>;

  void Log(std::string_view text, Arguments arguments = {}) const;
  void LogWarning(std::string_view text, Arguments arguments = {}) const;
  void LogError(std::string_view text, Arguments arguments = {}) const;
  void LogToFirebase(std::string_view text, Arguments arguments = {}) const;
  void LogAndSendToFirebase(std::string_view text, Arguments arguments = {}) const;
  void Write(Logging::Channel channel, std::string_view text, std::span<const std::string> arguments) const;

  std::atomic<bool> LogEnable = true, WarningEnable = true, ErrorEnable = true;
  void SetSettings(const LogSettings& section, BackendEnvironment environment);
  void SetLogger(Logging::ILogger* sink) { logger = sink; }  // it must outlive its use; null for the default one

 private:
  std::atomic<Logging::ILogger*> logger = nullptr;
};

}  // namespace Core

struct QVDebug {
  static inline Core::Logger Notification, Skirmo, Flows, Ladders, Analytics, Bundles, Store, AppFlow, LowLevel,
      Transport, FileLoader, Facebook, Tallyhold, Augury;
  // The game's crash reports: a line for their log, and a line to report as a failure. Heard from Setup on.
  static inline std::function<void(const std::string&)> CrashlyticsLogRequired, CrashlyticsSendLogRequired;

  static void Setup(BackendEnvironment environment, const GlobalLogSettings& settings);
  static void SetLogger(Logging::ILogger* sink);
};

}  // namespace lumora
