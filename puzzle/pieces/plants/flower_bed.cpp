#include "puzzle/pieces/plants/flower_bed.h"

#include "puzzle/features/harvest/flower_bed.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void FlowerBeeView::Describe(Fields& fields) {
  AnimatedViewOf::Describe(fields);
  fields("beeDefaultAngle", BeeDefaultAngle);
}

void FlowerBeeView::Created() {
  AnimatedViewOf::Created();
  for (Renderer* part : Owner().All<Renderer>(Include::Inactive)) parts.push_back(part);
}

void FlowerBeeView::OnRemoveFromPool() {
  AnimatedViewOf::OnRemoveFromPool();
  Owner().SetLocalEuler(BeeDefaultAngle);
}

void FlowerBeeView::PutOn(SortingLayer layer) {
  for (const Ref<Renderer>& part : parts)
    if (part) part->sortingLayer = layer;
}
void FlowerBeeView::PlayTakeOff() {
  Play("Take off");
  PutOn("Foreground");
}
void FlowerBeeView::PlayLanding() {
  Play("Landing");
  PutOn("Chips");
}

void FlowerBeeView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).States({"Take off", "Flying", "Landing"});
}

void HoneyDropView::Created() {
  if (!animator) animator = Owner().Get<Animator>();
}
void HoneyDropView::StartFlyingAnim() {
  if (animator) animator->Play("Flying");
}

namespace {

struct FlowerBedPieceBuilder : ViewBuilderGeneric<puzzle::FlowerBedComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::FlowerBedComponent& bed, ChipViewContainer& chip, Vec2Int) override {
    if (auto* flower = GetFromPool<FlowerView>(FlowerView::POOL_KEY)) PlaceBesideContainer(*flower, chip);
    if (!bed.HasBee) return;
    if (auto* bee = GetFromPool<FlowerBeeView>(FlowerBeeView::POOL_KEY)) PlaceBesideContainer(*bee, chip);
  }
};

}  // namespace

void AddFlowerBed(Piece& piece) {
  piece.Views<FlowerView, FlowerBeeView, HoneyDropView>();
  piece.Templates("Game/Plants", {"Flower", "FlowerBee"});
  piece.Builder<FlowerBedPieceBuilder>();
}

}  // namespace lumora
