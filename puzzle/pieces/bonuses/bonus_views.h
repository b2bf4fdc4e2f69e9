#pragma once
#include <memory>
#include <vector>

#include "engine/geometry/math.h"
#include "puzzle/view/board/chip_views.h"

// Rockets, bombs and light bulbs, and what they become together.
namespace lumora {

class BonusView : public MovableChipView {
 public:
  ~BonusView() override;

  void PlayActivateAnimation();                                                        // it goes off
  float TotalActivateAnimationLength() const { return totalActivateAnimationLength; }  // seconds until nothing is left

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 protected:
  virtual void PlayActivateAnimationInternal() {}

 private:
  Ref<Animator> animator;
  float totalActivateAnimationLength = 3;
};

// Many bonuses differ in nothing but the template that they are made of.
template <class Self>
class PlainBonusView : public BonusView {
 public:
  std::string PoolKey() const override { return Self::POOL_KEY; }
};

class RocketView final : public PlainBonusView<RocketView> {
 public:
  static constexpr const char* POOL_KEY = "RocketView";
  void SetOrientation(bool isHorizontal);  // at once
  void RotateRocket(bool isHorizontal);    // turns over
};
// A rocket that is only an effect: no piece stands for it.
struct RocketFXView final : BaseChipView {
  std::string PoolKey() const override { return "RocketFXView"; }
  void Describe(Fields&) override {}
};
class BombView final : public PlainBonusView<BombView> {
 public:
  static constexpr const char* POOL_KEY = "BombView";
};
class BombPlusBombView final : public PlainBonusView<BombPlusBombView> {
 public:
  static constexpr const char* POOL_KEY = "BombPlusBombView";
};
class RocketPlusRocketView final : public PlainBonusView<RocketPlusRocketView> {
 public:
  static constexpr const char* POOL_KEY = "RocketPlusRocketView";
};

// Sends out a wave of rockets to the sides, and one up and down.
class BombPlusRocketView final : public PlainBonusView<BombPlusRocketView> {
 public:
  static constexpr const char* POOL_KEY = "BombPlusRocketView";
  void SetWaves(bool horizontal, bool vertical);

  void Describe(Fields& fields) override;
  void Disabled() override;

 private:
  void PlayActivateAnimationInternal() override;
  Routine StartActivation();

  float delayBeforeRockets = 0, wave1Delay = 0, wave2Delay = 0;  // seconds
  bool hasHorizontalWave = false, hasVerticalWave = false;
  std::vector<Ref<Object>> horizontalRockets, verticalRockets;
};

// --- light bulbs

// The picture of the light bulb for each colour, in this order: Blue, Red, Yellow, Purple, White, Orange, Green, Fruit.
class BulbSprites final : public Asset {
 public:
  std::vector<std::shared_ptr<Sprite>> sprites;
  // Null, and a line in the log, for what is no colour.
  std::shared_ptr<Sprite> Of(puzzle::ChipMatching colour) const;
  void Describe(Fields& fields) override { fields("sprites", sprites); }
};

class BulbView : public BonusView {
 public:
  static constexpr const char* POOL_KEY = "BulbView";

  void SetColor(puzzle::ChipMatching matchingType);
  // What its lightning strikes. Pieces that have burst by then are spared.
  struct Target {
    Vec3 place;
    Ref<RegularPieceView> piece{};
  };
  void Init(std::vector<Target> targets) { boltTargets = std::move(targets); }
  Ref<BehaviourPool> behaviourPool;  // where the lightning comes from

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return POOL_KEY; }

 private:
  void PlayActivateAnimationInternal() override;
  Routine StartBolts();

  std::vector<Target> boltTargets;
  std::shared_ptr<BulbSprites> bulbSprites;
  Ref<SpriteRenderer> image;
  float startBoltsDelay = 0, boltsAnimationLength = 1;  // seconds
};

class BulbPlusBonusView : public BulbView {};
class BulbPlusBombView final : public BulbPlusBonusView {
 public:
  static constexpr const char* POOL_KEY = "BulbPlusBombView";
  std::string PoolKey() const override { return POOL_KEY; }
};
class BulbPlusRocketView final : public BulbPlusBonusView {
 public:
  static constexpr const char* POOL_KEY = "BulbPlusRocketView";
  std::string PoolKey() const override { return POOL_KEY; }
};

class BulbPlusBulbView final : public PlainBonusView<BulbPlusBulbView> {
 public:
  static constexpr const char* POOL_KEY = "BulbPlubBulbView";
  void SetColor(puzzle::ChipMatching matchingType1, puzzle::ChipMatching matchingType2);
  void Describe(Fields& fields) override;

 private:
  std::shared_ptr<BulbSprites> bulbSprites;
  Ref<SpriteRenderer> image1, image2;
};

// --- what flies to the goals for a combination that was collected; each is a picture and nothing else

template <class Self>
class BonusTargetView : public PlainBonusView<Self> {
 public:
  void Created() override {}
  void CheckContent(ContentCheck&) const override {}
};
class BombPlusBombViewTarget final : public BonusTargetView<BombPlusBombViewTarget> {
 public:
  static constexpr const char* POOL_KEY = "BombPlusBombViewTarget";
};
class BombPlusRocketViewTarget final : public BonusTargetView<BombPlusRocketViewTarget> {
 public:
  static constexpr const char* POOL_KEY = " BombPlusRocketViewTarget";
};
class BulbPlusBombViewTarget final : public BonusTargetView<BulbPlusBombViewTarget> {
 public:
  static constexpr const char* POOL_KEY = "BulbPlusBombViewTarget";
};
class BulbPlusBulbViewTarget final : public BonusTargetView<BulbPlusBulbViewTarget> {
 public:
  static constexpr const char* POOL_KEY = "BulbPlusBulbViewTarget";
};
class BulbPlusRocketViewTarget final : public BonusTargetView<BulbPlusRocketViewTarget> {
 public:
  static constexpr const char* POOL_KEY = "BulbPlusRocketViewTarget";
};
class RocketPlusRocketViewTarget final : public BonusTargetView<RocketPlusRocketViewTarget> {
 public:
  static constexpr const char* POOL_KEY = "RocketPlusRocketViewTarget";
};
class RocketPlusRocketPlusBombViewTarget final : public BonusTargetView<RocketPlusRocketPlusBombViewTarget> {
 public:
  static constexpr const char* POOL_KEY = "RocketPlusRocketPlusBombViewTarget";
};

}  // namespace lumora
