/*
 * Checks the storage of stories and maps against files in a test data folder, along with the path
 * helpers and the serialization beneath. The story tests save through StorageService and compare
 * the file's exact text or the lists loaded back. The map tests export a room from a test scene,
 * then offer the written files as built-in resources and load them again. The last tests take
 * small records of colours through JSON and the binary form.
 */
#include <gmock/gmock.h>

#include "base/files.h"
#include "engine/draw/texture.h"
#include "story/groundwork/path_helper.h"
#include "story/groundwork/serialization.h"
#include "story/map/storage/storage_service.h"
#include "story/test_map.h"
#include "story/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// The world is declared before the storage, which keeps a reference to it. There is no profile, as
// the story files do not need one.
struct StoryFiles : testing::Test {
  std::filesystem::path File(const std::string& name) const { return folder.path / "SerializedData/Story" / name; }

  TestDataFolder folder;
  World world;
  StorageService storage{world, nullptr};
};

TEST_F(StoryFiles, EachListOfEachStoryHasItsOwn) {
  storage.SaveCompletedMissions("s", {"b", "a"});
  storage.SaveAvailableMissions("s", {{"s", "one", "c"}});
  // The inner braces make one default record, which is why a size of 1 is expected below.
  storage.SaveInteractedBehaviors("s", {{}});
  storage.SaveCurrentNpcs("s", {{"Ada", {1, 2, 0}, 90, 3}});
  storage.SaveUnlockedStories({"s"});
  // The doubled s is no slip: the file's name ends with the story's id, here "s".
  EXPECT_EQ(ReadFile(File("StoryCompletedMissionss.txt")), R"({"CompletedMissions":["b","a"],"StoryID":"s"})");
  EXPECT_EQ(ReadFile(File("UnlockedStories.txt")), R"({"UnlockedStories":["s"]})");

  const std::vector<StoryProgressData> stories = storage.LoadStoriesProgress({"new", "s"});
  // Nothing was saved for "new", yet it gets its entry, with empty lists.
  EXPECT_FALSE(stories.at(0).StoryLoaded());
  EXPECT_THAT(stories.at(1).CompletedMissions, ElementsAre("b", "a"));
  EXPECT_EQ(stories[1].AvailableMissions.at(0).MissionID, "c");
  EXPECT_EQ(stories[1].BehaviorActivity.size(), 1u);
  EXPECT_EQ(stories[1].AvailableNpcs.at(0).SpawnPosition.y, 2);
  EXPECT_THAT(storage.LoadUnlockedStories(), ElementsAre("s"));

  // Stands beside the story folder and must survive the clearing.
  WriteFile(folder.path / "profile", "somebody else's");
  storage.ClearStoryProgress();
  EXPECT_THAT(storage.LoadUnlockedStories(), IsEmpty());
  EXPECT_TRUE(ReadFile(folder.path / "profile"));
}

TEST_F(StoryFiles, WhatGoesWrongIsThrown) {
  // Unfinished JSON has to be reported and not read as an empty list.
  WriteFile(File("UnlockedStories.txt"), "{");
  EXPECT_THROW(storage.LoadUnlockedStories(), JsonError);
  // Makes a folder, with another inside it, at the very path of the file, so that writing there
  // must fail.
  create_directories(File("StoryCurrentNpcss.txt/in the way"));
  EXPECT_THROW(storage.SaveCurrentNpcs("s", {}), std::runtime_error);
  // The slashes are refused here, and in the next line the bare "..", which has none.
  EXPECT_THROW(storage.SaveCompletedMissions("/../../../profile", {}), std::invalid_argument);
  EXPECT_THROW(storage.SaveBundleGroupData({}, ".."), std::invalid_argument);
}

TEST(MapRecords, AreWrittenIntoTheFolderOfTheirBundle) {
  TestMapScene map;
  map.Load();
  const TestDataFolder folder;
  map.Room("hall").model.sortedSubgroupList = {{{1, 6}, {2, 3}, SortingSubgroupTypes::DeepObjectDemand}};
  map.Room("hall").SaveGroupsToBundle("house");
  map.Room("hall").SaveObjectsToBundle("house", {&map.Thing("rug"), &map.Thing("chair")});
  const auto written = [&](const char* name) {
    return Json::Parse(ReadFile(folder.path / "VarovUvazede/AssetBundles/house" / name).value()).At("Objects");
  };
  EXPECT_EQ(written("BundleGroupData.txt").Items().at(0).At("id").Text(), "hall");

  // Feeds the export back as the scene's built-in data: for "Group", BundleGroupData.txt becomes
  // CottageDefaultGroupData.txt. The / binds tighter than +=, so the kind is appended to "Bundle"
  // without a separator.
  for (const std::string kind : {"Group", "Object"})
    map.files.push_back(
        {"Configs/SerializedData/CottageDefault" + kind + "Data.txt",
         ReadFile(folder.path / "VarovUvazede/AssetBundles/house/Bundle" += kind + "Data.txt").value()});
  map.Load();
  std::map<std::string, MapObjectModel> models;
  map.services->Storage->LoadObjectData("Cottage", models, true);
  // Just the rug and the chair were exported, though the scene was loaded again in between.
  EXPECT_EQ(models.size(), 2u);
  EXPECT_EQ(models["rug"].size, Vec3Int({2, 2}));
  std::map<std::string, GroupModel> rooms;
  map.services->Storage->LoadGroupData("Cottage", rooms, true);
  EXPECT_EQ(rooms["hall"].groupParts.at(0).size, Vec3Int({6, 6}));
  EXPECT_EQ(rooms["hall"].sortedSubgroupList.at(0).internalSize, Vec3Int({2, 3}));
}

