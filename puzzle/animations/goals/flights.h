#pragma once
#include <memory>

#include "engine/services/container.h"
#include "puzzle/animations/animation.h"
#include "puzzle/animations/goals/goals.h"
#include "puzzle/core/matching/matching_group.h"

// What counts for a goal flies to it from the board, and its points show when it lands. The game goes on meanwhile.
namespace lumora {

class PathMovementView;
class SortingGroup;

constexpr int NoId = 0;  // of pieces whose id the rules don't tell. They land in their order.

// Whoever sends something to a goal makes this while the batch is put together, and calls it when the thing lands.
// Points that nothing brings show at once.
struct Landing {
  explicit Landing(IScoreItem* goal, int chipId = NoId);
  void operator()() const;

  Ref<IScoreItem> goal;  // null: there is none
  int chipId;
};

// The object is gone after its flight.
void FlyToGoal(Object& flying, const Landing& land);
std::function<void()> FlightToGoal(Object& flying, IScoreItem& goal, int chipId);  // the same, for a timeline

// Takes a piece that gives a drop or a sprout off its cell. It does not count for its own goal, so no copy flies there.
HeldPiece UseUpPiece(const Cue& cue, Vec2Int slot);

bool IsCollected(const IScoreItem& goal);
// The goal that a piece counts for, as long as it needs more of them.
IScoreItem* OpenGoalOf(const ChipViewContainer* chip, const IAnimatableView& view);
// Waits unseen where the original stands. It keeps still, and promises no bonus any more.
Object& CopyOf(const Component& original, Container& container, const IAnimatableView& view);

// --- the parts of a flight, for those that go their own way
SortingGroup& LiftForFlight(Object& flying);
PathMovementView& MoverOf(Object& flying);

template <class Result>
class FlightAnimation : public Animation<Result> {
 public:
  void Inject(Injector& needs) { needs(container); }

 protected:
  std::shared_ptr<Container> container;  // what the copies of pieces get their needs from
};

class PlayClonePiecesToTargetAreaAnimation final : public FlightAnimation<puzzle::ClonePiecesToTargetAreaViewResult> {
  void Play(const puzzle::ClonePiecesToTargetAreaViewResult& piece, const Cue& cue) override;
};

}  // namespace lumora
