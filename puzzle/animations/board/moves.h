#pragma once
#include <memory>
#include <unordered_map>

#include "puzzle/animations/animation.h"
#include "puzzle/core/events/action.h"
#include "puzzle/core/turn/generator_component.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/core/turn/shuffle.h"

// Pieces that go from one cell to another.
namespace lumora {

struct IAudioManager;

// Faster and faster down to its cell, and a little bounce.
Tween Fall(const Cue& cue, ChipViewContainer& chip, const Match3SlotView& to);

class MoveChip final : public Animation<puzzle::MoveResult> {
  void Play(const puzzle::MoveResult& move, const Cue& cue) override;
};

// A new piece falls in from above the generator.
class PlayGenerateChip final : public Animation<puzzle::GenerationResult> {
  void Play(const puzzle::GenerationResult& piece, const Cue& cue) override;
};

class PlayLowestChipHitBottom final : public Animation<puzzle::FallResult> {
 public:
  void Inject(Injector& needs);

 private:
  void Play(const puzzle::FallResult& fall, const Cue& cue) override;
  std::shared_ptr<IAudioManager> audioManager;
};

// The other way to show a landing: the piece gives way. Unused in this game: the fall shows it.
class PlayFallChipBounce final : public Animation<puzzle::FallResult> {
  void Play(const puzzle::FallResult& fall, const Cue& cue) override;
};

// Two neighbours change places.
class PlaySwap final : public Animation<puzzle::SwapResult> {
  void Play(const puzzle::SwapResult& swap, const Cue& cue) override;
};

// Pieces change places in a high leap, the farther the higher.
class PlayShuffleMove final : public Animation<puzzle::ShuffleMoveResult> {
  void Play(const puzzle::ShuffleMoveResult& move, const Cue& cue) override;
  // Pieces whose cell is taken already, until their own move takes them from here.
  std::unordered_map<Vec2Int, Ref<ChipViewContainer>> chipBuffer;
};

// No shuffle has helped. The end of the level tells it.
class PlayShuffleNoMoves final : public Animation<puzzle::ShufflePopup> {
  void Play(const puzzle::ShufflePopup&, const Cue&) override {}
};

}  // namespace lumora
