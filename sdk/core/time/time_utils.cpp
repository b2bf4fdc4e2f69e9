#include "sdk/core/time/time_utils.h"

#include <stdexcept>

#include "base/text.h"

namespace lumora::Tools {

DateTime TimeUtils::ParseIso(std::string_view text) {
  const std::string bare = Replace(Replace(text, "\\", ""), "\"", "");
  const auto time = DateTime::ParseIso(Trim(bare));
  if (!time) throw std::invalid_argument('"' + bare + "\" is not a date and time.");
  return time->ToUtc();
}

}  // namespace lumora::Tools
