#include "puzzle/animations/board/hints.h"

#include "engine/services/container.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/features/boosters/booster.h"
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/view/board/chip_views.h"
#include "puzzle/view/match3_controller.h"

namespace lumora {

void HintResultAnimation::Play(const puzzle::HintResult& hint, const Cue& cue) {
  std::vector<Hinted> move;
  for (const Vec2Int slot : hint.HintSlots)
    if (const ChipViewContainer* chip = cue.ChipAt(slot)) move.push_back({slot, chip->ChipId});
  if (!move.empty() && move == previousWorstMove) return;

  previousWorstMove = std::move(move);
  delayedHint.Kill();
  StopHint();
  if (hint.HintSlots.empty()) return;
  cue.Insert([this, wait = cue.start + Patience, view = &cue.view] {
    delayedHint = DelayedCall(*view, wait, [=, this] { PlayHint(*view); });
  });
}

// A wave runs through them from one corner to the other.
void HintResultAnimation::PlayHint(const IAnimatableView& view) {
  for (const auto [slot, chipId] : previousWorstMove) {
    const ChipViewContainer* chip = view.GetSlotViewBySlot(slot)->Chip.Get();
    RegularPieceView* piece = chip ? chip->Owner().InChildren<RegularPieceView>() : nullptr;
    if (!piece) continue;
    piece->StartPlayHint(-0.1f * static_cast<float>(slot.X + slot.Y));
    hintChips.push_back(piece);
  }
}

void HintResultAnimation::StopHint() {
  for (const Ref<RegularPieceView>& piece : std::exchange(hintChips, {}))
    if (piece) piece->StopPlayHint();
}

namespace {

std::vector<Vec2Int> FindHint(puzzle::Match3Core& core) {
  puzzle::Match3GameBoard& board = core.GameBoard();
  const bool isBoosterArmed = !IsValidToApply(board, puzzle::SuperGlintVolleyActivateAction());
  if (isBoosterArmed) return {};
  const puzzle::Match3Random chance = board.Random;  // the finder draws from it
  puzzle::MatchingCache cache;
  std::vector<Vec2Int> cells = core.Services().Resolve<puzzle::IMatch3WorstMoveFinder>().Process(cache);
  board.Random = chance;
  return cells;
}

}  // namespace

void HintGiver::Inject(Injector& needs) { needs.Optional(animations); }

void HintGiver::Update() {
  auto* controller = Owner().Get<Match3Controller>();
  auto* view = controller ? dynamic_cast<IAnimatableView*>(controller->FieldMediator()) : nullptr;
  if (!view || !animations) return;
  const bool isAtRest = !controller->CoreIsBusy() && !controller->LevelHasEnded();
  if (std::exchange(wasAtRest, isAtRest) == isAtRest) return;
  const int moves = controller->GetCore().Manager<puzzle::MovesCounterManager>().MovesAmount;
  if (std::exchange(movesLeft, moves) == moves && !isAtRest) return;  // such a tap does nothing, and the hint stays

  using Hint = puzzle::ViewResultOf<puzzle::HintResult>;
  const std::vector<Vec2Int> cells = isAtRest ? FindHint(controller->GetCore()) : std::vector<Vec2Int>();
  const Hint hint{{&Hint::kType, 0, 0}, {cells}};
  if (BaseAnimation* animation = animations->Create(hint))
    animation->AddToSequence(CreateAndStoreNewSequence(*view), hint, *view);
}

void SingleChipPressPlay::Play(const puzzle::AnimateSingleChipResult& press, const Cue& cue) {
  const ChipViewContainer* chip = cue.ChipAt(press.SlotPos);
  if (!chip) return;
  if (auto* piece = chip->ViewCache.GetView<RegularPieceView>()) return piece->PlayPressSingleChip();
  if (auto* other = chip->ViewCache.GetViewWithDerivedTypes<IPressable>()) other->PlayPress();
}

}  // namespace lumora
