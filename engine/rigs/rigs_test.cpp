/*
 * Opens a small chest rig as test content and checks what is drawn, which animations complete and
 * which mistakes are told. The fixture clones a RigPlayer from the opened template, Wait() moves
 * game time in fixed steps, and Lid() draws anew on each call, so it also shows changes made
 * without a step. PlayCounted() gathers the names of completed animations in `completed`. The last
 * test does without the fixture and opens altered texts of the rig, each in a fresh world.
 */
#include <gmock/gmock.h>

#include "base/log.h"
#include "engine/assets/test_content.h"
#include "engine/rigs/rig_player.h"

namespace lumora {
namespace {

// The content check below expects messages at the lines of this text, so moving a line break here
// shifts its numbers. At rest the lid's bone stands at (1, 0) + (0, 1) = (1, 1), which scale 2
// brings to (2, 2).
constexpr std::string_view ChestRig = R"({"class": "Rig", "scale": 2,
  "bones": {"Box": {"position": [1, 0]}, "Lid": {"parent": "Box", "position": [0, 1]}},
  "slots": {"lid": {"bone": "Lid", "attachment": "shut"}, "flag": {"bone": "Box", "color": "#ff0000"}},
  "skins": {"default": {"lid": {"shut": "wood", "ajar": {"sprite": "iron", "position": [1, 0]}},
    "flag": {"up": {"sprite": "wood", "points": [[0, 0], [9, 0], [0, 1]], "uvs": [[0, 0], [1, 0], [0, 1]], "triangles": [0, 1, 2]}}},
    "new": {"lid": {"shut": "iron"}}},
  "animations": {
    "lift": {"bones": {"Lid": {"y": [[0, 0, "Linear"], [1, 1]]}}},
    "turn": {"bones": {"Box": {"rotation": [[0, 90]]}}, "length": 0.5,
      "slots": {"lid": {"attachment": [[0.2, "ajar"], [0.4, null]]}, "flag": {"attachment": [[0.4, "up"]], "alpha": [[0, 0.2]]}}}}})";

// Returns what the content check tells, empty when nothing is wrong. `player` is pasted into the
// component's JSON behind its rig, so it must be a list of fields without braces.
std::string OpenChest(World& world, std::string rig,
                      const std::string& player = R"("animation": "lift", "loop": true)") {
  const std::string picture = Texture(100, 100).EncodePng();
  return OpenTestContent(world,
                         {{"rig.json", rig},
                          {"wood.png", picture},
                          {"iron.png", picture},
                          {"thing.json", R"({"components": [{"class": "RigPlayer", "rig": "rig", )" + player + "}]}"}});
}

struct Rigs : testing::Test {
  Rigs() {
    // The template can be loaded only once the content is open.
    EXPECT_EQ(OpenChest(world, std::string(ChestRig)), "");
    chest = world.Clone(assets.Load<Template>("thing")->Top()).Get<RigPlayer>();
  }
  void Wait(double seconds) {
    // A sixteenth is exact in binary, so the steps add up without rounding and an end at 0.5
    // seconds falls exactly on the eighth step.
    for (long i = std::lround(seconds * 16); i > 0; --i) world.Step(1.0 / 16);
  }
  // The picture of the lid and its middle.
  std::string Lid() {
    list.Clear();
    chest->GetRenderer().Draw(list);
    // A sprite gives four corners, while the flag is a mesh of three points, so the flag alone
    // counts as "none".
    if (list.Vertices().size() < 4) return "none";
    // Corners 0 and 2 lie opposite each other, so their mean is the middle even when the bone is
    // turned.
    const Vec3 middle = (list.Vertices()[0].position + list.Vertices()[2].position) / 2;
    // Adding 0.0 turns a rounded -0.0 into 0.0, which would otherwise be written with its sign.
    const auto text = [](float at) { return Json(std::round(at * 100.0) / 100 + 0.0).Write(); };
    return list.Batches()[0].texture->name + ' ' + text(middle.x) + ' ' + text(middle.y);
  }
  std::shared_ptr<RigEntry> PlayCounted(int track, const std::string& name, bool loops = false) {
    const auto entry = chest->Play(track, name, loops);
    entry->completed.On([this](RigEntry& ended) { completed.push_back(ended.animation); }).Forever();
    return entry;
  }

  World world;
  // Taken from `world`, so it must be declared after it.
  Assets& assets = world.Use<Assets>();
  Ref<RigPlayer> chest;
  DrawList list;
  std::vector<std::string> completed;
};

