#pragma once
#include <memory>
#include <vector>

#include "puzzle/animations/animation.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/turn/shuffle.h"

// What pieces tell a player who hesitates, or taps where nothing can go.
namespace lumora {

class RegularPieceView;

// The pieces of a good move wink when the player has waited for a while.
class HintResultAnimation final : public Animation<puzzle::HintResult> {
 public:
  static constexpr double Patience = 3;  // seconds

 private:
  struct Hinted {
    Vec2Int slot;
    int chipId;
    bool operator==(const Hinted&) const = default;
  };
  void Play(const puzzle::HintResult& hint, const Cue& cue) override;
  void PlayHint(const IAnimatableView& view);
  void StopHint();

  std::vector<Hinted> previousWorstMove;
  std::vector<Ref<RegularPieceView>> hintChips;  // that are winking
  Tween delayedHint;
};

// Stands beside a Match3Controller. Hands a hint to the view whenever the board has come to rest, and takes it back
// with the next move. The game never hears of it: the same seed and taps give the same boards with and without.
class HintGiver final : public Component {
 public:
  void Describe(Fields&) override {}
  void Inject(Injector& needs) override;
  void Update() override;

 private:
  std::shared_ptr<IAnimationFactory> animations;
  bool wasAtRest = false;
  int movesLeft = 0;
};

// A piece that can't go alone gives way under the finger.
class SingleChipPressPlay final : public Animation<puzzle::AnimateSingleChipResult> {
  void Play(const puzzle::AnimateSingleChipResult& press, const Cue& cue) override;
};

}  // namespace lumora
