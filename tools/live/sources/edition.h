#pragma once
#include <cstdint>

#include "base/date_time.h"

namespace lumora::live {

// What is on for a time. Devices never take up again what was over, so its source makes a new edition whenever it is on
// again. Until then one keeps its id and day, however often it is published, and whatever was left out meanwhile.
//
// Its day may lie ahead, since the clock was wrong then, or is so now. Then it counts from today as well: of its days
// the latest that has come holds. So it is on by any clock, and whoever has begun it goes on when the clock is put
// right.
struct Edition {
  int32_t id = 0;
  int number = 0;
  DateTime day;   // from which its relative dates count
  DateTime over;  // for the last player; Unknown for those that began before there were editions

  static DateTime Unknown() { return {9999, 12, 31}; }

  bool IsOver(DateTime now) const { return over <= now.ToUtc(); }
};

}  // namespace lumora::live
