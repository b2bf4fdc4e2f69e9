#include "puzzle/view/level_resources.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>

#include "base/files.h"
#include "base/log.h"
#include "base/zip.h"
#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/level/appearance.h"
#include "puzzle/level/document.h"
#include "puzzle/level/match_patterns.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/level/stored_forms.h"
#include "puzzle/pieces/pieces.h"
#include "puzzle/play/game.h"

namespace lumora {
namespace {

struct LevelResources : ::testing::Test {
  LevelResources() {
    AddEngineContent(assets);
    AddBoardViewClasses(assets.classes);
    loader.PathToLevel = std::filesystem::temp_directory_path() / ("level_" + std::to_string(getpid()) + ".json");
  }
  ~LevelResources() override { std::filesystem::remove(loader.PathToLevel); }

  void OpenShipped() { ASSERT_TRUE(OpenContent(world, Device::FindShippedFiles())); }
  void OpenCatalogue(const std::string& serialized) {
    const Json asset = Json::Object({{"class", "FeaturesManagerAsset"}, {"serialized", serialized}});
    ASSERT_TRUE(assets.OpenResourceBytes(WriteZip({{"FeaturesManager.json", asset.Write()}})));
  }
  std::shared_ptr<puzzle::Match3Level> Load(const std::string& document) {
    WriteFile(loader.PathToLevel, document);
    return loader.LoadMatch3Level();
  }
  static std::shared_ptr<puzzle::Match3Level> Crates() {
    return puzzle::LevelSource("content/levels/level_12.json").Make(0);
  }
  static uint64_t Played(std::shared_ptr<puzzle::Match3Level> level) {
    puzzle::Game game(std::move(level), 4);
    while (!game.IsOver()) game.Tap(GreedyPlayer(game));
    return game.Hash();
  }

  std::vector<std::string> errors;
  Subscription listening = log::OnMainThread([this](const log::Line& line) {
    if (line.level >= log::Level::Error) errors.push_back(line.text);
  });
  World world;
  Assets& assets = world.Use<Assets>();
  LevelLoaderFromDisk& loader = world.Create("Loader").Add<LevelLoaderFromDisk>();
};

TEST_F(LevelResources, HoldTheFeaturesThatTheToolsPlayWith) {
  OpenShipped();
  const auto listed = [](const puzzle::FeaturesManager& catalogue) {
    std::string text = WriteCatalogue(catalogue).Write(true);
    for (const auto& [name, feature] : catalogue.AllFeatures())
      for (const auto& component : feature->Components) text += name + ": " + component->ToString() + '\n';
    return text;
  };
  ASSERT_TRUE(LoadCatalogue(assets));
  EXPECT_EQ(listed(*LoadCatalogue(assets)), listed(puzzle::FeaturesManager::Default()));
}

TEST_F(LevelResources, HoldTheDefaultStepWithShortKeysAndWholeFeatures) {
  OpenShipped();
  const auto step = AppearanceManagerForEditor::Instance(assets)->DefaultChipGenerationStep();
  const std::string stored = WriteAppearance(*step).Write();
  for (const char* key : {"SWP", "Stp", "Weight", "Cond", "Feats", "InStps", "FeatToChck", "Components"})
    EXPECT_THAT(stored, ::testing::HasSubstr('"' + std::string(key) + "\":"));
  const auto loaded = Crates(), built = Crates();
  loaded->ChipGenerationSteps = {step};
  built->ChipGenerationSteps = {puzzle::DefaultChipGenerationStep()};
  EXPECT_EQ(Played(loaded), Played(built));
}

TEST_F(LevelResources, ALevelFromDiskGetsThePatternsAndPlaysAsInTheTools) {
  OpenShipped();
  const auto level = Load(WriteLevel(*Crates()).Write());
  ASSERT_TRUE(level);
  ASSERT_EQ(level->MatchPatterns.size(), puzzle::DefaultMatchPatterns().size());
  EXPECT_EQ(level->MatchPatterns.back().Name, "T-4");
  EXPECT_EQ(level->MatchPatterns.back().Deltas, puzzle::DefaultMatchPatterns().back().Deltas);
  EXPECT_EQ(Played(level), Played(Crates()));
  EXPECT_TRUE(errors.empty());
}

TEST_F(LevelResources, ALevelAndItsCopyDropPiecesThatOnlyTheResourceKnows) {
  Json catalogue = WriteCatalogue(puzzle::FeaturesManager::Default());
  catalogue["ChipPlum"] = Json(catalogue.At("ChipFruit"));
  OpenCatalogue(catalogue.Write());
  Json document = WriteLevel(*Crates());
  document["ChipGenerationSteps"] = Json::Parse(R"([{"$type": "ComRandProbStp", "allChipFeatures": ["ChipPlum"]}])");
  puzzle::Game game(CopyLevel(*Load(document.Write())), 1);
  game.Tap(GreedyPlayer(game));
  EXPECT_THAT(game.Board().ToString(), ::testing::HasSubstr("Fruit"));
}

TEST_F(LevelResources, MistakesAreTold) {
  EXPECT_THROW(loader.LoadMatch3Level(), std::runtime_error) << "there is no file";
  EXPECT_FALSE(Load("{"));
  EXPECT_TRUE(Load(WriteLevel(*Crates()).Write())) << "it only lacks its patterns";
  OpenCatalogue("[]");
  EXPECT_FALSE(LoadCatalogue(assets));
  ASSERT_EQ(errors.size(), 3u);
  EXPECT_TRUE(errors[0].starts_with("Error when deserializing\nline 1")) << errors[0];
  EXPECT_EQ(errors[1], "Error when deserializing\nthere is no resource MatchPatterns");
  EXPECT_EQ(errors[2], "can not deserialize features");
}

}  // namespace
}  // namespace lumora
