/*
 * Derives from a bubble's state and cost lines whether its mission can be paid and which animation
 * its map object plays.
 */
#include "story/ui/mission_bubbles/bubble_data.h"

#include <algorithm>

namespace lumora {

// True without any lines, so a free mission is affordable. One short line decides: 5 of 5 and 2 of
// 3 give false.
bool MapObjectBubbleDataEntity::HasEnoughResources() const {
  return std::ranges::all_of(ResourceRequirements,
                             [](auto& line) { return line.AmountAvailable >= line.AmountRequired; });
}

int MapObjectBubbleDataEntity::GetCurrentMapObjectAnimation() const {
  if (State == MapObjectBubbleState::Locked) return InfoEntity->LockedAnimation;
  if (State == MapObjectBubbleState::Completed) return InfoEntity->CompleteAnimation;
  return HasEnoughResources() ? InfoEntity->AvailableAnimation : InfoEntity->AvailableUnaffordableAnimation;
}

std::string MapObjectBubbleDataEntity::ToString() const {
  // Indexed by State, so the names must keep the enum's order.
  constexpr const char* states[] = {"Locked", "Unlocked", "Completed"};
  return "Mission: " + InfoEntity->MissionId + " (" + InfoEntity->MapObjectId +
         "); State: " + states[static_cast<int>(State)] + "; Is hidden: " + (IsHidden ? "True" : "False");
}

}  // namespace lumora
