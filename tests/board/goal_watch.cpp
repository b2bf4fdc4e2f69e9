/*
 * Looks at the goals once a frame and notes a fault when one counts up although no picture has
 * landed there since the last look.
 */
#include "tests/board/goal_watch.h"

#include <algorithm>
#include <set>

#include "engine/draw/renderers.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/view/panels/hud.h"

namespace lumora {

// The callback holds `this`, so the watch must stay where it was made.
GoalWatch::GoalWatch(TestBoard& board) : board(board), frames(board.world.On(Phase::Input, [this] { Look(); })) {}

void GoalWatch::Look() {
  // These pieces count without a flight, so they are left out.
  static const std::set<std::string_view> Staying = {"Chest", "CrystalBall", "MagicMirror", "Runestone", "Torch"};
  constexpr float Reach = 1;  // in cells
  const ScoresPanel* goals = board.controller ? board.Field().GetScoresPanel() : nullptr;
  if (!goals) return;
  const auto hasLanded = [](const Ref<SpriteRenderer>& picture) { return !picture || !picture->Owner().IsActive(); };
  // Pictures close to a goal at the last look count as landed if they are now destroyed or
  // switched off.
  std::set<Goal> reached;
  for (const auto& [goal, picture] : arriving)
    if (hasLanded(picture)) reached.insert(goal);
  arriving.clear();

  const auto pictures = board.Field().FieldLayer().Parent()->All<SpriteRenderer>();
  for (const auto& [item, goal] : goals->Items()) {
    // A goal seen for the first time starts from zero. Counting beyond the target is no fault:
    // with a target of 9, going from 9 to 10 compares 9 with 9.
    const int now = item->GetCurrentScore(), before = std::exchange(counts[goal], now);
    const std::string_view name = puzzle::NameOf(*goal);
    if (before < std::min(now, goal->TargetAmount) && !reached.contains(goal) && !Staying.contains(name))
      faults.push_back(std::string(name) + " counts " + std::to_string(now) + " though nothing has landed");
    for (SpriteRenderer* picture : pictures)
      if ((picture->Owner().Position() - item->GetTransform().Position()).XY().Length() < Reach)
        arriving.emplace_back(goal, *picture);
  }
}

}  // namespace lumora
