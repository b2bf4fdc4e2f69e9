#pragma once
#include <functional>

#include "engine/objects/world.h"
#include "engine/time/tween.h"
#include "puzzle/animations/held_piece.h"
#include "puzzle/core/events/view_result.h"
#include "puzzle/view/animatable_view.h"
#include "puzzle/view/animation_factory.h"
#include "puzzle/view/board/slot_view.h"

// How a kind of view result gets an animation: a class of its own, named by its piece (puzzle/pieces/piece.h).
//
//   struct PlayCrack : Animation<puzzle::CrackResult> {
//     void Play(const puzzle::CrackResult& crack, const Cue& cue) override {
//       const HeldPiece piece = cue.PieceAt(crack.Slot);  // at once, while the batch is put together
//       cue.Insert([=] {                                  // when the result's time has come
//         if (piece) Shake(piece->Owner());
//       });
//     }
//   };
namespace lumora {

// Where one result stands on the timeline of its batch.
struct Cue {
  IAnimatableView& view;  // the board; it outlives all its tweens
  const Tween& batch;
  double start, duration;  // seconds

  // At the result's start. The game goes on only after the end of what was inserted.
  void Insert(const Tween& tween) const { batch.Insert(start, tween); }
  void Insert(std::function<void()> call) const { batch.Insert(start, std::move(call)); }

  // For timelines that are going to be inserted.
  Tween Timeline() const { return view.GetWorld().Use<Tweens>().Timeline(); }
  Tween Wait(double seconds) const { return view.GetWorld().Use<Tweens>().Wait(seconds); }

  ChipViewContainer* ChipAt(Vec2Int slot) const;  // null without a piece, or outside the board
  template <class TView>
  Ref<TView> ViewAt(Vec2Int slot) const {  // of the piece there
    const ChipViewContainer* chip = ChipAt(slot);
    return chip ? chip->ViewCache.GetViewWithDerivedTypes<TView>() : nullptr;
  }

  // --- for later steps; empty without a piece
  HeldPiece PieceAt(Vec2Int slot) const { return {view, ChipAt(slot), slot}; }
  // Off its cell, which is then free for what follows in the batch. It is seen until it is returned.
  HeldPiece TakePiece(Vec2Int slot) const;
  // The one there, or the last that was taken from there: what was hit may have begun to break, or to merge into a
  // bonus.
  HeldPiece HitPiece(Vec2Int slot) const;
  // New views, switched off. They stand at the cell, but are not its piece.
  HeldPiece UnseenPiece(const puzzle::Match3Chip* chip, Vec2Int slot) const;
};

template <class Result>
class Animation : public BaseAnimation {
 public:
  using ViewResult = Result;
  void AddToSequence(const Tween& batch, const puzzle::ViewResult& result, IAnimatableView& view) final {
    Play(*result.As<Result>(), {view, batch, result.StartTimestamp / 1000.0, result.Duration / 1000.0});
  }

 protected:
  virtual void Play(const Result& result, const Cue& cue) = 0;
};

// To the middle of a cell, or so far above it. It moves within the field, so it lands there even if that shrinks or
// grows on the way.
Tween MoveTo(const Match3SlotView& cell, Object& piece, double seconds, float above = 0);

// --- work beside the batch: the game does not wait for it, and it ends with the board

Tween CreateAndStoreNewSequence(const IAnimatableView& view);
Tween DelayedCall(const IAnimatableView& view, double seconds, std::function<void()> call);

}  // namespace lumora
