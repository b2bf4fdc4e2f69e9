#include "engine/assets.h"
#include "engine/draw/renderers.h"
#include "engine/world.h"
#include "puzzle/core/quests.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/view/hud.h"
#include "puzzle/view/obstacle_views.h"
#include "puzzle/view/view_factory.h"

// The items of the panel of goals.
namespace lumora {
namespace {

template <class TTarget>
struct GoalBuilder : ViewBuilderGeneric<TTarget, ScoresPanel> {
  void ConstructConcrete(TTarget& target, ScoresPanel& panel, Vec2Int) override {
    IScoreItem& item = panel.CloneScoreItemTemplate(target);
    item.SetSprite(Picture(target));
    item.SetTargetScore(target.TargetAmount);
    item.SetCurrentScore(target.CurrentAmount());
  }
  virtual std::shared_ptr<Sprite> Picture(const TTarget& target) = 0;

  std::shared_ptr<Sprite> FromAtlas(const char* atlas, const std::string& name) const {
    const auto found = this->view->GetWorld().template Use<Assets>().template Load<SpriteAtlas>(atlas);
    return found ? found->Find(name) : nullptr;
  }
};

struct ColorPieceCollectableTargetBuilder : GoalBuilder<puzzle::ColorPieceCollectedTarget> {
  std::shared_ptr<Sprite> Picture(const puzzle::ColorPieceCollectedTarget& target) override {
    return FromAtlas("UI/Targets/SimpleChipsTargets", "SimpleChipTarget" + std::string(ToString(target.ColorId)));
  }
};

// Looks like one of the views of the board.
template <class TTarget, class TView>
struct PooledGoalBuilder : GoalBuilder<TTarget> {
  explicit PooledGoalBuilder(const char* poolKey) : poolKey(poolKey) {}
  std::shared_ptr<Sprite> Picture(const TTarget&) override {
    auto* sample = this->template GetFromPool<TView>(poolKey);
    if (!sample) return nullptr;
    const auto* picture = sample->Owner().template InChildren<SpriteRenderer>();
    auto sprite = picture ? picture->sprite : nullptr;
    this->view->Pool().PushToPool(sample);
    return sprite;
  }
  const char* const poolKey;
};
struct CrateCollectableTargetBuilder : PooledGoalBuilder<puzzle::CrateCollectedTarget, CrateObstacleTier> {
  CrateCollectableTargetBuilder() : PooledGoalBuilder("CrateTier1") {}
};
struct GoldenOreCollectableTargetBuilder : PooledGoalBuilder<puzzle::GoldenOreCollectedTarget, GoldenOreTargetTag> {
  GoldenOreCollectableTargetBuilder() : PooledGoalBuilder(GoldenOreTargetTag::POOL_KEY) {}
};

template <class TTarget>
struct BonusTargetBuilder : GoalBuilder<TTarget> {
  explicit BonusTargetBuilder(const char* picture) : picture(picture) {}
  std::shared_ptr<Sprite> Picture(const TTarget&) override {
    return this->FromAtlas("UI/Targets/BonusTargets", picture);
  }
  const char* const picture;
};
struct BombTargetBuilder : BonusTargetBuilder<puzzle::BombCollectTarget> {
  BombTargetBuilder() : BonusTargetBuilder("BombChipTarget") {}
};
struct RocketTargetBuilder : BonusTargetBuilder<puzzle::RocketCollectTarget> {
  RocketTargetBuilder() : BonusTargetBuilder("RocketChipTarget") {}
};
struct BulbTargetBuilder : BonusTargetBuilder<puzzle::BulbCollectTarget> {
  BulbTargetBuilder() : BonusTargetBuilder("BulbChipTarget") {}
};
struct BombPlusRocketTargetBuilder : BonusTargetBuilder<puzzle::BombPlusRocketCollectTarget> {
  BombPlusRocketTargetBuilder() : BonusTargetBuilder("BombPlusRocketChipTarget") {}
};
struct BombPlusBombTargetBuilder : BonusTargetBuilder<puzzle::BombPlusBombCollectTarget> {
  BombPlusBombTargetBuilder() : BonusTargetBuilder("BombPlusBombChipTarget") {}
};
struct RocketPlusRocketTargetBuilder : BonusTargetBuilder<puzzle::RocketPlusRocketCollectTarget> {
  RocketPlusRocketTargetBuilder() : BonusTargetBuilder("RocketPlusRocketChipTarget") {}
};
struct RocketPlusRocketPlusBombTargetBuilder : BonusTargetBuilder<puzzle::RocketPlusRocketPlusBombCollectTarget> {
  RocketPlusRocketPlusBombTargetBuilder() : BonusTargetBuilder("RocketPlusRocketPlusBombChipTarget") {}
};
struct BulbPlusBulbTargetBuilder : BonusTargetBuilder<puzzle::BulbPlusBulbCollectTarget> {
  BulbPlusBulbTargetBuilder() : BonusTargetBuilder("BulbPlusBulbChipTarget") {}
};
struct BulbPlusRocketTargetBuilder : BonusTargetBuilder<puzzle::BulbPlusRocketCollectTarget> {
  BulbPlusRocketTargetBuilder() : BonusTargetBuilder("BulbPlusRocketChipTarget") {}
};
struct BulbPlusBombTargetBuilder : BonusTargetBuilder<puzzle::BulbPlusBombCollectTarget> {
  BulbPlusBombTargetBuilder() : BonusTargetBuilder("BulbPlusBombChipTarget") {}
};

}  // namespace

void AddGoalBuilders(ViewFactory& factory) {
  factory.Add<ColorPieceCollectableTargetBuilder>();
  factory.Add<CrateCollectableTargetBuilder>();
  factory.Add<GoldenOreCollectableTargetBuilder>();
  factory.Add<BombTargetBuilder>();
  factory.Add<RocketTargetBuilder>();
  factory.Add<BulbTargetBuilder>();
  factory.Add<BombPlusRocketTargetBuilder>();
  factory.Add<BombPlusBombTargetBuilder>();
  factory.Add<RocketPlusRocketTargetBuilder>();
  factory.Add<RocketPlusRocketPlusBombTargetBuilder>();
  factory.Add<BulbPlusBulbTargetBuilder>();
  factory.Add<BulbPlusRocketTargetBuilder>();
  factory.Add<BulbPlusBombTargetBuilder>();
}

}  // namespace lumora
