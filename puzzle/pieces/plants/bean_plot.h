#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/harvest/bean_plot.h"
#include "puzzle/view/board/animated_view.h"

// Bean plots and their sprouts.
namespace lumora {

struct BeanPlotView final : AnimatedViewOf<BeanPlotView> {
  static constexpr const char* POOL_KEY = "BeanPlot";
  void StartGrow() { Trigger("grow"); }
  void CheckContent(ContentCheck& check) const override;
};

// Comes out of a plot; golden when the piece over it was enchanted.
class SproutChipView final : public IPoolable {
 public:
  static const char* Key(bool isEnchanted) { return isEnchanted ? "SproutChipEnchanted" : "SproutChipRegular"; }
  std::string PoolKey() const override { return Key(isEnchanted); }
  void Describe(Fields& fields) override { fields("isEnchanted", isEnchanted); }

 private:
  bool isEnchanted = false;
};

// The piece on the plot bursts, a sprout grows in its place and flies to its goal. The cell is free all the while.
class PlayGrowSproutAnimation final : public Animation<puzzle::GrowSproutViewResult> {
  void Play(const puzzle::GrowSproutViewResult& result, const Cue& cue) override;
};

}  // namespace lumora
