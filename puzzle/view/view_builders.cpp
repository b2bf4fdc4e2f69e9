#include "engine/animation/animator.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/features/bonuses/combinations.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/view/bonus_views.h"
#include "puzzle/view/obstacle_views.h"
#include "puzzle/view/view_factory.h"

namespace lumora {
namespace {

// --- coloured pieces

struct ColorPieceBuilder : ViewBuilderGeneric<puzzle::ColorPieceMatchingComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::ColorPieceMatchingComponent& piece, ChipViewContainer& chip, Vec2Int) override {
    using enum puzzle::ChipMatching;
    if (piece.MatchingType == None || piece.MatchingType == Bonus || piece.MatchingType == Random) return;
    const std::string colour(ToString(piece.MatchingType));
    if (piece.MatchingType == Barrel) return AddBarrel(colour, chip);

    auto* view = GetFromPool<RegularPieceView>(RegularPieceView::POOL_KEY + colour);
    if (!view) return;
    PlaceOnContainer(*view, chip);
    view->StandOn(chip);
    const auto* enchantment = piece.Chip()->GetComponent<puzzle::EnchantedComponent>();
    view->SetVisible(!enchantment || !enchantment->Enchanted);
    if (!enchantment) return;
    if (auto* overlay = GetFromPool<EnchancedPieceView>("EnhancedPieceView" + colour))
      PlaceOnContainer(*overlay, chip).SetVisible(enchantment->Enchanted);
  }
  void AddBarrel(const std::string& colour, ChipViewContainer& chip) {
    auto* view = GetFromPool<BarrelPieceView>(BarrelPieceView::POOL_KEY + colour);
    if (!view) return;
    view->StandOn(chip);
    PlaceOnContainer(*view, chip).PlayResting();
  }
};

// --- bonus pieces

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

// --- obstacles

template <class TComponent, class TView, class TTier>
struct ObstacleBuilder : ViewBuilderGeneric<TComponent, ChipViewContainer> {
  void ConstructConcrete(TComponent& obstacle, ChipViewContainer& chip, Vec2Int) override {
    auto* view = this->template GetFromPool<TView>(TView::POOL_KEY);
    if (!view) return;
    PlaceOnContainer(*view, chip);
    view->template ConstructTiers<TTier>(this->view->Pool(), obstacle.CurrentStrength());
  }
};
using CratePieceBuilder = ObstacleBuilder<puzzle::CrateComponent, CrateChipView, CrateObstacleTier>;
using GoldenOrePieceBuilder = ObstacleBuilder<puzzle::GoldenOreComponent, GoldenOreChipView, GoldenOreTier>;

}  // namespace

void AddViewBuilders(ViewFactory& factory) {
  AddGoalBuilders(factory);

  factory.Add<ColorPieceBuilder>();

  factory.Add<RocketBuilder>();
  factory.Add<BombBuilder>();
  factory.Add<BulbBuilder>();
  factory.Add<RocketPlusRocketBuilder>();
  factory.Add<BombPlusBombBuilder>();
  factory.Add<BombPlusRocketBuilder>();
  factory.Add<BulbPlusRocketBuilder>();
  factory.Add<BulbPlusBombBuilder>();
  factory.Add<BulbPlusBulbBuilder>();

  factory.Add<CratePieceBuilder>();
  factory.Add<GoldenOrePieceBuilder>();

  AddFeatureBuilders(factory);
}

}  // namespace lumora
