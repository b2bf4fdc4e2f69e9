#pragma once
#include "engine/objects/describe.h"

namespace lumora::shell_game {

struct BoardSettings {
  float ChestRowOffset = 1, ChestColumnOffset = 1;  // world units between neighbours
  Vec3 StartPosition;                               // the middle of the grid
  void Describe(Fields& fields) {
    fields("ChestRowOffset", ChestRowOffset);
    fields("ChestColumnOffset", ChestColumnOffset);
    fields("StartPosition", StartPosition);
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
