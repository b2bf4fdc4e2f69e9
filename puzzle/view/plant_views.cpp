#include "puzzle/view/plant_views.h"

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

}  // namespace lumora
