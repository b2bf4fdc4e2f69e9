#pragma once

// What the author of a special piece includes, and how one is made.
//
// The board (Match3GameBoard) has cells (Match3Slot), a cell has at most one piece (Match3Chip), and both are made of
// components. A component hears the events of its cell, answers with further events, now or some milliseconds later,
// and adds view results for what the player shall see. That is all there is: no component is called by another.
//
//   // Takes three hits, then goes.
//   struct CrackResult {
//     Vec2Int Slot;
//     int Strength;
//   };
//
//   class EggComponent : public ChipComponent {
//    public:
//     static void Describe(ComponentClass& is) {
//       is.Named("M3C.GameplayFeatures.Egg.EggComponent");   // its name in level documents
//       is.Priority(950);                                    // 0 unless set
//       is.Handles<&EggComponent::ProcessChipDestroyAttempt>();
//       is.Key<&EggComponent::strength>("strength");         // read and written in level documents
//     }
//     explicit EggComponent(int32_t strength = 3) : strength(strength) {}
//     // As long as the egg is there, the piece's own destruction hears nothing.
//     bool GetLockedComponents(ComponentTypes& locked) const override {
//       return Lock<DestructImmediatelyChipComponent>(locked);
//     }
//
//    private:
//     void ProcessChipDestroyAttempt(GameBoardResults& results, const ChipDestroyAttempt&) {
//       if (strength == 0) return;
//       --strength;
//       results.AddViewResult(CrackResult{Slot()->Pos, strength}, 0, 200);          // starts now, lasts 200 ms
//       if (strength == 0) results.AddEvent<ChipDestroyedEvent>(Slot(), 200);       // 200 ms from now
//     }
//     int32_t strength;
//   };
//
// A level document may name it once the catalogue has called ClassOf<EggComponent>(). Its test (puzzle/core/testing.h):
//
//   TEST(Egg, BreaksAtTheLastHit) {
//     TestGame game({"G",  //
//                    "R"});
//     game.Chip(0, 0).AddComponent<EggComponent>(1);
//     DestroyChipAction hit({0, 0});
//     game.Do(hit);
//     EXPECT_THAT(game.Rows(), ElementsAre(".", "G"));
//   }
//
// Good to know:
// - Order: within one moment the higher priority hears first, whatever event it is; equals in the order of the events,
//   then of their cells, then piece before cell, then by full name. An event added with delay 0 joins those waiting.
// - A copy of a component starts anew in its fields of type Fresh<T> and takes over the others: give Fresh to what is
//   state rather than setting.
// - Components are made with AddComponent<T>(...) or Make<T>(...) and removed through their container.
// - GetComponent<T>() and OnPiece<T>(cell) find them, derived classes too.
// - Players get levels of taps, where a group that goes sends a GroupDestroyedEvent. Matches and swaps come only in
//   swap-and-match levels, and these only in tests.
// - A removed component or piece stays readable until the end of the next phase, and events and view results until the
//   end of theirs: keep values, ids or a GroupRef, never pointers.
// - When what a component locks changes by itself, it calls Slot()->InvalidateLockedComponentsCache().
// - All chance comes from Random(), and nothing may depend on addresses, on unordered containers or on the time.
// - Common qualities that the core asks about are bases to derive from: BonusComponent, EnchantmentComponent,
//   GeneratorPieceComponent, and as second bases without members StaysWhenShuffled, LandsInReceiver, ReceivesPieces.
// - An event counts for the level's goals when it says `static constexpr bool kCountsForGoals = true;`.

#include "puzzle/core/board/board.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/immovable.h"
#include "puzzle/core/board/solid_body.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/matching/matching_group.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/core/support/random.h"
#include "puzzle/core/turn/cell_gravity.h"
#include "puzzle/core/turn/generator_component.h"
#include "puzzle/core/turn/gravity.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/core/turn/shuffle.h"

namespace lumora::puzzle {

// Makes the core's own components known to level documents.
void RegisterCoreComponents();

}  // namespace lumora::puzzle
