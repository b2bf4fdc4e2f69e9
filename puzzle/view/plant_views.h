#pragma once
#include <vector>

#include "engine/draw/renderers.h"
#include "puzzle/view/animated_view.h"

// What grows on the board, and who visits it.
namespace lumora {

struct BushView final : AnimatedViewOf<BushView> {
  static constexpr const char* POOL_KEY = "Bush";
  void PlayRemove() { Trigger("explode"); }
  void PlayGrow() { Trigger("grow"); }
};

// --- beans

struct BeanPlotView final : AnimatedViewOf<BeanPlotView> {
  static constexpr const char* POOL_KEY = "BeanPlot";
  void StartGrow() { Trigger("grow"); }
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

// --- flowers

struct FlowerView final : PictureViewOf<FlowerView> {
  static constexpr const char* POOL_KEY = "Flower";
};

// Sits on a flower, or flies to the next one above everything else.
class FlowerBeeView final : public AnimatedViewOf<FlowerBeeView> {
 public:
  static constexpr const char* POOL_KEY = "FlowerBee";
  void PlayTakeOff();
  void PlayFlying() { Play("Flying"); }
  void PlayLanding();

  void Describe(Fields& fields) override;
  void Created() override;
  void OnRemoveFromPool() override;

 private:
  void PutOn(SortingLayer layer);
  Vec3 BeeDefaultAngle{0, 0, -45};  // degrees
  std::vector<Ref<Renderer>> parts;
};

}  // namespace lumora
