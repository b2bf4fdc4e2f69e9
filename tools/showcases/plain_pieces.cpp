/*
 * Shows a swap, a landing and a piece that flies off. The swap goes through the rules; the other
 * two hand results to the view along with an animation of their own, which is played instead of
 * the factory's.
 */
#include "puzzle/animations/board/destruction.h"
#include "puzzle/animations/board/moves.h"
#include "tools/showcases/showcase.h"

namespace lumora {

Showcase SwapShowcase() {
  return {.name = "swap",
          .board = {"BYGB",  //
                    "RGRR",  //
                    "GRBY"},
          .script = [](Show& show) {
            // Brings the R of {1, 0} up into row 1, which then reads RRRR: the four cells matched
            // next.
            show.Do(puzzle::SwipeAction({1, 0}, {1, 1}));
            show.Move(show.Match({{0, 1}, {1, 1}, {2, 1}, {3, 1}}));
          }};
}

Showcase FallBounceShowcase() {
  return {.name = "fall_bounce", .board = {"RRGB"}, .script = [](Show& show) {
            PlayFallChipBounce bounce;
            // Each Hand waits for its sequence to end, so the pieces bounce one after another.
            for (int x = 0; x < 4; ++x) show.Hand(puzzle::FallResult{.Delay = 120, .Slot = {x, 0}}, 100, 0, &bounce);
          }};
}

Showcase CollectablePieceShowcase() {
  // Adapts DestroyCollectablePiece, which also needs the view of the slot, to the form that Hand
  // can play.
  struct FlyAway : Animation<puzzle::DestroyChipResult> {
    void Play(const puzzle::DestroyChipResult& result, const Cue& cue) override {
      DestroyCollectablePiece().AddToSequence(cue, result, *cue.view.GetSlotViewBySlot(result.Slot));
    }
  };
  return {.name = "collectable_piece",
          .board = {"GGB",  //
                    "YRB"},
          .script =
              [](Show& show) {
                FlyAway flight;
                show.Hand(puzzle::DestroyChipResult{.Slot = {1, 0}}, 0, 0, &flight);
              },
          .isOnlyShown = true};
}

}  // namespace lumora
