#include "puzzle/animations/board/destruction.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "framework/contracts/views.h"
#include "puzzle/animations/goals/flights.h"
#include "puzzle/animations/goals/goals.h"
#include "puzzle/features/bonuses/combinations.h"
#include "puzzle/view/board/chip_views.h"
#include "puzzle/view/piece_table.h"

namespace lumora {

void PlayDestroyChipAnimation::Inject(Injector& needs) { needs(container); }

void PlayDestroyChipAnimation::MakeSubAnimations(World& world) {
  for (const auto make : PieceTable::Of(world).waysToGo) destroySubAnimations.push_back(make(*container));
  destroySubAnimations.push_back(container->Make<DestroyColorPiece>());
}

void PlayDestroyChipAnimation::Play(const puzzle::DestroyChipResult& result, const Cue& cue) {
  Match3SlotView* slot = cue.view.GetSlotViewBySlot(result.Slot);
  if (!slot || !slot->Chip)
    return ZemblaLogger::LogError("DestroyColorPiece. Slot ({0}) have not chip. ", {result.Slot.ToString()});
  if (destroySubAnimations.empty()) MakeSubAnimations(cue.view.GetWorld());
  for (const auto& way : destroySubAnimations)
    if (way->CanApplyAnimationToChipView(*slot->Chip)) return way->AddToSequence(cue, result, *slot);
}

// --- bursting

namespace {

template <class T>
bool Has(const puzzle::DestroyChipResult& result) {
  return std::ranges::any_of(result.Components, [](const auto* part) { return dynamic_cast<const T*>(part); });
}

const char* SoundOf(const puzzle::DestroyChipResult& result, const ChipViewContainer& chip) {
  if (Has<puzzle::DestroyedByBulbFlagComponent>(result)) return "Lightbulb_Clear";
  if (Has<puzzle::ReplaceByBulbFlagComponent>(result)) return nullptr;  // the new piece is heard
  return chip.IsCollectable() ? "Match_Target" : "Match_NonTarget";
}

}  // namespace

void DestroyColorPiece::Inject(Injector& needs) { needs.Optional(audioManager); }

void DestroyColorPiece::AddToSequence(const Cue& cue, const puzzle::DestroyChipResult& result, Match3SlotView&) {
  const HeldPiece chip = cue.TakePiece(result.Slot);
  const Ref piece = chip->ViewCache.GetView<RegularPieceView>();
  if (!piece) return cue.Insert(tween::Scale(chip->Owner(), 0, Pause).OnComplete([=] { chip.Return(); }));

  cue.Insert(cue.Wait(Pause).OnStart([=, this, view = &cue.view, sound = SoundOf(result, *chip.Get())] {
    if (audioManager && sound) audioManager->PlaySound(sound);
    if (piece) piece->StartPlayDestroy();
    DelayedCall(*view, BurstTime, [=] {
      chip.Return();
      if (piece) piece->StopPlayDestroy();
    });
  }));
}

// --- flying

void DestroyCollectablePiece::AddToSequence(const Cue& cue, const puzzle::DestroyChipResult&, Match3SlotView& slot) {
  constexpr double FlightTime = 0.5;
  const Ref<ChipViewContainer> chip = std::exchange(slot.Chip, nullptr);
  IScoreItem* item = FindGoal(cue.view, chip->Target);
  Object& copy = cue.view.GetWorld().Clone(chip->Owner(), chip->Owner().Parent());
  LiftForFlight(copy);
  cue.view.DestroyMatch3ChipView(chip.Get());
  const Vec3 target = item ? item->GetTransform().Position() : copy.Position();
  cue.Insert(CreateAndStoreNewSequence(cue.view).OnStart([copy = Ref(copy), target] {
    if (!copy) return;
    tween::Move(*copy, target, FlightTime).OnComplete([=] { copy->GetWorld().Destroy(*copy); });
  }));
}

}  // namespace lumora
