/*
 * Reads and parses a saved file for a callback; an exception from any of these steps gets the file
 * renamed and logged.
 */
#include "base/saved_json.h"

#include "base/files.h"
#include "base/log.h"

namespace lumora {

void ReadSavedJson(const std::filesystem::path& file, const std::filesystem::path& aside,
                   const std::function<void(const Json& saved)>& take) {
  std::error_code failure;
  // Only a file known to be absent is passed over silently; if the check itself fails, reading
  // goes ahead.
  if (!std::filesystem::exists(file, failure) && !failure) return;
  CloseToOthers(file);
  try {
    const auto text = ReadFile(file);
    if (!text) throw std::runtime_error("it cannot be opened");
    take(Json::Parse(*text));
  } catch (const std::exception& error) {
    std::filesystem::rename(file, aside, failure);
    log::Error("Cannot read " + file.string() + ", " + (failure ? "not " : "") + "kept as " + aside.string() + ": " +
               error.what());
  }
}

}  // namespace lumora
