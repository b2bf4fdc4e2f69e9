#pragma once
#include <cstdint>

#include "base/date_time.h"

namespace lumora::live {

// What is on for a time. Devices never take up again what was over, or withdrawn, so its source makes a new edition
// whenever it is on again. While one is on it keeps its id and day, however often it is published.
struct Edition {
  int32_t id = 0;
  int number = 0;
  DateTime day;   // from which its relative dates count
  DateTime over;  // for the last player

  bool IsOver(DateTime now) const { return over <= now.ToUtc(); }
};

}  // namespace lumora::live
