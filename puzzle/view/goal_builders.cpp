#include "engine/assets/assets.h"
#include "engine/draw/renderers.h"
#include "engine/objects/world.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/view/chest_view.h"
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

// Has a picture of its own, made for the panel.
template <class TTarget>
struct PictureGoalBuilder : GoalBuilder<TTarget> {
  PictureGoalBuilder(const char* atlas, const char* picture) : atlas(atlas), picture(picture) {}
  std::shared_ptr<Sprite> Picture(const TTarget&) override { return this->FromAtlas(atlas, picture); }
  const char *const atlas, *const picture;
};
template <class TTarget>
void AddPiece(ViewFactory& factory, const char* picture) {
  factory.Add<PictureGoalBuilder<TTarget>>("UI/Targets/PieceTargets", picture);
}
template <class TTarget>
void AddBonus(ViewFactory& factory, const char* picture) {
  factory.Add<PictureGoalBuilder<TTarget>>("UI/Targets/BonusTargets", picture);
}

}  // namespace

void AddGoalBuilders(ViewFactory& factory) {
  using namespace puzzle;
  factory.Add<ColorPieceCollectableTargetBuilder>();
  factory.Add<PooledGoalBuilder<CrateCollectedTarget, CrateObstacleTier>>("CrateTier1");
  factory.Add<PooledGoalBuilder<ChestCollectedTarget, ChestObstacleTier>>("ObstacleChestTier3");
  factory.Add<PooledGoalBuilder<GoldenOreCollectedTarget, GoldenOreTargetTag>>(GoldenOreTargetTag::POOL_KEY);

  AddPiece<RainbowJarCollectedTarget>(factory, "RainbowJar");
  AddPiece<HoneyJarCollectedTarget>(factory, "HoneyJar");
  AddPiece<DragonCoinCollectedTarget>(factory, "DragonCoin");
  AddPiece<TorchCollectedTarget>(factory, "Torch");
  AddPiece<SproutCollectedTarget>(factory, "Sprout");
  AddPiece<MagicCarpetCollectedTarget>(factory, "MagicCarpet");
  AddPiece<WishingWellDropCollectedTarget>(factory, "WishingWellDrop");
  AddPiece<RunestoneCollectedTarget>(factory, "Runestone");
  AddPiece<CrystalBallCollectedTarget>(factory, "CrystalBall");
  AddPiece<MagicMirrorCollectedTarget>(factory, "MagicMirror");
  AddPiece<BubbleCollectedTarget>(factory, "Bubble");
  AddPiece<RadioNoteCollectedTarget>(factory, "RadioNote");
  AddPiece<TicketCollectedTarget>(factory, "Ticket");
  AddPiece<DropPieceCollectedTarget>(factory, "DropPiece");

  AddBonus<BombCollectTarget>(factory, "BombChipTarget");
  AddBonus<RocketCollectTarget>(factory, "RocketChipTarget");
  AddBonus<BulbCollectTarget>(factory, "BulbChipTarget");
  AddBonus<BombPlusRocketCollectTarget>(factory, "BombPlusRocketChipTarget");
  AddBonus<BombPlusBombCollectTarget>(factory, "BombPlusBombChipTarget");
  AddBonus<RocketPlusRocketCollectTarget>(factory, "RocketPlusRocketChipTarget");
  AddBonus<RocketPlusRocketPlusBombCollectTarget>(factory, "RocketPlusRocketPlusBombChipTarget");
  AddBonus<BulbPlusBulbCollectTarget>(factory, "BulbPlusBulbChipTarget");
  AddBonus<BulbPlusRocketCollectTarget>(factory, "BulbPlusRocketChipTarget");
  AddBonus<BulbPlusBombCollectTarget>(factory, "BulbPlusBombChipTarget");
}

}  // namespace lumora