TEST_F(Rigs, TheTemplatesAnimationLoopsFromTheStart) {
  EXPECT_EQ(Lid(), "wood 2.0 2.0");
  EXPECT_EQ(chest->GetRenderer().Bounds(), (Rect{1, 1, 2, 2}));
  // One loop lasts a second, so this stands at 0.25: the lid's y is (1 + 0.25) * 2 = 2.5.
  Wait(1.25);
  EXPECT_EQ(Lid(), "wood 2.0 2.5");
  chest->Owner().SetLocalScale({-1, 1, 1});
  EXPECT_EQ(Lid(), "wood -2.0 2.5");
}

TEST_F(Rigs, BonesCarryTheirChildrenAndSlotsChangeWhatTheyShow) {
  chest->skin = "new";
  chest->Play(0, "turn");
  // Box's quarter turn swings the lid's offset from (0, 1) to (-1, 0), which puts it at the
  // origin.
  EXPECT_EQ(Lid(), "iron 0.0 0.0");
  Wait(0.25);
  // The skin "new" has no "ajar". That attachment's own offset (1, 0) turns to (0, 1), doubled to
  // 2.
  EXPECT_EQ(Lid(), "iron 0.0 2.0");  // of the default skin
  Wait(0.25);
  EXPECT_EQ(Lid(), "none");
  ASSERT_EQ(list.Vertices().size(), 3u);
  // The key's alpha of 0.2 gives 0.2 * 255 = 51, and the red is the slot's own colour.
  EXPECT_EQ(list.Vertices()[1].color, (Pixel{255, 0, 0, 51}));
  // The turn lays the flag's 9 units upright, and scale 2 makes them 18.
  EXPECT_NEAR(chest->GetRenderer().Bounds().height, 18, 1e-4);
}

TEST_F(Rigs, OnlyWhatReachesItsEndWithoutALoopCompletesAndOnlyOnce) {
  const auto replaced = PlayCounted(0, "turn");
  PlayCounted(0, "lift")->timeScale = 2;
  PlayCounted(1, "turn", true);
  // At double speed "lift" stands at 0.875 here; the next step brings it to its end at 1.
  Wait(7.0 / 16);
  EXPECT_THAT(completed, testing::IsEmpty());
  Wait(1.0 / 16);
  EXPECT_THAT(completed, testing::ElementsAre("lift"));
  Wait(3);
  EXPECT_EQ(completed.size(), 1u);
}

TEST_F(Rigs, ADelayRunsOutWhileTheRendererIsOff) {
  chest->GetRenderer().SetEnabled(false);
  const auto entry = chest->Play(0, "turn");
  entry->delay = 0.4f;
  Wait(0.25);
  EXPECT_EQ(Lid(), "wood 2.0 2.0");
  // The delay ends within a step and the rest of that step already counts: 0.5 - 0.4 leaves a time
  // of 0.1.
  Wait(0.25);
  EXPECT_EQ(entry->delay, 0);
  EXPECT_NEAR(entry->time, 0.1f, 1e-5);
}

TEST_F(Rigs, AnAnimationTurnsBackAtOnceAndRestsAtItsStart) {
  const auto entry = PlayCounted(0, "lift");
  Wait(3);
  entry->timeScale = -0.5f;
  Wait(0.5);
  // Half a second at -0.5 takes the time from 1 to 0.75, hence (1 + 0.75) * 2 = 3.5. Arriving at
  // the start later does not count as completing.
  EXPECT_EQ(Lid(), "wood 2.0 3.5");
  Wait(3);
  EXPECT_EQ(Lid(), "wood 2.0 2.0");
  EXPECT_EQ(completed.size(), 1u);
  entry->time = 0.1f;
  EXPECT_EQ(Lid(), "wood 2.0 2.2");
}

TEST_F(Rigs, TracksLieOverEachOtherAndTheLastPictureStays) {
  chest->Play(0, "lift")->time = 1;
  const auto upper = chest->Play(1, "lift");
  upper->alpha = 0.25f;
  // The lower track has the lid at 2 and the upper one at 1, so a quarter of the upper gives 1.75,
  // doubled to 3.5.
  EXPECT_EQ(Lid(), "wood 2.0 3.5");
  chest->ClearTrack(1);
  chest->ClearTrack(0);
  EXPECT_EQ(chest->Current(0), nullptr);
  EXPECT_EQ(Lid(), "wood 2.0 4.0");
  // Setting the same rig again changes nothing; only another one, even an equal copy, goes back to
  // rest.
  chest->SetRig(chest->GetRig());
  EXPECT_EQ(Lid(), "wood 2.0 4.0");
  chest->SetRig(chest->GetRig()->Copy());
  EXPECT_EQ(Lid(), "wood 2.0 2.0");
}

