#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "base/date_time.h"

namespace lumora::Tools {

struct TimeUtils {
  static constexpr std::string_view DATE_FORMAT = "yyyy-MM-dd", UTC_TIME_FORMAT = "yyyy-MM-ddTHH:mm:ss.fffZ",
                                    TIMEZONE_FORMAT = "yyyy-MM-ddTHH:mm:sszzz",
                                    TIMEZONE_WITH_MS_FORMAT = "yyyy-MM-ddTHH:mm:ss.fffzzz",
                                    DATE_TIME_SHORT_FORMAT = "yyyy-MM-dd HH:mm:ss",
                                    ANALYTICS_TIMESTAMP_FORMAT = "yyyy-MM-ddTHH:mm:ss.fffffffzzz";

  // How far the device's clock face was ahead of UTC when the SDK was made.
  TimeSpan UtcOffset;
  int16_t UtcOffsetMinutes() const { return UtcOffset / std::chrono::minutes(1); }
  int32_t UtcOffsetSeconds() const { return UtcOffset / std::chrono::seconds(1); }

  // In UTC; a text without an offset is local time. Backslashes and quotation marks are skipped. Throws
  // std::invalid_argument.
  static DateTime ParseIso(std::string_view text);
  static std::string ToLocalStringWithTimezone(DateTime time) { return time.ToLocal().Text(TIMEZONE_WITH_MS_FORMAT); }
};

}  // namespace lumora::Tools
