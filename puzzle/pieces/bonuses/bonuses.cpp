#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/bonuses/bonus_animations.h"
#include "puzzle/pieces/bonuses/bonus_views.h"
#include "puzzle/pieces/bonuses/lightning_view.h"
#include "puzzle/pieces/piece.h"

// Rockets, bombs and light bulbs, and what they become together: one family, for each may turn into the others.
namespace lumora {
namespace {

template <class TComponent, class TView>
struct BonusBuilder : ViewBuilderGeneric<TComponent, ChipViewContainer> {
  void ConstructConcrete(TComponent& bonus, ChipViewContainer& chip, Vec2Int) override {
    auto* view = this->template GetFromPool<TView>(TView::POOL_KEY);
    if (!view) return;
    PlaceOnContainer(*view, chip);
    PostConstruct(bonus, *view);
  }
  virtual void PostConstruct(TComponent&, TView&) {}
};

struct RocketBuilder : BonusBuilder<puzzle::RocketBonusComponent, RocketView> {
  void PostConstruct(puzzle::RocketBonusComponent& rocket, RocketView& view) override {
    view.SetOrientation(rocket.RocketOrientation == puzzle::RocketBonusComponent::Orientation::Horizontal);
  }
};
using BombBuilder = BonusBuilder<puzzle::BombBonusComponent, BombView>;
using RocketPlusRocketBuilder = BonusBuilder<puzzle::RocketPlusRocketBonusComponent, RocketPlusRocketView>;
using BombPlusBombBuilder = BonusBuilder<puzzle::BombPlusBombBonusComponent, BombPlusBombView>;
using BombPlusRocketBuilder = BonusBuilder<puzzle::BombPlusRocketBonusComponent, BombPlusRocketView>;

template <class TComponent, class TView>
struct AnyBulbBuilder : BonusBuilder<TComponent, TView> {
  void PostConstruct(TComponent& bulb, TView& bulbView) override {
    bulbView.SetColor(bulb.MatchingType);
    bulbView.behaviourPool = this->view->Pool();
  }
};
using BulbBuilder = AnyBulbBuilder<puzzle::BulbBonusComponent, BulbView>;
using BulbPlusRocketBuilder = AnyBulbBuilder<puzzle::BulbPlusRocketComponent, BulbPlusRocketView>;
using BulbPlusBombBuilder = AnyBulbBuilder<puzzle::BulbPlusBombComponent, BulbPlusBombView>;

struct BulbPlusBulbBuilder : BonusBuilder<puzzle::BulbPlusBulbComponent, BulbPlusBulbView> {
  void PostConstruct(puzzle::BulbPlusBulbComponent& bulbs, BulbPlusBulbView& view) override {
    view.SetColor(bulbs.MatchingType1, bulbs.MatchingType2);
  }
};

constexpr const char* BonusGoals = "UI/Targets/BonusTargets";

}  // namespace

void AddBonuses(Piece& piece) {
  piece.Views<BombView, RocketView, BulbView, BombPlusRocketView, BombPlusBombView, RocketPlusRocketView,
              BulbPlusBulbView, BulbPlusRocketView, BulbPlusBombView, RocketFXView, BulbSprites, SimpleLightningView>();
  piece.Views<BombPlusRocketViewTarget, BombPlusBombViewTarget, RocketPlusRocketViewTarget,
              RocketPlusRocketPlusBombViewTarget, BulbPlusBulbViewTarget, BulbPlusRocketViewTarget,
              BulbPlusBombViewTarget>();
  piece.Templates("Game/Bonuses",
                  {"Rocket_View", "Bomb_View", "Bulb_View", "Bomb+Rocket_View", "Bomb+Bomb_View", "Bulb+Bomb_View",
                   "Bulb+Rocket_View", "Rocket+Rocket_View", "Bulb+Bulb_View", "LightningFX/LightningFX"});
  piece.Templates("Game/Bonuses", {"BombPlusRocketViewTarget", "BombPlusBombViewTarget", "RocketPlusRocketViewTarget",
                                   "RocketPlusRocketPlusBombViewTarget", "BulbPlusBulbViewTarget",
                                   "BulbPlusRocketViewTarget", "BulbPlusBombViewTarget"});

  piece.Builder<BombBuilder>();
  piece.Builder<RocketBuilder>();
  piece.Builder<BulbBuilder>();
  piece.Builder<BombPlusRocketBuilder>();
  piece.Builder<BombPlusBombBuilder>();
  piece.Builder<RocketPlusRocketBuilder>();
  piece.Builder<BulbPlusBulbBuilder>();
  piece.Builder<BulbPlusRocketBuilder>();
  piece.Builder<BulbPlusBombBuilder>();

  piece.Goal<puzzle::BombCollectTarget>("BombChipTarget", BonusGoals);
  piece.Goal<puzzle::RocketCollectTarget>("RocketChipTarget", BonusGoals);
  piece.Goal<puzzle::BulbCollectTarget>("BulbChipTarget", BonusGoals);
  piece.Goal<puzzle::BombPlusRocketCollectTarget>("BombPlusRocketChipTarget", BonusGoals);
  piece.Goal<puzzle::BombPlusBombCollectTarget>("BombPlusBombChipTarget", BonusGoals);
  piece.Goal<puzzle::RocketPlusRocketCollectTarget>("RocketPlusRocketChipTarget", BonusGoals);
  piece.Goal<puzzle::RocketPlusRocketPlusBombCollectTarget>("RocketPlusRocketPlusBombChipTarget", BonusGoals);
  piece.Goal<puzzle::BulbPlusBulbCollectTarget>("BulbPlusBulbChipTarget", BonusGoals);
  piece.Goal<puzzle::BulbPlusRocketCollectTarget>("BulbPlusRocketChipTarget", BonusGoals);
  piece.Goal<puzzle::BulbPlusBombCollectTarget>("BulbPlusBombChipTarget", BonusGoals);

  piece.Animations<PlayGenerateBonus, PlayActivateBonusAnimation, PlayActivateBombPlusRocketBonusAnimation,
                   PlayBulbActivationAnimation, PlayRotateRocketAnimation, PlayFlyBonusToTargetAnimation>();
}

}  // namespace lumora
