#include "puzzle/view/jar_view.h"

namespace lumora {

void RainbowJarChipView::Describe(Fields& fields) {
  AnimatedView::Describe(fields);
  fields("poolKeyPrefix", poolKeyPrefix);
  fields("jarBody", jarBody);
  fields("jarBodyTop", jarBodyTop);
  fields("jarCork", jarCork);
  fields("jarCounter", jarCounter);
  fields("label", label);
}

std::array<Drawable*, 4> RainbowJarChipView::Parts() const {
  return {jarBody.Get(), jarBodyTop.Get(), jarCork.Get(), jarCounter.Get()};
}

void RainbowJarChipView::Created() {
  AnimatedView::Created();
  const auto parts = Parts();
  for (size_t i = 0; i < parts.size(); ++i)
    if (parts[i]) defaultLayers[i] = parts[i]->sortingLayer;
}

void RainbowJarChipView::SetScore(int score) {
  if (label) label->text = std::to_string(score);
}

void RainbowJarChipView::SetSortingLayer(SortingLayer layer) {
  for (Drawable* part : Parts())
    if (part) part->sortingLayer = layer;
}
void RainbowJarChipView::RestoreDefaultSortingLayers() {
  const auto parts = Parts();
  for (size_t i = 0; i < parts.size(); ++i)
    if (parts[i]) parts[i]->sortingLayer = defaultLayers[i];
}

}  // namespace lumora
