#include "puzzle/pieces/magic/jars.h"

#include "puzzle/features/harvest/jars.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"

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

void RainbowJarChipView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).States({"MatchPop", "Uncorked", "Corked"});
}

namespace {

template <class TReactor>
struct JarBuilder : ViewBuilderGeneric<TReactor, ChipViewContainer> {
  explicit JarBuilder(const char* poolKey) : poolKey(poolKey) {}
  void ConstructConcrete(TReactor& reactor, ChipViewContainer& chip, Vec2Int) override {
    auto* view = this->template GetFromPool<RainbowJarChipView>(poolKey);
    const auto* jar = reactor.Chip()->template GetComponent<puzzle::CommonJarComponent>();
    if (view) PlaceOnContainer(*view, chip).SetScore(jar ? jar->Score : 0);
  }
  const char* const poolKey;
};

}  // namespace

void AddJars(Piece& piece) {
  piece.Views<RainbowJarChipView, RainbowJarPieceCollectionEffect>();
  piece.Templates("Game/Jars", {"RainbowJar", "HoneyJar"});
  piece.Builder<JarBuilder<puzzle::RainbowJarReactorComponent>>("RainbowJarChipView");
  piece.Builder<JarBuilder<puzzle::HoneyJarReactorComponent>>("HoneyJarChipView");
  piece.Goal<puzzle::RainbowJarCollectedTarget>("RainbowJar");
  piece.Goal<puzzle::HoneyJarCollectedTarget>("HoneyJar");
}

}  // namespace lumora
