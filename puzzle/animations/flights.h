#pragma once
#include <memory>

#include "engine/services/container.h"
#include "puzzle/animations/animation.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/features/bubble.h"
#include "puzzle/features/multiplier.h"
#include "puzzle/features/obstacles/mobile_blocker.h"

// What counts for a goal flies to it from the board. The points were announced there under the id of the piece, and
// show when the flight arrives. The game goes on meanwhile.
namespace lumora {

class IScoreItem;

// The object is gone after its flight.
void FlyToGoal(Object& flying, IScoreItem& goal, int chipId);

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

// A piece that fell out of the board.
class PlayFlyDropPieceToTarget final : public FlightAnimation<puzzle::CloneDropPiecesToTargetAreaViewResult> {
  void Play(const puzzle::CloneDropPiecesToTargetAreaViewResult& piece, const Cue& cue) override;
};

class PlayFlyBonusToTargetAnimation final : public Animation<puzzle::CollectBonusViewResult> {
  void Play(const puzzle::CollectBonusViewResult& bonus, const Cue& cue) override;
};

// A multiplied piece trembles before it goes.
class PlayApplyMultiplier final : public FlightAnimation<puzzle::ApplyMultiplierResult> {
 public:
  static constexpr double FlightStart = 1;  // seconds after the start of the batch

 private:
  void Play(const puzzle::ApplyMultiplierResult& piece, const Cue& cue) override;
};

class PlayRemoveBubbleAnimation final : public FlightAnimation<puzzle::RemoveBubbleViewResult> {
  void Play(const puzzle::RemoveBubbleViewResult& bubble, const Cue& cue) override;
};

// A ticket that nobody collects falls to pieces.
class PlayDestroyMobileBlocker final : public Animation<puzzle::MobileBlockerDestroyedViewResult> {
  void Play(const puzzle::MobileBlockerDestroyedViewResult& ticket, const Cue& cue) override;
};

}  // namespace lumora
