#pragma once
#include "puzzle/features/features.h"
#include "puzzle/view/animatable_view.h"
#include "puzzle/view/panels/hud.h"

// The items in the panel of goals, as animations look for them. Null when the level or its scene has none.
namespace lumora {

inline IScoreItem* FindGoal(const IAnimatableView& view, const puzzle::GameBoardCollectableTarget* target) {
  const ScoresPanel* panel = view.GetScoresPanel();
  return panel ? panel->GetScoreItemByTarget(target) : nullptr;
}
template <class TTarget>
IScoreItem* FindGoal(const IAnimatableView& view) {
  const ScoresPanel* panel = view.GetScoresPanel();
  return panel ? panel->GetScoreItemByType(puzzle::QuestTargetName<TTarget>()) : nullptr;
}

// Where its picture is, at the depth of the board's effects.
inline Vec3 PlaceOf(IScoreItem& goal, const IAnimatableView& view) {
  return {goal.GetTransform().Position().XY(), view.EffectLayer().Position().z};
}

}  // namespace lumora
