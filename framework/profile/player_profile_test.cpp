#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log_recorder.h"
#include "framework/profile/player_profile_manager.h"

namespace lumora {
namespace {

struct LivesPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<LivesPlayerProfile> FullName = "Zembla.Modules.Lives.Entities.LivesPlayerProfile";
  int lives = 5;
  void Describe(Fields& fields) override { fields("Lives", lives); }
  bool Merge(const BasePlayerProfile& other) override {
    const int theirs = static_cast<const LivesPlayerProfile&>(other).lives;
    if (theirs < 0) throw std::runtime_error("no such number of lives");
    return theirs > lives && (lives = theirs, true);
  }
};
struct AudioPlayerProfile : BasePlayerProfile {
  int volume = 1;
  void Describe(Fields& fields) override { fields("Volume", volume); }
  bool Merge(const BasePlayerProfile&) override { return false; }
};

class Profile : public testing::Test {
 protected:
  Profile() {
    classes.Add<LivesPlayerProfile>();
    log::SetPrinting(false);
  }
  ~Profile() override { log::SetPrinting(true); }

  std::unique_ptr<PlayerProfileEntitiesContainer> Load(const std::string& parts) {
    auto profile = std::make_unique<PlayerProfileEntitiesContainer>();
    profile->FindPartsAmong(&classes);
    FieldReader reader;
    LayoutOf<PlayerProfileEntitiesContainer>().Read(static_cast<Described*>(profile.get()),
                                                    Json::Parse("{\"PlayerProfileEntities\": " + parts + "}"), reader);
    return profile;
  }
  std::string Saved(const PlayerProfileEntitiesContainer& profile) {
    std::string text;
    JsonWriter out(text);
    LayoutOf<PlayerProfileEntitiesContainer>().Write(static_cast<const Described*>(&profile), out);
    return text;
  }
  // What `ours` knows of the lives after merging `theirs`, and whether it changed.
  std::pair<int, bool> Merged(const std::string& ours, const std::string& theirs) {
    const auto profile = Load(ours), other = Load(theirs);
    const bool changed = profile->Merge(*other);
    return {profile->Get<LivesPlayerProfile>()->lives, changed};
  }
  ClassTable classes;
};

const std::string key = "\"Zembla Modules Lives Entities LivesPlayerProfile\"";

TEST_F(Profile, PartsAreReadWhenAskedForAndStay) {
  const auto profile = Load("{" + key + R"(: {"Lives": 2, "Forgotten": 1}, "Unknown Part": {"x": 1.0}})");
  const auto lives = profile->Get<LivesPlayerProfile>();
  EXPECT_EQ(lives->lives, 2);
  EXPECT_EQ(profile->Get<LivesPlayerProfile>(), lives);
  EXPECT_EQ(profile->Get<AudioPlayerProfile>()->volume, 1);
  EXPECT_THAT(Saved(*profile), testing::HasSubstr("{" + key + R"(:{"Lives":2},"Unknown Part":{"x":1.0},)"));
}

TEST_F(Profile, AnUnreadablePartIsKeptAside) {
  const auto profile = Load("{" + key + R"(: {"Lives": "many"}})");
  std::string kept;
  profile->keepAside = [&](const std::string& key, const Json& json) { kept = key + json.Write(); };
  EXPECT_EQ(profile->Get<LivesPlayerProfile>()->lives, 5);
  EXPECT_EQ(kept, R"(Zembla Modules Lives Entities LivesPlayerProfile{"Lives":"many"})");
  EXPECT_EQ(Load("{" + key + ": null}")->Get<LivesPlayerProfile>(), nullptr);
}

TEST_F(Profile, MergesPartByPart) {
  const auto lives = [](const char* number) { return "{" + key + ": {\"Lives\": " + number + "}}"; };
  using Result = std::pair<int, bool>;
  EXPECT_EQ(Merged(lives("2"), lives("3")), Result(3, true));
  EXPECT_EQ(Merged(lives("2"), lives("1")), Result(2, false));
  EXPECT_EQ(Merged("{}", lives("3")), Result(3, false)) << "a part that is new here is no change";
  EXPECT_EQ(Merged(lives("2"), "{}"), Result(2, false));
  EXPECT_EQ(Merged(lives("2"), lives("-1")), Result(2, false)) << "a rule that throws leaves the part";
  EXPECT_EQ(Merged(lives("2"), "{" + key + ": 7}"), Result(2, false));
  EXPECT_EQ(
      Merged("{\"No Such Class\": {}, " + lives("2").substr(1), "{\"No Such Class\": {}, " + lives("3").substr(1)),
      Result(3, true));

  struct Foreign : PlayerProfileOf<Foreign> {
    bool Merge(IPlayerProfile&) override { return true; }
  } foreign;
  EXPECT_FALSE(Load("{}")->Merge(foreign));
}

TEST(PartsOfTheProfile, MustBeListedByAModule) {
  const log::Recorder silence;
  const log::Errors errors;
  const auto container = Container::New();
  container->Bind<ClassTable>().ToSelf().Single();
  container->Get<ClassTable>()->Add<LivesPlayerProfile>();
  const std::shared_ptr<IPlayerProfileManager> profiles = container->Make<PlayerProfileManager>();
  profiles->GetOrEmpty<LivesPlayerProfile>();
  profiles->GetOrEmpty<AudioPlayerProfile>();
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("AudioPlayerProfile is saved, but no module lists it")));
}

}  // namespace
}  // namespace lumora
