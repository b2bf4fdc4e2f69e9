/*
 * Runs the boosters used during a level. The star, arrow and bomb are armed first: their action
 * puts a component on cells, and a tap on such a cell then fires the booster through that
 * component. The volley has no such step and shoots at once. Whether a booster is armed is stored
 * nowhere but in these components, so disarming means removing them from the cells. Flags put on
 * the pieces before a hit is queued tell what destroyed them.
 */
#include "puzzle/features/boosters/star_boosters.h"

#include <algorithm>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/level.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/features/boosters/booster.h"
#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/harvest/bean_plot.h"
#include "puzzle/features/magic/torch.h"
#include "puzzle/features/multiplier.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

namespace {
using Button = SetCheckMarkOnBonusButtonResult::Button;

template <class Booster>
bool IsArmed(const Match3GameBoard& board) {
  return std::ranges::any_of(board.AllSlots(), [](const Match3Slot* slot) { return slot->HasComponent<Booster>(); });
}

// The cell given as except keeps its component, which the bomb needs for the tapped cell.
template <class Booster>
void RemoveFromCells(Match3GameBoard& board, const Match3Slot* except = nullptr) {
  for (Match3Slot* slot : board.AllSlots()) {
    if (slot != except) slot->RemoveComponent<Booster>();
  }
}

// An overlay result without cells ends the dimming.
void ShowDisarmed(GameBoardResults& results, Button button) {
  results.AddViewResult(SlotsOverlayResult());
  results.AddViewResult(SetCheckMarkOnBonusButtonResult{button, false});
}

// What the arrow and the bomb have in common.
template <class Booster>
bool ArmOrDisarm(Match3GameBoard& board, GameBoardResults& results, const IAction& action, Button button) {
  // This must come before the check of the cells. An armed cell refuses the booster's own action,
  // so a second press would otherwise fail instead of disarming.
  if (IsArmed<Booster>(board)) {
    RemoveFromCells<Booster>(board);
    ShowDisarmed(results, button);
    return true;
  }
  // Fails too while another booster is armed, since its cells refuse this action.
  if (!IsValidToApply(board, action)) return false;
  std::vector<Vec2Int> cells;
  for (Match3Slot* slot : board.AllSlots()) {
    if (!slot->Chip() || !Booster::MayPick(*slot->Chip())) continue;
    slot->AddComponent<Booster>();
    cells.push_back(slot->Pos);
  }
  results.AddViewResult(SlotsOverlayResult{.Slots = results.Keep(cells)});
  // If no piece fits, no cell was given the component and nothing is armed, so the button gets no
  // check mark.
  results.AddViewResult(SetCheckMarkOnBonusButtonResult{button, !cells.empty()});
  return true;
}

// The component stays with the cell while its piece can change, so the piece is tested again here.
template <class Booster>
bool Picks(const Match3Slot& slot) {
  return slot.HasComponent<Booster>() && slot.Chip() && Booster::MayPick(*slot.Chip());
}

template <class Action>
bool Is(const IAction* action) {
  return dynamic_cast<const Action*>(action) != nullptr;
}
}  // namespace

bool MayBePicked(const Match3Slot& slot) {
  return Picks<SuperGlintArrowComponent>(slot) || Picks<SuperGlintBombComponent>(slot);
}

// The arrow and the bomb need no particular goal. A goal that collects Fruit counts for the volley
// but not for the star, which wants another colour or a sprout goal.
bool HasTargets(const Match3Level& level, Button booster) {
  if (booster == Button::Arrow || booster == Button::Bomb) return true;
  return std::ranges::any_of(level.QuestTargets, [&](const auto& goal) {
    const auto colour = goal->CollectedColour();
    if (booster == Button::Volley) return colour || dynamic_cast<const TorchCollectedTarget*>(goal.get());
    return (colour && colour != ChipMatching::Fruit) || dynamic_cast<const SproutCollectedTarget*>(goal.get());
  });
}

