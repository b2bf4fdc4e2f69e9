#pragma once
#include <map>
#include <vector>

#include "engine/draw/renderers.h"
#include "puzzle/animations/animation.h"
#include "puzzle/features/harvest/flower_bed.h"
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
  Vec3 BeeDefaultAngle{0, 0, -45};  // degrees; at 0 it looks up

  void Describe(Fields& fields) override;
  void Created() override;
  void OnRemoveFromPool() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void PutOn(SortingLayer layer);
  std::vector<Ref<Renderer>> parts;
};

class HoneyDropView final : public PlainEffectView<HoneyDropView> {
 public:
  static constexpr const char* POOL_KEY = "HoneyDrop";
  void StartFlyingAnim();
  void Describe(Fields& fields) override { fields("animator", animator); }
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Animator> animator;
};

// A drop flies from the flower to a piece, which turns yellow.
class DropHoneyAnimation final : public Animation<puzzle::FlowerDropResult> {
  void Play(const puzzle::FlowerDropResult& result, const Cue& cue) override;
};

// The bee turns to the next flower, flies there and settles. One that is sent on twice flies only the second way.
class MoveFlowerBeeAnimation final : public Animation<puzzle::MoveBeeResult> {
 public:
  static constexpr float beeFlySpeed = 7, beeRotationSpeed = 300;  // cells and degrees a second
  static float GetRotationDuration(float targetAngle, float currentAngle);

 private:
  void Play(const puzzle::MoveBeeResult& result, const Cue& cue) override;
  std::map<const FlowerBeeView*, Tween> beesToAnimationsCallbacks;  // the last flight of each
};

}  // namespace lumora