TEST_F(Rigs, AHandlerMayClearOrDestroyThePlayer) {
  // Clearing must come first, since the second round leaves no player. Both tracks would end in
  // the same step, so an empty `completed` shows that the handler on track 0 also stopped track 1.
  for (const bool destroys : {false, true}) {
    const auto first = chest->Play(0, "turn");
    first->completed.On([&](RigEntry&) { destroys ? world.DestroyNow(chest->Owner()) : chest->ClearTracks(); })
        .Forever();
    PlayCounted(1, "turn");
    Wait(1);
  }
  EXPECT_FALSE(chest);
  EXPECT_THAT(completed, testing::IsEmpty());
}

TEST_F(Rigs, AnUnknownAnimationIsLoggedAndCompletes) {
  std::vector<std::string> errors;
  const Subscription listening = log::OnMainThread([&](const log::Line& line) { errors.push_back(line.text); });
  log::SetPrinting(false);
  PlayCounted(0, "dance");
  Wait(0.125);
  log::SetPrinting(true);
  EXPECT_THAT(completed, testing::ElementsAre("dance"));
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("no animation \"dance\"")));
}

TEST_F(Rigs, ACopyIsDressedByItself) {
  const std::shared_ptr<Rig> plain = chest->GetRig(), dressed = plain->Copy();
  RigAttachment& lid = *dressed->FindAttachment("default", "lid", "shut");
  // The sprite is 50 pixels, half a unit, with its pivot in the corner, so its middle is at (1 +
  // 0.25) * 2 = 2.5.
  lid.sprite = std::make_shared<Sprite>(assets.Load<Texture>("iron"), Rect{0, 0, 50, 50}, Vec2{0, 0});
  lid.material = std::make_shared<Material>();
  lid.material->shader = "Fill";
  EXPECT_EQ(Lid(), "wood 2.0 2.0");
  chest->SetRig(dressed);
  EXPECT_EQ(Lid(), "iron 2.5 2.5");
  EXPECT_EQ(list.Batches()[0].material, lid.material.get());
  const auto other = chest->GetRenderer().slotMaterials["lid"] = lid.material->Copy();
  // Called only to fill `list` anew with the slot's material, which goes before the attachment's.
  Lid();
  EXPECT_EQ(list.Batches()[0].material, other.get());
}

TEST(RigDocuments, TheContentCheckTellsMistakesWithTheirLine) {
  const struct {
    std::string right, wrong, told;
  } cases[] = {
      {R"("parent": "Box")", R"("parent": "Bx")", "2: there is no bone \"Bx\""},
      {R"("parent": "Box")", R"("parent": "Lid")", "2: a bone stands after its parent"},
      {R"("bone": "Lid")", R"("bone": "Top")", "3: there is no bone \"Top\""},
      {R"("attachment": "shut")", R"("attachment": "up")", "3: no skin has an attachment \"up\""},
      {R"("shut": "wood")", R"("shut": "gold")", "4: "},
      {R"("sprite": "iron", )", "", "4: an attachment needs a sprite"},
      {"[0, 1, 2]", "[0, 1, 3]", "5: there is no such point"},
      {"[0, 1, 2]", "[0, 1]", "5: triangles have three"},
      {"[1, 0], [0, 1]], \"tri", "[1, 0]], \"tri", "5: an attachment has as many uvs"},
      {R"("new": {"lid")", R"("new": {"cap")", "6: there is no slot \"cap\""},
      {R"({"Lid": {"y")", R"({"Leg": {"y")", "8: there is no bone \"Leg\""},
      {R"({"y")", R"({"z")", "8: "},
      {"0.5,", "-1,", "9: a length is not negative"},
      {R"([0.2, "ajar"])", R"([0.2, "wide"])", "10: no skin has an attachment \"wide\""},
      {R"([0.2, "ajar"])", R"([0.6, "ajar"])", "10: the times of keys must rise"},
      {R"("flag": {"att)", R"("flap": {"att)", "10: there is no slot \"flap\""},
  };
  for (const auto& [right, wrong, told] : cases) {
    std::string rig(ChestRig);
    World world;
    // Only the first place where `right` occurs is replaced, so it must be long enough to hit the
    // line that `told` names.
    EXPECT_THAT(OpenChest(world, rig.replace(rig.find(right), right.size(), wrong)),
                testing::HasSubstr("rig.json:" + told));
  }
  World world;
  EXPECT_EQ(OpenChest(world, std::string(ChestRig), R"("skin": "old", "animation": "fly")"),
            "thing.json:1: rig has no skin \"old\"\nthing.json:1: rig has no animation \"fly\"\n");
}

}  // namespace
}  // namespace lumora
