#include "base/zembla_logger.h"

#include <stdexcept>

#include "base/date_time.h"
#include "base/log.h"
#include "base/text.h"

namespace lumora {
namespace {
std::string Stamped(std::string_view text) {
  return DateTime::Now().Text("yyyy-MM-ddTHH:mm:ss.fffzzz") + ' ' + std::string(text);
}

// An error about an error helps nobody: a format that does not fit is printed as it is.
std::string Readable(std::string_view format, ZemblaLogger::Arguments arguments) {
  try {
    return Compose(format, arguments);
  } catch (const std::invalid_argument&) {
    return std::string(format);
  }
}

void WriteError(std::string_view text, std::string printed) {
  if (ZemblaLogger::CrashlyticsLogRequired().HasHandlers())
    ZemblaLogger::CrashlyticsLogRequired().Fire("stacktrace: " + log::StackTrace());
  log::Error(std::string(text), std::move(printed));
}
}  // namespace

void ZemblaLogger::Log(std::string_view text) { log::Info(Stamped(text)); }
void ZemblaLogger::Log(std::string_view format, Arguments arguments) { Log(Compose(format, arguments)); }
void ZemblaLogger::LogWarning(std::string_view text) { log::Warning(Stamped(text)); }
void ZemblaLogger::LogWarning(std::string_view format, Arguments arguments) { LogWarning(Compose(format, arguments)); }

void ZemblaLogger::LogError(std::string_view text) { WriteError(text, ""); }

void ZemblaLogger::LogError(std::string_view format, Arguments arguments) {
  int index = 0;
  for (const std::string& argument : arguments)
    CrashlyticsLogRequired().Fire("arg " + std::to_string(index++) + ": \"" + argument + '"');
  WriteError(format, Readable(format, arguments));
}

void ZemblaLogger::LogError(const std::exception& error) { LogError(log::TextOf(error)); }

Event<const std::string&>& ZemblaLogger::CrashlyticsLogRequired() {
  static auto& event = *new Event<const std::string&>;  // errors are logged until the very end
  return event;
}

}  // namespace lumora
