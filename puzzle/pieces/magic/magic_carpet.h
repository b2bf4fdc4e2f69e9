#pragma once
#include "engine/draw/renderers.h"
#include "puzzle/animations/goals/flights.h"
#include "puzzle/features/magic/magic_carpet.h"
#include "puzzle/view/board/animated_view.h"

// Carpets that fly from cell to cell. A carpet belongs to its new cell from the moment the rules say so, however long
// it is still in the air.
namespace lumora {

class MagicCarpetView final : public AnimatedViewOf<MagicCarpetView> {
 public:
  static constexpr const char* POOL_KEY = "MagicCarpet";
  void TakeOff() { Trigger("TakeOff"); }
  void Land() { Trigger("Landing"); }
  void Collect();
  void Reset() { Trigger("Reset"); }
  void SetSortingLayer(SortingLayer layer);
  void Follow(Tween newFlight);  // the flight before it ends where it is

  void OnAddToPool(Object& poolRoot) override;
  void OnRemoveFromPool() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Tween flight;
};

// The game goes on while it flies.
class PlayMoveMagicCarpetAnimation final : public Animation<puzzle::MoveMagicCarpetViewResult> {
  static constexpr float carpetVelocity = 5;  // units a second
  static constexpr double carpetTakeOffAnimTime = 0.433, carpetLandingAnimTime = 0.383;
  void Play(const puzzle::MoveMagicCarpetViewResult& move, const Cue& cue) override;
  static void Fly(const IAnimatableView& view, MagicCarpetView& carpet, const puzzle::MoveMagicCarpetViewResult& move);
};

// It whirls above its cell, and then flies to its goal; without one it shrinks away.
class PlayCollectMagicCarpetAnimation final : public Animation<puzzle::CollectMagicCarpetViewResult> {
  static constexpr double collectAnimTime = 1, moveAnimTime = 0.5;
  void Play(const puzzle::CollectMagicCarpetViewResult& result, const Cue& cue) override;
  static void Leave(const IAnimatableView& view, MagicCarpetView& carpet, Vec3 cell, const Landing& land);
};

}  // namespace lumora
