#include "puzzle/pieces/plants/bean_plot.h"

#include "puzzle/animations/goals/flights.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/board/chip_views.h"

namespace lumora {

void BeanPlotView::CheckContent(ContentCheck& check) const { TemplateNeeds(check, *this).Triggers({"grow"}); }

static void BurstOnPlot(const Cue& cue, Vec2Int slot) {
  constexpr double Bursting = 0.4;
  const HeldPiece old = UseUpPiece(cue, slot);
  const Ref piece = old ? old->ViewCache.GetView<RegularPieceView>() : nullptr;
  cue.Insert(cue.Wait(Bursting)
                 .OnStart([=] {
                   if (piece) piece->StartPlayDestroy();
                 })
                 .OnComplete([=] {
                   old.Return();
                   if (piece) piece->StopPlayDestroy();
                 }));
}

static void SendSproutToGoal(const IAnimatableView& view, const HeldPiece& sprout, const Landing& land) {
  constexpr double Flying = 0.75, Shrinking = 0.35, GoneAt = 0.8;
  Object& flying = sprout->Owner();
  const Tween flight = CreateAndStoreNewSequence(view);
  ChangeSortingLayer(flying, "Chips", "ChipFlyTargetArea");
  if (land.goal) {
    flight.Insert(0, tween::Move(flying, PlaceOf(*land.goal, view), Flying).With(Ease::Linear));
  } else {
    flight.Insert(0, tween::Scale(flying, 0, Shrinking).With(Ease::Linear));
  }
  flight.Insert(GoneAt, [=] {
    if (!sprout) return;
    ChangeSortingLayer(sprout->Owner(), "ChipFlyTargetArea", "Chips");
    sprout.Return();
    land();
  });
}

void PlayGrowSproutAnimation::Play(const puzzle::GrowSproutViewResult& result, const Cue& cue) {
  constexpr double GrowsAt = 0.15, FliesAt = 1;
  const Match3SlotView* slot = cue.view.GetSlotViewBySlot(result.SlotIndex);
  if (!slot) return;
  BurstOnPlot(cue, result.SlotIndex);
  const HeldPiece sprout = cue.UnseenPiece(result.SproutChip, result.SlotIndex);
  const Landing land(sprout ? FindGoal(cue.view, sprout->Target) : nullptr);

  cue.batch.Insert(cue.start + GrowsAt, [=, plot = Ref(slot->ViewCache.GetView<BeanPlotView>())] {
    if (plot) plot->StartGrow();
    if (sprout) sprout->Owner().SetActive(true);
  });
  cue.batch.Insert(cue.start + FliesAt, [=, view = &cue.view] {
    if (sprout) SendSproutToGoal(*view, sprout, land);
  });
}

namespace {

struct SproutChipBuilder : ViewBuilderGeneric<puzzle::SproutComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::SproutComponent& sprout, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = GetFromPool<SproutChipView>(SproutChipView::Key(sprout.IsEnchanted)))
      PlaceOnContainer(*view, chip);
  }
};

}  // namespace

void AddBeanPlot(Piece& piece) {
  piece.Views<BeanPlotView, SproutChipView>();
  piece.Templates("Game/Plants", {"BeanPlot", "Sprout", "SproutEnchanted"});
  piece.Builder<SproutChipBuilder>();
  piece.Builder<PlainSlotBuilder<puzzle::BeanPlotComponent, BeanPlotView>>();
  piece.Goal<puzzle::SproutCollectedTarget>("Sprout");
  piece.Animations<PlayGrowSproutAnimation>();
}

}  // namespace lumora
