#pragma once
#include <memory>
#include <string>

#include "puzzle/animations/animation.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/pieces/obstacles/tier_stack.h"
#include "puzzle/view/board/animated_view.h"
#include "puzzle/view/board/chip_views.h"

// Crates and golden ore take several hits. They show one tier for each hit that is left, and each tier is a view of its
// own.
namespace lumora {

// What an obstacle looks like while it has a certain strength.
class BaseTier : public AnimatedView {
 public:
  enum class Tier { Tier1, Tier2, Tier3, Tier4, Tier5 };  // Tier1: one hit is left

  Tier CurrentTier() const { return currnetTier; }
  void PlayExplodeObstacle() const { Trigger("IsDestroyed"); }
  void PlayPressObstacle() const { Trigger(press); }  // tapped, but it can't go like that

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::string press = "NonTap";
  Tier currnetTier = Tier::Tier1;
};
template <>
inline constexpr std::string_view EnumNames<BaseTier::Tier>[] = {"Tier1", "Tier2", "Tier3", "Tier4", "Tier5"};

template <class Self>
class TierOf : public BaseTier {
 public:
  static std::string Key(Tier tier) { return Self::POOL_KEY + std::string(EnumNames<Tier>[static_cast<size_t>(tier)]); }
  std::string PoolKey() const override { return Key(CurrentTier()); }
};
struct CrateObstacleTier final : TierOf<CrateObstacleTier> {
  static constexpr const char* POOL_KEY = "Crate";
};
struct GoldenOreTier final : TierOf<GoldenOreTier> {
  static constexpr const char* POOL_KEY = "GoldenOre";
};

class BaseObstacleChipView : public IPoolable {
 public:
  static constexpr int TierCount = 5;
  static constexpr double BreakingTime = 2;  // seconds until the pieces of a broken tier have gone

  // Takes a tier for each strength up to this one from the pool and shows the topmost.
  template <class TTier>
  void ConstructTiers(BehaviourPool& from, int strength) {
    CheckStrength(strength);
    tiers.Build<TTier>(Owner(), from, strength);
  }

  void SetVisible(bool isVisible) { tiers.SetVisible(isVisible); }
  void PlayExplode(int strength);  // was hit: this much is left. The old tier breaks while the new one shows already.
  void PlayPressObstacle();
  void PlayDestroy() { tiers.ReturnToPool(); }

  void Describe(Fields&) override {}
  void Created() override;  // a copy, which flies to the goal, shows its last tier alone

 private:
  static void CheckStrength(int strength);  // logs one that cannot be shown
  Routine DisableAfter(Ref<BaseTier> tier, float time);
  Routine PushToPool();

  TierStack<BaseTier, TierCount> tiers;
};

class CrateChipView final : public BaseObstacleChipView, public IPressable {
 public:
  void PlayPress() override { PlayPressObstacle(); }
  static constexpr const char* POOL_KEY = "CrateChipView";
  std::string PoolKey() const override { return POOL_KEY; }
};
class GoldenOreChipView final : public BaseObstacleChipView {
 public:
  static constexpr const char* POOL_KEY = "GoldenOreChipView";
  std::string PoolKey() const override { return POOL_KEY; }
};

// The picture of the golden ore among the goals.
struct GoldenOreTargetTag final : PictureViewOf<GoldenOreTargetTag> {
  static constexpr const char* POOL_KEY = "GoldenOreTarget";
};

// --- animations
class SignalBus;
struct IAudioManager;

// Loses a tier.
template <class Result, class TView>
class DecreaseStrengthAnimation : public Animation<Result> {
 public:
  void Inject(Injector& needs);

 private:
  void Play(const Result& hit, const Cue& cue) override;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IAudioManager> audioManager;
};
struct PlayCrateDecreaseStrengthAnimation final
    : DecreaseStrengthAnimation<puzzle::CrateStrengthDecreaseResult, CrateChipView> {};
struct PlayGoldenOreDecreaseStrengthAnimation final
    : DecreaseStrengthAnimation<puzzle::GoldenOreStrengthDecreaseResult, GoldenOreChipView> {};

// Shrinks away whole, however many tiers it has.
template <class Result, class TView>
class DestroyObstacleAnimation : public Animation<Result> {
  void Play(const Result& result, const Cue& cue) override;
};
struct PlayDestroyCrateAnimation final : DestroyObstacleAnimation<puzzle::DestroyCrateViewResult, CrateChipView> {};
struct PlayDestroyGoldenOre final : DestroyObstacleAnimation<puzzle::DestroyGoldenOreViewResult, GoldenOreChipView> {};

}  // namespace lumora
