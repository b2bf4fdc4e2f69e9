#pragma once

#include <string>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/action.h"
#include "puzzle/core/events/events.h"

namespace lumora::puzzle {

// The four boosters of the star meter. The star, the arrow and the bomb take two steps: their action arms them by a
// component on every cell that may be picked, the tap on one of these uses them, and the action again disarms them. The
// volley shoots at once. An armed booster keeps all others away.
//
// The tap that uses a booster is a tap like any other as well: it takes the group it hits. Other taps leave the arrow
// and the bomb armed. So another piece may have fallen into an armed cell, and what may not be picked is safe there,
// too.

// ---- what the view sees ----

struct SetCheckMarkOnBonusButtonResult {
  enum class Button { Bomb, Star, Volley, Arrow };
  Button button;
  bool TurnOn;
};
struct SetGlintStarSuperModeActive {
  bool Active;
};
struct EnchanceBySuperGlintStarResult {
  std::span<const Vec2Int> Slots;
  std::string ToString(const ViewResult& timed) const;
};
struct ArrowShotResult {
  Vec2Int Slot;
};
struct SuperGlintBombDropResult {
  std::span<const Vec2Int> Slots;
  ChipMatching TargetColor;
  Vec2Int TargetSlot;
};

// Whether the level ever has a piece that the booster is for, be it that this comes only later: the star makes goal
// pieces worth more, and the volley aims at them. Else its button has no use there.
bool HasTargets(const Match3Level& level, SetCheckMarkOnBonusButtonResult::Button booster);

// ---- actions ----

struct SuperGlintStarActivateAction : IAction {
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};
struct SuperGlintArrowActivateAction : IAction {
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};
struct SuperGlintBombActivateAction : IAction {
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};
struct SuperGlintVolleyActivateAction : IAction {
  static constexpr int shotsInVolley = 5;
  bool Do(Match3GameBoard& board, GameBoardResults& results) override;
};

// ---- on the cells of an armed booster ----

// Enchants all pieces of the tapped colour.
class SuperGlintBoosterComponent : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Components.Boosters.SuperGlintBoosterComponent");
    is.Priority(2000);
    is.Handles<&SuperGlintBoosterComponent::ProcessClickEvent>();
    is.ReadKey<&SuperGlintBoosterComponent::selectable>("selectable");
  }
  explicit SuperGlintBoosterComponent(bool selectable = false) : selectable(selectable) {}
  bool CanApplyAction(const IAction* action) const override;

 private:
  void ProcessClickEvent(GameBoardResults& results, const ChipClickEvent& event);
  bool selectable;
};

// Destroys the tapped piece.
class SuperGlintArrowComponent : public SlotComponent {
 public:
  static bool MayPick(const Match3Chip& chip);
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Components.Boosters.SuperGlintArrowComponent");
    is.Priority(2000);
    is.Handles<&SuperGlintArrowComponent::ProcessEvent>();
  }
  bool CanApplyAction(const IAction* action) const override;

 private:
  void ProcessEvent(GameBoardResults& results, const ChipClickEvent& event);
};

// Destroys the tapped piece, and then all others of its colour.
class SuperGlintBombComponent : public SlotComponent {
 public:
  static bool MayPick(const Match3Chip& chip);
  static constexpr int targetChipDestroyTime = 717;
  static constexpr int detonationTime = 1500;
  static constexpr int starFlightTime = 400;
  static constexpr int blastwaveDesctructionEffecDuration = 1200;

  static void Describe(ComponentClass& is) {
    is.Named("M3C.Components.Boosters.SuperGlintBombComponent");
    is.Priority(2000);
    is.Handles<&SuperGlintBombComponent::ProcessEvent>();
    is.Handles<&SuperGlintBombComponent::FinalizeEffect>();
  }
  bool CanApplyAction(const IAction* action) const override;

 private:
  void ProcessEvent(GameBoardResults& results, const ChipClickEvent& event);
  void FinalizeEffect(GameBoardResults& results, const BombExplosionComplete& event);
  Fresh<bool> isExploding = false;
};

// Whether a tap there would use the armed arrow or bomb.
bool MayBePicked(const Match3Slot& slot);

}  // namespace lumora::puzzle
