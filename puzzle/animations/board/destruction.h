#pragma once
#include <memory>
#include <vector>

#include "puzzle/animations/animation.h"
#include "puzzle/core/matching/destruction.h"

// How pieces leave the board.
namespace lumora {

struct IAudioManager;

// One way to go, for the pieces that it fits.
class IDestroySubAnimation {
 public:
  virtual ~IDestroySubAnimation() = default;
  virtual bool CanApplyAnimationToChipView(const ChipViewContainer& chip) const = 0;
  // Does everything: takes the piece off its cell, too.
  virtual void AddToSequence(const Cue& cue, const puzzle::DestroyChipResult& result, Match3SlotView& slot) = 0;
};

// Takes the first way that fits: those that pieces bring along, and last DestroyColorPiece, which fits all.
class PlayDestroyChipAnimation final : public Animation<puzzle::DestroyChipResult> {
 public:
  void Inject(Injector& needs);

 private:
  void Play(const puzzle::DestroyChipResult& result, const Cue& cue) override;
  void MakeSubAnimations(World& world);

  std::shared_ptr<Container> container;
  std::vector<std::shared_ptr<IDestroySubAnimation>> destroySubAnimations;
};

// Coloured pieces burst; the game goes on while the last splinters fly. All others shrink to nothing.
class DestroyColorPiece final : public IDestroySubAnimation {
 public:
  static constexpr double Pause = 0.1;    // seconds that the batch waits
  static constexpr double BurstTime = 2;  // until the views are free again

  void Inject(Injector& needs);
  bool CanApplyAnimationToChipView(const ChipViewContainer&) const override { return true; }
  void AddToSequence(const Cue& cue, const puzzle::DestroyChipResult& result, Match3SlotView& slot) override;

 private:
  std::shared_ptr<IAudioManager> audioManager;
};

// Pieces that count for a goal fly there. Unused in this game: the goals send copies of their own.
class DestroyCollectablePiece final : public IDestroySubAnimation {
 public:
  bool CanApplyAnimationToChipView(const ChipViewContainer& chip) const override { return chip.IsCollectable(); }
  void AddToSequence(const Cue& cue, const puzzle::DestroyChipResult& result, Match3SlotView& slot) override;
};

}  // namespace lumora
