#include <gmock/gmock.h>

#include <algorithm>
#include <set>
#include <typeindex>

#include "base/log_recorder.h"
#include "base/text.h"
#include "engine/draw/material.h"
#include "engine/draw/renderers.h"
#include "puzzle/features/all.h"
#include "puzzle/features/features.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/pieces/magic/magic_mirror.h"
#include "puzzle/pieces/magic/runestone.h"
#include "puzzle/pieces/obstacles/chest.h"
#include "puzzle/pieces/obstacles/ticket.h"
#include "puzzle/pieces/testing.h"
#include "puzzle/view/board/view_factory.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {
namespace {

using ::testing::HasSubstr;
using ::testing::Not;

// --- the boards of the game, with the game's own views

template <class T>
bool Has(const puzzle::Match3Slot& slot) {
  if constexpr (std::is_base_of_v<puzzle::SlotComponent, T>) {
    return slot.HasComponent<T>();
  } else {
    return slot.Chip() && slot.Chip()->HasComponent<T>();
  }
}

struct Special {
  const char* level;
  bool (*isThere)(const puzzle::Match3Slot& slot);
  const char* view;
};

struct SpecialPieces : ::testing::TestWithParam<Special> {};

TEST_P(SpecialPieces, HaveAViewOfTheirOwn) {
  log::Recorder log;
  TestBoard board = TestBoard::WithContent(puzzle::GenerateTestLevel(GetParam().level));
  ASSERT_TRUE(board.Rest());
  const auto views = board.Field().FieldLayer().All<IPoolable>();
  EXPECT_THAT(log.Text(), Not(HasSubstr("not present in pool")));
  int expected = 0;
  for (const auto& slot : board.Board().Level.Slots) {
    if (slot && GetParam().isThere(*slot)) ++expected;
    const puzzle::Match3Chip* chip = slot ? slot->Chip() : nullptr;
    if (!chip || chip->HasComponent<puzzle::DragonBodyComponent>()) continue;  // the dragon covers four cells
    const auto pictures = board.Field().GetSlotViewBySlot(slot->Pos)->Chip->Owner().All<SpriteRenderer>();
    EXPECT_TRUE(std::ranges::any_of(pictures, [](const SpriteRenderer* picture) { return picture->sprite != nullptr; }))
        << slot->Pos.X << ", " << slot->Pos.Y;
  }
  const auto isOne = [](const IPoolable* view) { return view->Class().shortName == GetParam().view; };
  EXPECT_GT(expected, 0);
  EXPECT_EQ(std::ranges::count_if(views, isOne), expected);
}

INSTANTIATE_TEST_SUITE_P(
    All, SpecialPieces,
    ::testing::Values(Special{"TopSideGeneratorsMultipliersLevel_8x8", Has<puzzle::MultiplierComponent>,
                              "MultiplierChipView"},
                      Special{"HoneyJars_8x8", Has<puzzle::CommonJarComponent>, "RainbowJarChipView"},
                      Special{"TopSideGeneratorsNetLevel_8x8", Has<puzzle::NetComponent>, "Net"},
                      Special{"CratesLevel", Has<puzzle::CrateComponent>, "CrateChipView"},
                      Special{"TopSideGeneratorChestLevel_8x8", Has<puzzle::ChestComponent>, "ChestChipView"},
                      Special{"TopSideGeneratorBarrelsLevel_8x8", Has<puzzle::BarrelComponent>, "BarrelPieceView"},
                      Special{"TopSideGeneratorFlowersLevel_8x8", Has<puzzle::FlowerBedComponent>, "FlowerView"},
                      Special{"TopSideGeneratorsDragonLevel_8x8", Has<puzzle::DragonComponent>, "DragonView"},
                      Special{"BuriedCrystalLevel_5x5", Has<puzzle::BuriedCrystalComponent>, "BuriedCrystalView"},
                      Special{"Torch_8x8", Has<puzzle::TorchComponent>, "TorchView"},
                      Special{"BeanPlot_7x7", Has<puzzle::BeanPlotComponent>, "BeanPlotView"},
                      Special{"Bushes_8x8", Has<puzzle::BushComponent>, "BushView"},
                      Special{"WishingWell_8x8", Has<puzzle::WishingWellComponent>, "WishingWellView"},
                      Special{"Runestones_8x8", Has<puzzle::RunestoneComponent>, "RunestoneView"},
                      Special{"MagicCarpet_8x8", Has<puzzle::MagicCarpetComponent>, "MagicCarpetView"},
                      Special{"CrystalBall_8x8", Has<puzzle::CrystalBallComponent>, "CrystalBallView"},
                      Special{"MagicMirrors_8x8", Has<puzzle::MagicMirrorComponent>, "MagicMirrorView"},
                      Special{"MobileBlocker_10x8", Has<puzzle::MobileBlockerComponent>, "TicketBlockerChipView"},
                      Special{"Radio", Has<puzzle::RadioComponent>, "RadioChipView"}),
    [](const auto& row) { return std::string(row.param.view); });

TEST(Features, ThatAreMoreThanARuleHaveABuilder) {
  // Rules, and what lies under a bigger piece.
  const auto unseen = Split(
      "Score ScoreVisualOff CollectableFlagComponent GravityZudaDer MovableChip Generator ZudaDerSlot BushSpawner "
      "EnchanceAfterMatch EnchancedChipOn EnchancedChipOff MagicCarpetLanding MagicCarpetNoLanding DragonBody "
      "DropPiecePart M3C.Managers.Quests.Targets.BonusCollectTarget",
      ' ');
  std::set<std::type_index> shown;
  for (const auto& make : AllPieces().builders) shown.insert(make()->ExpectedType());
  const auto check = [&](const std::string& name, bool isShown) {
    EXPECT_NE(isShown, std::ranges::count(unseen, name) > 0)
        << name << " is invisible without a line piece.Builder<...> or piece.Goal<...>";
  };
  const auto& all = puzzle::PieceDefinitions::All();
  for (const puzzle::FeatureDefinition& feature : all.Features)
    check(feature.Name, std::ranges::any_of(feature.Components,
                                            [&](const auto& component) { return shown.contains(typeid(*component)); }));
  for (const puzzle::QuestTargetClass& goal : all.Goals) {
    const auto target = goal.make(1);
    check(goal.fullName, shown.contains(typeid(*target)));
  }
}

// --- single views

struct FeatureViews : ::testing::Test {
  template <class T>
  T& Take(std::string_view key = T::POOL_KEY) {
    return *board.pool->GetFromPool<T>(key);
  }
  void Wait(double seconds) {
    for (double time = 0; time < seconds - 1e-9; time += 0.05) board.Step(0.05);
  }
  FeatureViews() { board.Rest(); }
  TestBoard board = TestBoard::WithContent(puzzle::GenerateTestLevel("PlainLevel_3x3"));
};

TEST_F(FeatureViews, AChestShowsWhatIsLeftOfIt) {
  auto& chest = Take<ChestChipView>();
  chest.ConstractTiers(*board.pool, 3, 9, {2, 0});
  const auto shown = [&] {
    const auto tiers = chest.Owner().All<ChestObstacleTier>();
    return tiers.size() == 1 ? static_cast<int>(tiers[0]->CurrentTier()) + 1 : 0;
  };
  EXPECT_EQ(shown(), 3);
  chest.ChangeStrenght(2);
  EXPECT_EQ(shown(), 2);
  log::Recorder log;
  chest.ChangeStrenght(4);
  EXPECT_EQ(shown(), 2);
  EXPECT_THAT(log.Text(), HasSubstr("trying to set Chest stenght"));
}

TEST_F(FeatureViews, ANearerChestStandsInFrontAlsoWhenItComesFromThePoolAgain) {
  auto& chest = Take<ChestChipView>();
  const auto order = [&](Vec2Int slot) {
    chest.ConstractTiers(*board.pool, 1, 9, slot);
    const int sorting = chest.Owner().InChildren<SpriteRenderer>()->sortingOrder;
    chest.PlayDestroy();
    chest.DisposeAfterDestroy();
    return sorting;
  };
  const int highest = order({0, 8});
  EXPECT_EQ(order({2, 0}), highest + 74);
  EXPECT_EQ(order({0, 8}), highest);
}

TEST_F(FeatureViews, AMirrorTakesOverWhatHasArrived) {
  auto& mirror = Take<MagicMirrorView>();
  mirror.Activate(puzzle::ChipMatching::Red);
  mirror.SetInitialCounter(0);
  const auto& piece = *mirror.Owner().FindChild("Base/Piece")->Get<SpriteRenderer>();
  const auto& counter = *mirror.Owner().FindChild("Base/Counter/Text/Shown")->Get<Text>();
  const auto red = piece.sprite;
  ASSERT_TRUE(red);
  EXPECT_EQ(counter.text, "0");

  mirror.Switch(puzzle::ChipMatching::Blue);
  mirror.SetCounter(2);
  Wait(1.2);
  EXPECT_EQ(counter.text, "0");
  Wait(0.2);
  EXPECT_EQ(counter.text, "2");
  EXPECT_EQ(piece.sprite, red);
  Wait(0.25);
  EXPECT_NE(piece.sprite, red);
}

TEST_F(FeatureViews, ARunestoneHasThreeStages) {
  auto& stone = Take<RunestoneView>(RunestoneView::Key(RunestoneType::Orange));
  const auto isShown = [&](const char* rune) { return stone.Owner().FindChild(rune)->IsActiveSelf(); };
  stone.SetStage(2);
  Wait(0.2);
  EXPECT_TRUE(isShown("Base/Stone/Rune2"));
  for (int i = 0; i < 2; ++i) stone.SetNextStage();
  Wait(1);
  EXPECT_TRUE(isShown("Base/Stone/Rune3"));
  EXPECT_FALSE(isShown("Base/Stone/Rune2"));
}

TEST_F(FeatureViews, ATemplatesPartsComeOneAfterTheOtherInTheMaterialOfAPiece) {
  const Json document = Json::Parse(R"({"name": "Effect", "active": false, "components": [
      {"class": "SpriteRenderer", "sprite": "art/pieces/white"},
      {"class": "ChipFXmaterialSwapper", "red": "materials/level_map/Road", "renderers": [":SpriteRenderer"],
       "alsoSwapSpriteTexture": true},
      {"class": "SimpleSceneObjectActivator", "objects": [{"sceneObject": "Ring"},
                                                          {"sceneObject": "Sparks", "time": 0.5}]}],
      "children": [{"name": "Ring", "active": false}, {"name": "Sparks", "active": false}]})");
  Object& effect =
      Instantiate(*board.container, *ReadTemplate(board.world, document, board.world.Use<Assets>().Sources()));
  const auto shown = [&] {
    return std::pair(effect.FindChild("Ring")->IsActiveSelf(), effect.FindChild("Sparks")->IsActiveSelf());
  };
  for (int i = 0; i < 2; ++i) {
    effect.SetActive(true);
    Wait(0.2);
    EXPECT_EQ(shown(), std::pair(true, false));
    Wait(0.5);
    EXPECT_EQ(shown(), std::pair(true, true));
    effect.SetActive(false);
    EXPECT_EQ(shown(), std::pair(false, false));
  }

  const auto road = board.world.Use<Assets>().Load<Material>("materials/level_map/Road");
  auto& picture = *effect.Get<SpriteRenderer>();
  effect.Get<ChipFXmaterialSwapper>()->Swap(puzzle::ChipMatching::Blue);  // has no material here
  EXPECT_NE(&picture.SharedMaterial(), road.get());
  effect.Get<ChipFXmaterialSwapper>()->Swap(puzzle::ChipMatching::Red);
  EXPECT_EQ(&picture.SharedMaterial(), road.get());
  EXPECT_EQ(picture.sprite->texture, *road->properties.textures.Find("_MainTex"));
}