TEST(MapRecords, OfTheBuiltInMapsStayAsTheyAreButProgressIsSaved) {
  TestMapScene map;
  map.Load();
  map.Room("hall").ProgressModel->Fade();
  map.Thing("chair").ProgressModel->upgradeId = "green";
  const int before = map.saves;
  map.services->Storage->SaveDefaultGroupData("Cottage", {&map.Room("hall")});
  map.services->Storage->SaveDefaultObjectData("Cottage", {&map.Thing("chair")});
  // Asks only for more saves than before, so the test does not depend on how many the two calls
  // make.
  EXPECT_GT(map.saves, before);
  EXPECT_TRUE(map.services->Storage->LoadProgressGroupData().at("hall")->IsFaded());
  EXPECT_EQ(map.services->Storage->LoadProgressObjectData().at("chair")->upgradeId, "green");
}

TEST(StoryPaths, AreCleaned) {
  const TestDataFolder folder;
  using namespace PathHelper;
  EXPECT_EQ(CleanPathByPattern(STORY_BUILDER_SERIALIZED_DATA_FOLDER_RELATIVE_PATH, "Resources"),
            "Configs/SerializedData");
  // A pattern that does not occur leaves the path as it is.
  EXPECT_EQ(CleanPathByPattern("/a/b", "c"), "/a/b");
  EXPECT_EQ(CleanPathFromDataPath(GetBundleFolderAbsolutePath("house")), GetBundleFolderRelativePath("house"));
  EXPECT_EQ(AddAssetsExtension("Story"), "Story.asset");
}

// Sends a colour of floats and one of bytes through the same converter.
struct Swatch {
  Color color;
  Pixel pixel;
  void Describe(Fields& fields) {
    fields.Converted<ColorConverter>("color", color);
    fields.Converted<ColorConverter>("pixel", pixel);
  }
};

TEST(Serialization, RecordsComeBackFromBothForms) {
  const Swatch swatch{{1, 0.5f, 0, 1}, {255, 7, 0, 9}};
  const std::string json = JsonUtil::ToJson(swatch);
  EXPECT_THAT(json, testing::ContainsRegex(R"("pixel":\{"\$type":"[^"]*Pixel","r":255,"g":7,"b":0,"a":9\})"));
  // substr(1) drops the opening brace, so the record gets an unknown first field, which reading
  // must pass over.
  EXPECT_EQ(JsonUtil::FromJson<Swatch>(R"({"unknown": 1, )" + json.substr(1)).color, swatch.color);

  const BynarySerializationService binary;
  EXPECT_EQ(binary.Decode<Swatch>(binary.Encode(swatch)).pixel, swatch.pixel);
  // Both texts must throw instead of giving a default Swatch.
  for (const char* broken : {"{}", "AAAA"}) EXPECT_THROW(binary.Decode<Swatch>(broken), std::runtime_error);
}

// Puts colours into a map of lists, an optional and a nested record, where the settings have to
// reach them as well.
struct Paintbox {
  OrderedMap<std::string, std::vector<Color>> rows;
  std::optional<Color> brush;
  Swatch sample;
  void Describe(Fields& fields) {
    fields("rows", rows);
    fields("brush", brush);
    fields("sample", sample);
  }
};

TEST(Serialization, TheStorysSettingsKeepEveryColourExactly) {
  const auto& settings = JsonUtil::SerializerSettings::StorySerializationSettings;
  Paintbox box{{}, {}, {{}, {1, 2, 3, 4}}};
  // Red is 2, beyond the usual 1, so clamping would show. 0.3f has no exact binary value, so the
  // text must carry enough digits to give the same float again.
  box.rows["warm"] = {{2, 0.3f, 0, 1}};
  const std::string json = JsonUtil::ToJson(box, settings);
  // The unset brush is expected as null, not left out.
  EXPECT_THAT(json, testing::ContainsRegex(R"("warm":\[\{"\$type":"[^"]*Color","r":2.*"brush":null)"));
  auto read = JsonUtil::FromJson<Paintbox>(json, settings);
  EXPECT_EQ(read.rows["warm"], box.rows["warm"]);
  EXPECT_EQ(read.sample.pixel, box.sample.pixel);
  EXPECT_EQ(JsonUtil::ToJson(box, {}), JsonUtil::ToJson(box));
}

}  // namespace
}  // namespace lumora
