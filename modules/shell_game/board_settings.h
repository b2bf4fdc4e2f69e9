#pragma once
#include <algorithm>

#include "engine/objects/describe.h"

namespace lumora::shell_game {

struct BoardSettings {
  float ChestRowOffset = 1, ChestColumnOffset = 1;  // world units between neighbours
  Vec3 StartPosition;                               // the middle of the grid
  int RoomForRows = 100, RoomForColumns = 100;      // of chests in their full size; where there are more, all shrink

  float ScaleFor(int rows, int columns) const {
    const auto share = [](int room, int count) { return static_cast<float>(room) / static_cast<float>(count); };
    return std::min({1.0f, share(RoomForRows, rows), share(RoomForColumns, columns)});
  }
  void Describe(Fields& fields) {
    fields("ChestRowOffset", ChestRowOffset);
    fields("ChestColumnOffset", ChestColumnOffset);
    fields("StartPosition", StartPosition);
    fields("RoomForRows", RoomForRows);
    fields("RoomForColumns", RoomForColumns);
  }
};

struct RewardsManagerSettings {
  float ShowDuration = 1;  // seconds until the chests close again
  void Describe(Fields& fields) { fields("ShowDuration", ShowDuration); }
};

struct ShufflerSettings {
  bool ScaleDurationBasedOnDistance = true;
  void Describe(Fields& fields) { fields("ScaleDurationBasedOnDistance", ScaleDurationBasedOnDistance); }
};

}  // namespace lumora::shell_game