TEST_F(FeatureViews, APieceTurnsOnItsWayToAGoalAndStandsStraightAgain) {
  auto& piece = *board.Field().GetSlotViewBySlot({1, 1})->Owner().InChildren<RegularPieceView>();
  const Object& body = piece.Owner();
  const Vec3 size = body.WorldScale();
  piece.StartPlayMatchPop();
  Wait(0.1);
  EXPECT_NE(body.WorldScale(), size);
  piece.StopPlayMatchPop();
  EXPECT_EQ(body.WorldScale(), size);

  const Object* effects = piece.FxModel.Get();
  piece.StartPlayCollect();
  Wait(0.1);
  EXPECT_NE(body.Rotation().Euler(), Vec3());
  EXPECT_EQ(effects->Parent(), nullptr);
  piece.StopPlayCollect();
  EXPECT_EQ(body.Rotation().Euler(), Vec3());
  EXPECT_EQ(effects->Parent(), &body);
}

TEST_F(FeatureViews, ATicketIsUprightAgainOnceItHasFallen) {
  auto& ticket = Take<TicketBlockerChipView>();
  ticket.StartFalling();
  Wait(0.15);
  EXPECT_NE(ticket.Model->LocalRotation().Euler(), Vec3());
  ticket.StopFalling();
  Wait(0.1);
  EXPECT_EQ(ticket.Model->LocalRotation().Euler(), Vec3());
}

