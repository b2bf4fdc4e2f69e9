#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/files.h"
#include "base/log.h"
#include "sdk/content/qv_config.h"
#include "sdk/core/api_controller.h"
#include "sdk/session/qv_traits.h"

namespace lumora {
namespace {

struct Profile : IPlayerProfile {
  OrderedMap<std::string, int> parts;
  int level = 0;
  void Describe(Fields& fields) override {
    fields("parts", parts, Marks::ExpandDictionary);
    fields("level", level, Marks::NotSaved);
  }
  bool Merge(IPlayerProfile&) override { return false; }
};

class Sdk : public testing::Test {
 protected:
  void SetUp() override {
    folder = testing::TempDir() + "lumora_sdk_test";
    std::filesystem::remove_all(folder);
    log::SetPrinting(false);
  }
  void TearDown() override {
    std::filesystem::remove_all(folder);
    log::SetPrinting(true);
  }
  std::shared_ptr<Profile> Load() {
    ApiController::Current()->Init(profile = std::make_shared<Profile>());
    return profile;
  }
  std::filesystem::path folder;
  std::shared_ptr<Profile> profile;
};

TEST_F(Sdk, KeepsTheProfileBetweenRuns) {
  {
    ApiController sdk(folder);
    Load()->parts = {{"Zembla Lives", 3}, {"Audio", 1}};
    profile->level = 7;
    QVApi::SaveData();
  }
  ApiController sdk(folder);
  EXPECT_EQ(Load()->parts, (OrderedMap<std::string, int>{{"Zembla Lives", 3}, {"Audio", 1}}));
  EXPECT_EQ(profile->level, 7);
  EXPECT_THAT(*ReadFile(folder / "player_profile.json"), testing::HasSubstr(R"("$ed.parts.Zembla Lives":3)"));
}

TEST_F(Sdk, KeepsAnUnreadableProfileAside) {
  ASSERT_TRUE(WriteFile(folder / "player_profile.json", "{\"$ed.parts.a\": 3"));
  ApiController sdk(folder);
  Load();
  QVApi::SaveData();
  std::vector<std::string> kept;
  for (const auto& file : std::filesystem::directory_iterator(folder))
    if (file.path().filename() != "player_profile.json") kept.push_back(*ReadFile(file));
  EXPECT_THAT(kept, testing::ElementsAre("{\"$ed.parts.a\": 3"));
}

TEST_F(Sdk, AnswersOnlyOnceInitialised) {
  EXPECT_THROW(QVApi::Init(std::make_shared<Profile>(), {}), std::logic_error);
  ApiController sdk(folder, Json::Parse(R"({"a": {"text": "x", "b": {"n": 1}, "c": {}}})"));
  int calls = 0;
  QVApi::Login([&] { ++calls; });
  EXPECT_FALSE(QVConfig::TryGetNode("a"));
  EXPECT_EQ(QVTime::ReliableUtcNow().Ticks(), 0);
  EXPECT_EQ(calls, 0);

  QVApi::Init(std::make_shared<Profile>(), [&] { ++calls; });
  QVApi::Login([&] { ++calls; });
  EXPECT_EQ(calls, 2);
  const auto node = QVConfig::TryGetNode("a");
  ASSERT_TRUE(node);
  EXPECT_EQ(node->TryGetString("text"), "x");
  EXPECT_EQ(node->TryGetString("b.n"), std::nullopt);
  EXPECT_EQ(node->Groups().size(), 2u);
  EXPECT_EQ(QVConfig::TryGetNode("a.b")->Name(), "b");
  EXPECT_FALSE(QVConfig::TryGetNode("a.text"));

  EXPECT_EQ(QVTraitsGenerated::Engagement::TotalGamesPlayed.Get(), std::nullopt);
  QVTraitsGenerated::Engagement::TotalGamesPlayed.Set(4);
  EXPECT_EQ(QVTraitsGenerated::Engagement::TotalGamesPlayed.Get(), 4);
}

}  // namespace
}  // namespace lumora
