#include <gmock/gmock.h>

#include "engine/draw/camera.h"
#include "framework/profile/player_profile_manager.h"
#include "story/groundwork/serialization.h"
#include "story/map/storage/storage_service.h"
#include "story/map/storage/story_records.h"
#include "story/missions/progress/story_progress.h"
#include "story/testing.h"

namespace lumora {
namespace {

// With the game's own profile, and its files.
struct SavedProgress : ::testing::Test {
  SavedProgress() {
    log::SetPrinting(false);
    container->Bind<ClassTable>().ToSelf().Single();
    container->Get<ClassTable>()->Add<StoryProgressPlayerProfile>();
    phone.makeProfile = [this] { return (profile = container->Make<PlayerProfileManager>())->GetInstance(); };
    Restart();
  }
  ~SavedProgress() override { log::SetPrinting(true); }
  void Restart() {
    if (progress) phone.Wait(0.2);
    phone.Kill();
    phone.Start();
    progress.emplace(profile);
  }

  const std::shared_ptr<Container> container = Container::New();
  TestDevice phone;
  std::shared_ptr<IPlayerProfileManager> profile;
  std::optional<StoryProgress> progress;
  const DateTime monday{2030, 1, 7, 8, 0, 0, 0, DateTime::Kind::Utc}, tuesday = monday + std::chrono::hours(24);
};

TEST_F(SavedProgress, EverythingComesBackAfterARestart) {
  for (const DateTime time : {monday, tuesday}) {
    for (const char* id : {"m", ""}) {
      progress->SetAvailableMissionId(id, time);
      progress->AddCompletedMissionId(id, time);
    }
  }
  progress->AddNpc({"Garden", "Ada", {1, 2, 0}, 90, 7});
  progress->UpdateNpcPosition("Garden", "Ada", {4.5f, 6, 0}, FloorLevel::SecondFloor, 180, false);
  World map;
  Object& eye = map.Create("Camera");
  eye.Add<Camera>();
  eye.Add<CameraController>();
  CameraManager camera(map, nullptr);
  camera.SetCameraPosition({1, -2});
  camera.SetCameraOrthographicSize(3.5f);
  progress->SaveCamera("Garden", &camera);
  camera.SetCameraPosition({});
  camera.SetCameraOrthographicSize(5);
  progress->Save();
  Restart();

  EXPECT_THAT(progress->GetAllCompletedMissions(), ::testing::ElementsAre("m"));
  EXPECT_EQ(progress->GetCompleteCount("m"), 2);
  EXPECT_EQ(progress->GetFirstAvailableTime("m").ToUtc(), monday);
  EXPECT_EQ(progress->GetLastCompleteTime("m").ToUtc(), tuesday);
  EXPECT_EQ(progress->GetFirstAvailableTime(""), DateTime());
  EXPECT_EQ(StoryProgress::GetUTCTime(DateTime(1970, 1, 1, 0, 0, 10)), 10);
  std::string ada;
  JsonWriter out(ada);
  FieldTraits<NpcModelEntity>::Write(progress->GetNpc("Garden", "Ada").value(), out);
  EXPECT_EQ(ada, R"({"SceneName":"Garden","NpcID":"Ada","SpawnPosition":[4.5,6.0,0.0],"SpawnRotation":180.0,)"
                 R"("CustomAnimation":7,"FlorLevel":3})");
  progress->LoadCamera("Attic", &camera);
  EXPECT_EQ(camera.GetCameraOrthographicSize(), 5);
  progress->LoadCamera("Garden", &camera);
  EXPECT_EQ(camera.GetCameraPosition(), Vec3(1, -2));
  EXPECT_EQ(camera.GetCameraOrthographicSize(), 3.5f);

  camera.SetCameraOrthographicSize(0);
  progress->SaveCamera("Garden", &camera);
  camera.SetCameraOrthographicSize(5);
  progress->LoadCamera("Garden", &camera);
  EXPECT_EQ(camera.GetCameraOrthographicSize(), 5);
}

TEST_F(SavedProgress, APersonIsOnceOnEachMapAndUnsavedChangesCanBeDropped) {
  const log::Errors errors;
  for (const char* scene : {"Garden", "Attic", "Garden"}) progress->AddNpc({scene, "Ada"});
  progress->UpdateNpcCustomAnimation("Attic", "Ada", 3);
  progress->UpdateNpcCustomAnimation("Attic", "Bo", 3);
  EXPECT_THAT(errors, ::testing::ElementsAre("Npc with id Ada is already added for scene Garden reject adding",
                                             "Can't find npc to UpdateAnimation with id: Bo and scene Attic"));
  progress->Save();

  progress->UpdateNpcPosition("Attic", "Ada", {}, FloorLevel::Main, 0, true);
  progress->RemoveNpc("Garden", "Ada");
  EXPECT_EQ(progress->GetAllNpcModelsPerScene("Attic").at(0).CustomAnimation, 0);
  EXPECT_FALSE(progress->HasNpc("Garden", "Ada"));
  progress->RestoreFromBackup();
  EXPECT_EQ(progress->GetNpc("Attic", "Ada")->CustomAnimation, 3);
  EXPECT_TRUE(progress->HasNpc("Garden", "Ada"));
}

TEST_F(SavedProgress, WhatAMissionChangesComesIntoTheProfileOnlyWithItsEnd) {
  const auto story = [&] {
    std::string text;
    for (const std::string& mission : progress->GetAllCompletedMissions()) text += mission + ' ';
    for (const NpcModelEntity& npc : progress->GetAllNpcModelsPerScene("Garden"))
      text += npc.NpcID + std::to_string(npc.SpawnPosition.x).substr(0, 1);
    return text;
  };
  for (const char* name : {"Ada", "Bo"}) progress->AddNpc({"Garden", name, {1, 2}});
  const std::string before = "Ada1Bo1", after = "answer Ada3Cy5";
  const std::tuple<const char*, std::function<void()>, std::string> endings[] = {
      {"is left", [] {}, before},
      {"is broken off", [&] { progress->DropChanges(); }, before},
      {"ends", [&] { progress->KeepChanges(); }, after}};
  for (const auto& [name, end, left] : endings) {
    SCOPED_TRACE(name);
    progress->HoldChanges();
    progress->RemoveNpc("Garden", "Bo");
    progress->AddNpc({"Garden", "Cy", {5, 5}});
    progress->UpdateNpcPosition("Garden", "Ada", {3, 3}, FloorLevel::Main, 0, true);
    progress->AddCompletedMissionId("answer", monday);
    profile->GetOrEmpty<StoryProgressPlayerProfile>()->CompletedChoices = {name};  // somebody else's change
    EXPECT_EQ(story(), after);
    end();
    progress->Save();
    Restart();
    EXPECT_EQ(story(), left);
    EXPECT_THAT(profile->GetOrEmpty<StoryProgressPlayerProfile>()->CompletedChoices, ::testing::ElementsAre(name));
  }
}

TEST(StoryRecords, EachChangeOfAPersonSavesTheStoriesThatItReaches) {
  struct Witness : ISerializationService {
    std::string Pack(std::string text) const override {
      const Json json = Json::Parse(text);
      saves += json.At("StoryID").Text() + std::to_string(json.At("NpcsModels").Items().size()) + ' ';
      return text;
    }
    std::string Unpack(const std::string& text) const override { return text; }
    mutable std::string saves;
  };
  const TestDataFolder folder;
  World world;
  const auto storage = std::make_shared<Witness>();
  NpcProgressManager people(std::make_shared<StorageService>(world, nullptr, nullptr, storage));
  people.AddProgressData({{"a"}, {"b"}, {"c"}});
  for (const char* story : {"a", "a", "b", "unknown"}) people.AddNpc(story, "Ada", {1, 1, 0}, 0);
  people.UpdateNpcPosition("Ada", {2, 3, 0}, 90);
  people.UpdateNpcCustomAnimation("Ada", 4);
  for (const char* story : {"a", "c"}) people.RemoveNpc(story, "Ada");
  EXPECT_EQ(storage->saves, "a1 b1 a1 b1 a1 b1 a0 ");
  EXPECT_EQ(people.GetAvailableNpc("b").at(0).SpawnPosition, Vector3IntForSerialisation({2, 3, 0}));
  EXPECT_EQ(people.GetAllAvailableNpc().at("b").at(0).customAnimation, 4);

  for (const bool isActive : {false, true}) people.GetStoryData("b")->TryToAddBehavior({"wave", isActive, "Ada"});
  ASSERT_EQ(people.GetProgressData()[1].BehaviorActivity.size(), 1u);
  EXPECT_TRUE(people.GetProgressData()[1].BehaviorActivity[0].IsActive);

  people.GetStoryData("c")->AvailableMissions = {{"c", "one", "m"}};
  EXPECT_TRUE(people.HasStories());
  EXPECT_FALSE(people.GetStoryData("c")->RemoveCompletedMission("two", "m"));
  EXPECT_TRUE(people.GetStoryData("c")->RemoveCompletedMission("one", "m"));
  EXPECT_FALSE(people.HasStories());
}

}  // namespace
}  // namespace lumora
