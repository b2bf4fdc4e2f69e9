#include "sdk/core/logging/qv_debug.h"

#include "base/log.h"
#include "base/text.h"
#include "sdk/core/settings/settings.h"
#include "sdk/core/time/time_utils.h"

namespace lumora {
namespace {

using Logging::Channel;

std::atomic<bool> reportsCrashes = false;

constexpr std::pair<Core::Logger*, LogSettings GlobalLogSettings::*> LogAreas[] = {
    {&QVDebug::Notification, &GlobalLogSettings::Notifications},
    {&QVDebug::Skirmo, &GlobalLogSettings::Skirmo},
    {&QVDebug::Flows, &GlobalLogSettings::Flows},
    {&QVDebug::Ladders, &GlobalLogSettings::Leaderboards},
    {&QVDebug::Analytics, &GlobalLogSettings::Analytics},
    {&QVDebug::Bundles, &GlobalLogSettings::Bundles},
    {&QVDebug::Store, &GlobalLogSettings::Store},
    {&QVDebug::AppFlow, &GlobalLogSettings::AppFlow},
    {&QVDebug::LowLevel, &GlobalLogSettings::LowLevel},
    {&QVDebug::Transport, &GlobalLogSettings::Transport},
    {&QVDebug::FileLoader, &GlobalLogSettings::FileDownloader},
    {&QVDebug::Facebook, &GlobalLogSettings::Facebook},
    {&QVDebug::Tallyhold, &GlobalLogSettings::Tallyhold},
    {&QVDebug::Augury, &GlobalLogSettings::Augury}};

// Logging never fails, whatever is wrong with a format.
std::string FilledIn(std::string_view text, std::span<const std::string> arguments) {
  try {
    return arguments.empty() ? std::string(text) : Compose(text, arguments);
  } catch (const std::invalid_argument&) {
    return std::string(text) + ' ' + Join(arguments, ", ");
  }
}

}  // namespace

void DefaultLogger::Write(Channel channel, std::string_view text, std::span<const std::string> arguments) {
  const auto& crashLog = QVDebug::CrashlyticsLogRequired;
  const bool hasCrashLog = reportsCrashes && crashLog;
  if (hasCrashLog && (channel == Channel::Error || channel == Channel::SendToFirebase))
    for (size_t i = 0; i < arguments.size(); ++i) crashLog("arg " + std::to_string(i) + ": \"" + arguments[i] + '"');

  const std::string tag = "[QV] ", line = FilledIn(text, arguments);
  const auto stamped = [&] { return Tools::TimeUtils::ToLocalStringWithTimezone(DateTime::Now()) + ' ' + tag + line; };
  switch (channel) {
    case Channel::Log:
      return log::Info(stamped());
    case Channel::Warning:
      return log::Warning(stamped());
    case Channel::Error:
      if (hasCrashLog) crashLog("stacktrace: " + log::StackTrace());
      return log::Error(tag + std::string(text), arguments.empty() ? "" : tag + line);
    case Channel::ToFirebase:
      if (hasCrashLog) crashLog(line);
      return;
    case Channel::SendToFirebase:
      if (reportsCrashes && QVDebug::CrashlyticsSendLogRequired)
        QVDebug::CrashlyticsSendLogRequired(tag + std::string(text));
  }
}

void DebugLogger::Write(Channel channel, std::string_view text, std::span<const std::string> arguments) {
  const std::string line = FilledIn(text, arguments);
  if (channel == Channel::Log) {
    OnLog.Fire(line);
    log::Info("Log: " + line);
  } else if (channel == Channel::Warning) {
    OnWarning.Fire(line);
    log::Warning("Warning: " + line);
  } else if (channel == Channel::Error) {
    OnError.Fire(line);
    log::Warning("Error: " + line);
  }
}

namespace Core {

void Logger::Log(std::string_view text, Arguments arguments) const { Write(Channel::Log, text, arguments); }
void Logger::LogWarning(std::string_view text, Arguments arguments) const { Write(Channel::Warning, text, arguments); }
void Logger::LogError(std::string_view text, Arguments arguments) const { Write(Channel::Error, text, arguments); }
void Logger::LogToFirebase(std::string_view text, Arguments arguments) const {
  Write(Channel::ToFirebase, text, arguments);
}
void Logger::LogAndSendToFirebase(std::string_view text, Arguments arguments) const {
  Write(Channel::SendToFirebase, text, arguments);
}

void Logger::Write(Channel channel, std::string_view text, std::span<const std::string> arguments) const {
  if ((channel == Channel::Log && !LogEnable) || (channel == Channel::Warning && !WarningEnable) ||
      (channel == Channel::Error && !ErrorEnable))
    return;
  if (Logging::ILogger* sink = logger) return sink->Write(channel, text, arguments);
  DefaultLogger().Write(channel, text, arguments);
}

void Logger::SetSettings(const LogSettings& section, BackendEnvironment environment) {
  const bool isLive = environment == BackendEnvironment::Live;
  LogEnable = isLive ? section.LiveLogs : section.SandboxLogs;
  WarningEnable = isLive ? section.LiveWarnings : section.SandboxWarnings;
  ErrorEnable = isLive ? section.LiveErrors : section.SandboxErrors;
}

}  // namespace Core

void QVDebug::Setup(BackendEnvironment environment, const GlobalLogSettings& settings) {
  reportsCrashes = true;
  for (const auto& [area, section] : LogAreas) area->SetSettings(settings.*section, environment);
}

void QVDebug::SetLogger(Logging::ILogger* sink) {
  for (const auto& [area, section] : LogAreas) area->SetLogger(sink);
}

}  // namespace lumora