// ---- star ----

bool SuperGlintStarActivateAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  if (IsArmed<SuperGlintBoosterComponent>(board)) {
    RemoveFromCells<SuperGlintBoosterComponent>(board);
    ShowDisarmed(results, Button::Star);
    results.AddViewResult(SetGlintStarSuperModeActive{false});
    return true;
  }
  if (!IsValidToApply(board, *this)) return false;
  std::vector<Vec2Int> selectable;
  for (Match3Slot* slot : board.AllSlots()) {
    if (!slot->Chip()) continue;
    bool canBeEnchanted = slot->Chip()->HasComponent<EnchantedComponent>();
    // Cells whose piece cannot be enchanted get the component as well, marked as not selectable,
    // so that they refuse taps while the star is armed.
    slot->AddComponent<SuperGlintBoosterComponent>(canBeEnchanted);
    if (canBeEnchanted) selectable.push_back(slot->Pos);
  }
  // The board is dimmed even if no piece can be chosen.
  results.AddViewResult(SlotsOverlayResult{.OverlayEvenIfEmpty = true, .Slots = results.Keep(selectable)});
  results.AddViewResult(SetCheckMarkOnBonusButtonResult{Button::Star, true});
  results.AddViewResult(SetGlintStarSuperModeActive{true});
  return true;
}

// Refuses the actions of the other boosters, which therefore cannot be armed on top of the star.
bool SuperGlintBoosterComponent::CanApplyAction(const IAction* action) const {
  return Is<SuperGlintStarActivateAction>(action) || (selectable && Is<ChipClickAction>(action));
}

void SuperGlintBoosterComponent::ProcessClickEvent(GameBoardResults& results, const ChipClickEvent&) {
  ChipMatching colour = ColourAt(Slot());
  Match3GameBoard& board = *GameBoard();
  std::vector<Vec2Int> changed;
  for (Match3Slot* slot : board.AllSlots()) {
    auto* enchanted = OnPiece<EnchantedComponent>(slot);
    // Pieces that are already enchanted are left out, so the view is told of real changes only.
    if (!enchanted || enchanted->Enchanted || ColourAt(slot) != colour) continue;
    enchanted->SetEnchanted();
    changed.push_back(slot->Pos);
  }
  // This takes away the very component whose method is running. The colour and the board were read
  // before, and what follows uses no member.
  RemoveFromCells<SuperGlintBoosterComponent>(board);
  results.AddViewResult(EnchanceBySuperGlintStarResult{results.Keep(changed)});
  ShowDisarmed(results, Button::Star);
}

// ---- arrow ----

bool SuperGlintArrowActivateAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  return ArmOrDisarm<SuperGlintArrowComponent>(board, results, *this, Button::Arrow);
}

// Neither a colour nor a goal is asked for; a multiplier is refused even if it can be destroyed.
bool SuperGlintArrowComponent::MayPick(const Match3Chip& chip) {
  return chip.HasComponent<DestructibleChipComponent>() && !chip.HasComponent<MultiplierComponent>();
}

bool SuperGlintArrowComponent::CanApplyAction(const IAction* action) const { return Is<ChipClickAction>(action); }

void SuperGlintArrowComponent::ProcessEvent(GameBoardResults& results, const ChipClickEvent&) {
  Match3Slot* slot = Slot();
  if (!MayBePicked(*slot)) return;
  slot->Chip()->AddComponent<SuperGlintArrowFlagComponent>();
  // Removes this component too, so the slot was fetched into a local at the start.
  RemoveFromCells<SuperGlintArrowComponent>(*GameBoard());
  ShowDisarmed(results, Button::Arrow);
  results.AddViewResult(ArrowShotResult{slot->Pos});
  results.AddEvent<ChipDestroyAttempt>(slot, 1000);
}

// ---- bomb ----

bool SuperGlintBombActivateAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  return ArmOrDisarm<SuperGlintBombComponent>(board, results, *this, Button::Bomb);
}

