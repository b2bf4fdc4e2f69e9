#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/draw/renderers.h"
#include "engine/widgets/text.h"
#include "puzzle/core/matching/chip_matching.h"
#include "puzzle/view/animated_view.h"

// Dragons, wells, stones and other things of magic.
namespace lumora {

// --- dragons

class DragonView final : public AnimatedViewOf<DragonView> {
 public:
  static constexpr const char* POOL_KEY = "DragonView";
  lumora::Animator* Animator() const { return animator.Get(); }
  Object& CoinReference() const { return coinReference ? *coinReference : Owner(); }  // where its coins appear
  void Describe(Fields& fields) override;

 private:
  Ref<Object> coinReference;
};
struct DragonCoinView final : PictureViewOf<DragonCoinView> {
  static constexpr const char* POOL_KEY = "DragonCoinView";
};

struct TorchView final : AnimatedViewOf<TorchView> {
  static constexpr const char* POOL_KEY = "TorchView";
  void PlayFire() { Trigger("turnOn"); }
  void PlayIdle() { Play("TurnedOff"); }
  void OnRemoveFromPool() override;
};

// --- wells and what drops into them

class WishingWellView final : public AnimatedViewOf<WishingWellView> {
 public:
  static constexpr const char* POOL_KEY = "WishingWellView";
  void DunkRegular() { Trigger("dunk"); }
  void DunkEnchanted() { Trigger("dunkEnchanted"); }
  Vec3 DropWorldPosition() const { return (dropTransform ? *dropTransform : Owner()).Position(); }
  SpriteRenderer* PieceRenderer() const { return pieceRenderer.Get(); }  // a drop is dunked below it
  void Describe(Fields& fields) override;

 private:
  Ref<Object> dropTransform;
  Ref<SpriteRenderer> pieceRenderer;
};
class WishingWellDropView final : public IPoolable {
 public:
  static const char* Key(bool isEnchanted) {
    return isEnchanted ? "WishingWellDropViewEnchanted" : "WishingWellDropViewRegular";
  }
  std::string PoolKey() const override { return Key(isEnchanted); }
  void Describe(Fields& fields) override { fields("isEnchanted", isEnchanted); }
  void OnAddToPool(Object& poolRoot) override;

 private:
  bool isEnchanted = false;
};

// --- magic carpets

class MagicCarpetView final : public AnimatedViewOf<MagicCarpetView> {
 public:
  static constexpr const char* POOL_KEY = "MagicCarpet";
  void TakeOff() { Trigger("TakeOff"); }
  void Land() { Trigger("Landing"); }
  void Collect() { Trigger("Collect"); }
  void Reset() { Trigger("Reset"); }
  void SetSortingLayer(SortingLayer layer);

  void OnRemoveFromPool() override;
};

// --- crystal balls

class CrystalBallView final : public AnimatedViewOf<CrystalBallView> {
 public:
  static constexpr const char* POOL_KEY = "CrystalBall";
  void SetStage(int stage);
  void SetNextStage();

 private:
  int stage = 1;
};

// --- runestones

enum class RunestoneType { Purple, Orange };
template <>
inline constexpr std::string_view EnumNames<RunestoneType>[] = {"Purple", "Orange"};

class RunestoneView final : public AnimatedView {
 public:
  static constexpr int Stages = 3;
  static const char* Key(RunestoneType type) {
    return type == RunestoneType::Orange ? "RunestoneChipOrange" : "RunestoneChipPurple";
  }
  void SetStage(int stage);
  void SetNextStage();
  void HideRunestone() { Trigger("Hide"); }
  void ResetRunestone() { Trigger("Reset"); }
  void PlayCollectAnimation();  // goes back to the pool at once; something else shows its end
  Ref<BehaviourPool> behaviourPool;

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return Key(runestoneType); }

 private:
  RunestoneType runestoneType = RunestoneType::Purple;
  int stage = 1;
};
class RunestoneCollectAnimationView final : public IPoolable {
 public:
  static const char* Key(RunestoneType type) {
    return type == RunestoneType::Orange ? "RunestoneCollectAnimationOrange" : "RunestoneCollectAnimationPurple";
  }
  std::string PoolKey() const override { return Key(runestoneType); }
  void Describe(Fields& fields) override { fields("runestoneType", runestoneType); }

 private:
  RunestoneType runestoneType = RunestoneType::Purple;
};

// --- magic mirrors

// Shows the piece that it wants and how many of them. What is new comes in on renderers of its own; those that are seen
// all the time take it over when it has arrived.
class MagicMirrorView final : public AnimatedViewOf<MagicMirrorView> {
 public:
  static constexpr const char* POOL_KEY = "MagicMirrorView";
  void Activate(puzzle::ChipMatching target);
  void Switch(puzzle::ChipMatching newTarget);
  void Explode() { Trigger("Explode"); }
  void SetInitialCounter(int strength);
  void SetCounter(int strength);  // 0 shows as nothing

  void Describe(Fields& fields) override;

 private:
  std::shared_ptr<Sprite> GetSprite(puzzle::ChipMatching colour) const;
  struct ColorSprite {
    puzzle::ChipMatching color = puzzle::ChipMatching::None;
    std::shared_ptr<Sprite> sprite;
    void Describe(Fields& fields);
  };
  std::vector<ColorSprite> sprites;
  Ref<Text> newCounterText, counterText;
  Ref<SpriteRenderer> newPieceRenderer, currentPieceRenderer;
};

// Flies from one mirror to another. Whoever sends it gives it back to the pool.
class MagicMirrorEnergyBoltView final : public PictureViewOf<MagicMirrorEnergyBoltView> {
 public:
  static constexpr const char* POOL_KEY = "MagicMirrorEnergyBoltView";
  void TransferBolt(Vec3 targetPos);

 private:
  Routine Transfer(Vec3 targetPos);
};

}  // namespace lumora
