#pragma once
#include <memory>
#include <string>

#include "puzzle/view/board/slot_view.h"
#include "puzzle/view/board/view_factory.h"
#include "puzzle/view/panels/hud.h"

// Builders that serve many pieces.
namespace lumora {

// A piece or a cell with a single view, which needs nothing but its place.
template <class TComponent, class TView>
struct PlainPieceBuilder : ViewBuilderGeneric<TComponent, ChipViewContainer> {
  void ConstructConcrete(TComponent&, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = this->template GetFromPool<TView>(TView::POOL_KEY)) PlaceOnContainer(*view, chip);
  }
};
template <class TComponent, class TView>
struct PlainSlotBuilder : ViewBuilderGeneric<TComponent, Match3SlotView> {
  void ConstructConcrete(TComponent&, Match3SlotView& slot, Vec2Int) override {
    if (auto* view = this->template GetFromPool<TView>(TView::POOL_KEY)) PlaceOnSlot(*view, slot);
  }
};

// --- the items of the panel of goals

std::shared_ptr<Sprite> GoalPicture(const IAnimatableView& view, const char* atlas, const std::string& name);
std::shared_ptr<Sprite> GoalPicture(const IAnimatableView& view, IPoolable* sample);  // and gives it back to the pool

template <class TTarget>
struct GoalBuilder : ViewBuilderGeneric<TTarget, ScoresPanel> {
  void ConstructConcrete(TTarget& target, ScoresPanel& panel, Vec2Int) override {
    IScoreItem& item = panel.CloneScoreItemTemplate(target);
    item.SetSprite(Picture(target));
    item.SetTargetScore(target.TargetAmount);
    item.SetCurrentScore(target.CurrentAmount());
  }
  virtual std::shared_ptr<Sprite> Picture(const TTarget& target) = 0;
};

template <class TTarget>
struct PictureGoalBuilder : GoalBuilder<TTarget> {
  PictureGoalBuilder(const char* atlas, const char* picture) : atlas(atlas), picture(picture) {}
  std::shared_ptr<Sprite> Picture(const TTarget&) override { return GoalPicture(*this->view, atlas, picture); }
  const char *const atlas, *const picture;
};

template <class TTarget, class TView>
struct PooledGoalBuilder : GoalBuilder<TTarget> {
  explicit PooledGoalBuilder(const char* poolKey) : poolKey(poolKey) {}
  std::shared_ptr<Sprite> Picture(const TTarget&) override {
    return GoalPicture(*this->view, this->template GetFromPool<TView>(poolKey));
  }
  const char* const poolKey;
};

}  // namespace lumora