TEST_F(FeatureViews, ATicketInFlightIsDestroyedWhereItWasGoing) {
  auto& ticket = Take<TicketBlockerChipView>();
  ticket.Spawn({0, 0}, {5, 0});
  Wait(0.1);
  ticket.PlayDestroy();
  EXPECT_NEAR(ticket.Owner().Position().x, 5, 1e-3);
  EXPECT_TRUE(ticket.Owner().Get<Animator>()->IsEnabled());
}

TEST_F(FeatureViews, ATicketInFlightLandsOnItsPieceWhereverThatHasFallen) {
  auto& ticket = Take<TicketBlockerChipView>();
  Object& piece = ticket.GetWorld().Create("Piece");
  ticket.Owner().SetParent(&piece);
  piece.SetPosition({5, 0});
  ticket.Spawn({0, 0}, {5, 0});
  Wait(0.1);
  piece.SetPosition({5, -2});
  Wait(2);
  EXPECT_EQ(ticket.Owner().Position(), piece.Position());
}

TEST_F(FeatureViews, ATicketThatIsCollectedInFlightComesOutOfThePoolAsNew) {
  auto& ticket = Take<TicketBlockerChipView>();
  ticket.Spawn({0, 0}, {5, 0});
  Wait(0.1);
  board.pool->PushToPool(&ticket);
  ticket.Owner().SetPosition({-3, 0});
  EXPECT_TRUE(ticket.Owner().Get<Animator>()->IsEnabled());
  Wait(0.1);
  EXPECT_EQ(ticket.Owner().Position().x, -3);
}

}  // namespace
}  // namespace lumora