bool SuperGlintBombComponent::MayPick(const Match3Chip& chip) {
  return chip.HasComponent<ColorPieceMatchingComponent>() &&
         chip.HasComponent<CanBeAffectedBySuperGlintBombFlagComponent>();
}

// Once the bomb is going off, the tapped cell refuses every action until FinalizeEffect removes
// the component.
bool SuperGlintBombComponent::CanApplyAction(const IAction* action) const {
  return !isExploding && Is<ChipClickAction>(action);
}

void SuperGlintBombComponent::ProcessEvent(GameBoardResults& results, const ChipClickEvent&) {
  Match3Slot* tapped = Slot();
  if (!MayBePicked(*tapped)) return;
  Match3GameBoard& board = *GameBoard();
  isExploding = true;
  // The tapped cell keeps its component, because it has to receive BombExplosionComplete later.
  RemoveFromCells<SuperGlintBombComponent>(board, tapped);
  ShowDisarmed(results, Button::Bomb);

  ChipMatching colour = ColourAt(tapped);
  std::vector<Match3Slot*> victims;
  for (Match3Slot* slot : board.AllSlots()) {
    // The colour alone decides here: a piece that could not have been tapped itself is still a
    // victim.
    if (slot != tapped && ColourAt(slot) == colour) victims.push_back(slot);
  }
  results.AddViewResult(SuperGlintBombDropResult{results.Keep(PositionsOf(victims)), colour, tapped->Pos});

  tapped->Chip()->AddComponent<ChipWasDestroyedBySuperGlintBombFlagComponent>();
  tapped->Chip()->GetOrAddComponent<DestructImmediatelyChipComponent>();
  results.AddEvent<ChipDestroyAttempt>(tapped, targetChipDestroyTime);

  // With no other piece of the colour there are no stars to fly, and the explosion is complete at
  // detonationTime. Otherwise the flight and the blast wave are added. The tapped piece has its
  // own time and does not wait for this.
  int blast = detonationTime + (victims.empty() ? 0 : starFlightTime + blastwaveDesctructionEffecDuration);
  std::vector<Match3Slot*> all = victims;
  // The tapped cell joins the list so that its own component hears of the end and can remove
  // itself.
  all.push_back(tapped);
  results.AddEvent<BombExplosionComplete>(std::span<Match3Slot* const>(all), blast);
  for (Match3Slot* slot : victims) {
    slot->Chip()->AddComponent<ChipWasDestroyedBySuperGlintBombFlagComponent>();
    results.AddEvent<ChipDestroyAttempt>(slot, blast);
  }
}

// Ends the refusal of actions that began with the tap. The component removes itself, so nothing
// may follow this line.
void SuperGlintBombComponent::FinalizeEffect(GameBoardResults&, const BombExplosionComplete&) {
  Slot()->RemoveComponentInstance(*this);
}

// ---- volley ----

bool SuperGlintVolleyActivateAction::Do(Match3GameBoard& board, GameBoardResults& results) {
  if (!IsValidToApply(board, *this)) return false;
  const auto targets = RandomTargets(
      board, shotsInVolley,
      [](const Match3Chip& chip) {
        // Pieces flagged as collectable come first. The second test is the exact opposite among
        // destructible pieces, so no cell is drawn twice.
        return chip.HasComponent<DestructibleChipComponent>() && chip.HasComponent<CollectableFlagComponent>();
      },
      [](const Match3Chip& chip) {
        return chip.HasComponent<DestructibleChipComponent>() && !chip.HasComponent<CollectableFlagComponent>();
      });
  // The flags go on before the hits are queued, so a piece already has its flag when it is struck.
  for (Match3Slot* slot : targets) slot->Chip()->AddComponent<SuperGlintVolleyFlagComponent>();
  ShootVolley(results, targets);
  return true;
}

}  // namespace lumora::puzzle
