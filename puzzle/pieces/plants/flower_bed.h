#pragma once
#include <vector>

#include "engine/draw/renderers.h"
#include "puzzle/view/board/animated_view.h"
#include "puzzle/view/effects/effects.h"

// Flowers, and the bees that visit them.
namespace lumora {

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
  void CheckContent(ContentCheck& check) const override;

 private:
  void PutOn(SortingLayer layer);
  Vec3 BeeDefaultAngle{0, 0, -45};  // degrees
  std::vector<Ref<Renderer>> parts;
};

class HoneyDropView final : public PlainEffectView<HoneyDropView> {
 public:
  static constexpr const char* POOL_KEY = "HoneyDrop";
  void StartFlyingAnim();
  void Describe(Fields& fields) override { fields("animator", animator); }
  void Created() override;

 private:
  Ref<Animator> animator;
};

}  // namespace lumora
