#include <gtest/gtest.h>

#include <algorithm>

#include "base/log_recorder.h"
#include "framework/profile/player_profile_entities_container.h"

namespace lumora {
namespace {

struct CountedPart : BasePlayerProfile {
  int count = 0;
  void Describe(Fields& fields) override { fields("Count", count); }
};
// Hero and Room tell one tale.
struct HeroPart : CountedPart {
  static constexpr NameOf<HeroPart> FullName = "Tests.HeroPart";
  ProfileLine Line() const override { return ProfileLine::Story; }
  bool IsFurtherThan(const BasePlayerProfile& other) const override {
    return count > dynamic_cast<const HeroPart&>(other).count;
  }
  bool Merge(const BasePlayerProfile&) override { return false; }
};
struct RoomPart : CountedPart {
  static constexpr NameOf<RoomPart> FullName = "Tests.RoomPart";
  ProfileLine Line() const override { return ProfileLine::Story; }
  bool Merge(const BasePlayerProfile&) override { return false; }
};
// Holds what was earned on both devices.
struct PursePart : CountedPart {
  static constexpr NameOf<PursePart> FullName = "Tests.PursePart";
  bool Merge(const BasePlayerProfile& other) override { return MergeKnowing(other, PursePart()); }
  bool MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) override {
    const int gain = dynamic_cast<const PursePart&>(other).count - dynamic_cast<const PursePart&>(lastKnown).count;
    return count += gain, gain != 0;
  }
};

constexpr int Missing = -1, Broken = -2;
struct Copy {
  int hero = Missing, room = Missing, purse = Missing;
  bool operator==(const Copy&) const = default;
};

struct ProfileMeeting : testing::Test {
  ProfileMeeting() {
    classes.Add<HeroPart>();
    classes.Add<RoomPart>();
    classes.Add<PursePart>();
  }
  std::shared_ptr<PlayerProfileEntitiesContainer> Made(const Copy& copy) {
    Json parts = Json::Object();
    const auto add = [&](const char* key, int count) {
      if (count == Broken) parts[key] = "torn";
      if (count >= 0) parts[key] = Json::Object({{"Count", count}});
    };
    add("Tests HeroPart", copy.hero);
    add("Tests RoomPart", copy.room);
    add("Tests PursePart", copy.purse);
    auto profile = std::make_shared<PlayerProfileEntitiesContainer>();
    profile->FindPartsAmong(&classes);
    FieldReader reader;
    LayoutOf<PlayerProfileEntitiesContainer>().Read(static_cast<Described*>(profile.get()),
                                                    Json::Object({{"PlayerProfileEntities", parts}}), reader);
    return profile;
  }
  // As it would be saved.
  static Copy Told(const PlayerProfileEntitiesContainer& profile) {
    std::string text;
    JsonWriter out(text);
    LayoutOf<PlayerProfileEntitiesContainer>().Write(static_cast<const Described*>(&profile), out);
    const Json saved = Json::Parse(text);
    const auto count = [&](const char* key) {
      const Json* const part = saved.At("PlayerProfileEntities").Find(key);
      return !part ? Missing : part->IsObject() ? static_cast<int>(part->At("Count").Int()) : Broken;
    };
    return {count("Tests HeroPart"), count("Tests RoomPart"), count("Tests PursePart")};
  }
  ClassTable classes;
};

TEST_F(ProfileMeeting, LeavesOneTale) {
  struct Row {
    const char* moment;
    Copy known, ours, theirs, merged;
    bool isSuccessor = true;
  };
  const Row rows[] = {
      {"nothing has happened", {3, 3, 3}, {3, 3, 3}, {3, 3, 3}, {3, 3, 3}},
      {"only here", {3, 3, 3}, {4, 3, 5}, {3, 3, 3}, {4, 3, 5}},
      {"only there", {3, 3, 3}, {3, 3, 3}, {4, 3, 5}, {4, 3, 5}},
      {"the tale there, the purse here", {3, 3, 3}, {3, 3, 4}, {4, 4, 3}, {4, 4, 4}},
      {"further there; a room here", {3, 3, 3}, {3, 9, 4}, {4, 3, 5}, {4, 3, 6}},
      {"further here; a room there", {3, 3, 3}, {4, 3, 4}, {3, 9, 5}, {4, 3, 6}},
      {"equally far, a room here and one there", {3, 3, 3}, {3, 8, 3}, {3, 9, 3}, {3, 8, 3}},
      {"the player there has begun anew", {3, 3, 3}, {3, 3, 3}, {0, 0, 0}, {0, 0, 0}},

      {"a new install has played a little", {}, {1, 1, 1}, {5, 5, 5}, {5, 5, 6}},
      {"it has a part that the old one lacks", {}, {1, 1, 1}, {5, Missing, Missing}, {5, 0, 1}},
      {"it lacks one", {}, {1, Missing, Missing}, {5, 5, 5}, {5, 5, 5}},
      {"it has got further", {}, {5, 5, 5}, {1, 1, 1}, {5, 5, 6}},
      {"further, and lacks a part", {}, {5, Missing, 5}, {1, 1, 1}, {5, 0, 6}},
      {"it has only looked around", {}, {0, 0, 0}, {5, 5, 5}, {5, 5, 5}},

      {"a guest plays on, and his account has nothing yet", {3, 3, 3}, {4, 3, 5}, {}, {4, 3, 5}},
      {"another identity has got further", {3, 3, 3}, {3, 3, 3}, {5, 5, 5}, {5, 5, 8}, false},
      {"it has not", {3, 3, 3}, {3, 3, 3}, {1, 1, 1}, {3, 3, 4}, false},
      {"it has never begun", {3, 3, 3}, {3, 3, 3}, {0, 0, 0}, {3, 3, 3}, false},

      {"the tale cannot be read here", {3, 3, 3}, {Broken, 4, 4}, {3, 3, 3}, {3, 3, 4}},
      {"none of it can", {3, 3, 3}, {Broken, Broken, Broken}, {3, 3, 3}, {3, 3, 3}},
      {"none there", {3, 3, 3}, {4, 4, 4}, {Broken, Broken, Broken}, {4, 4, 4}},
  };
  log::SetPrinting(false);
  for (const Row& row : rows) {
    const auto ours = Made(row.ours);
    int keptAside = 0;
    ours->keepAside = [&](const std::string&, const Json&) { ++keptAside; };
    ours->MergeKnowing(*Made(row.theirs), {*Made(row.known), row.isSuccessor});
    EXPECT_EQ(Told(*ours), row.merged) << row.moment;
    EXPECT_EQ(keptAside, std::ranges::count(std::vector{row.ours.hero, row.ours.room, row.ours.purse}, Broken));
  }
  log::SetPrinting(true);
}

}  // namespace
}  // namespace lumora
