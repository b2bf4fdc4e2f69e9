/*
 * Expands small maps from text and checks both the facts returned and the documents made. The
 * tests start from Cottage and swap a piece of its text, so they depend on its exact wording: a
 * change there can leave a Replace with nothing to find. Expand writes the text into a test folder
 * and draws on the real art under "content", whose things and looks the expectations name.
 */
#include "tools/story/maps/map_source.h"

#include <gmock/gmock.h>

#include "base/files.h"
#include "base/text.h"
#include "sdk/testing.h"
#include "tools/art/studio.h"

namespace lumora::tale {
namespace {

using testing::HasSubstr;

// A hall that a wall with a door divides, a closet without a door, and a loft.
constexpr const char* Cottage = R"({"scene": "Cottage", "background": "#000", "entrance": [0, 0],
    "camera": {"at": [0, 0], "zoom": [3, 6], "bounds": [-20, -20, 40, 40]}, "ground": [["lawn", 0, 0, 9, 9]],
    "rooms": {"hall": {"area": [0, 0, 3, 8]}, "closet": {"area": [5, 0, 2, 2], "locked": true},
              "loft": {"area": [10, 10, 2, 2], "floor": "SecondFloor"}},
    "objects": {"wall": {"thing": "wall/worn", "kind": "wall", "at": [0, 2], "repeat": [2, 1, 0]},
                "door": {"thing": "doorway", "kind": "door", "at": [2, 2]},
                "stairs": {"thing": "stairs", "kind": "stairs", "at": [0, 4], "way": [[0.5, 3.5], [10.5, 10.5]]},
                "lamp": {"thing": "lamp", "at": [2, 7], "tag": "lamps"}}})";

// Each Expand empties `made` first, so a test may expand twice, and Made then reads from the last
// map.
struct MapSource : testing::Test {
  MapFacts Expand(const std::string& text) {
    // Static, so that the art is read once for all the tests.
    static const art::Catalogue catalogue("content");
    made = {};
    WriteFile(folder.path / "map.json", text);
    return ExpandMap(folder.path / "map.json", catalogue.things, made);
  }

  // `at` throws for a name that was not made, so asking for a document also checks that it exists.
  std::string Made(const std::string& name) const { return made.texts.at("resources/maps/Cottage/" + name + ".json"); }

  const TestFolder folder;
  MadeFiles made;
};

// The wall fills [0, 2] and [1, 2] and the door [2, 2], which closes the hall's three columns but
// for the door. With a wall in the door's place, nobody who enters at [0, 0] gets to [2.5, 5]. The
// loft touches no other room, so people can come there by the stairs alone.
TEST_F(MapSource, PeopleGetThroughDoorsAndUpTheStairsAndNowhereElse) {
  const MapFacts map = Expand(Cottage);
  EXPECT_TRUE(map.canBeReached({2.5, 5}));
  EXPECT_TRUE(map.canBeReached({11, 11}));
  EXPECT_EQ(map.floorAt({11, 11}), "SecondFloor");
  EXPECT_FALSE(map.canBeReached({1.5, 2.5}));  // the wall's second piece
  EXPECT_FALSE(map.canBeReached({5, 1}));
  EXPECT_FALSE(Expand(Replace(Cottage, R"("kind": "door")", R"("kind": "wall")")).canBeReached({2.5, 5}));
}

TEST_F(MapSource, ARigOfTheMapShowsThePictureOfEachLookThatNamesIt) {
  // Both looks name the same rig, yet each gets a document of its own in which "@look" has become
  // its picture. The halo is plain text and stays as written.
  Expand(Replace(Cottage, R"("tag": "lamps"}})", R"("rigs": {"pleated": "sway", "moons": "sway"}}},
      "rigs": {"sway": {"skins": {"default": {"all": {"own": {"sprite": "@look"}, "halo": "art/fx/halo"}}}}})"));
  EXPECT_THAT(Made("lamp_pleated"), testing::AllOf(HasSubstr("lamp/pleated"), HasSubstr("art/fx/halo")));
  EXPECT_THAT(Made("lamp_moons"), HasSubstr("lamp/moons"));
}

TEST_F(MapSource, AModelHasABodyForEachLookAndItsLeafTurnsUnlessItIsWorn) {
  const MapFacts map = Expand(Replace(Cottage, R"("tag": "lamps")", R"("kind": "model", "leaf": "mailbox")"));
  EXPECT_EQ(map.objects.at("lamp").offered, 3);
  EXPECT_NE(Made("lamp_pleated_Base"), Made("lamp_moons_Base"));
  EXPECT_THAT(Made("lamp_worn"), testing::Not(HasSubstr("Map/Wind")));
  // With "mailbox/red" the leaf has a single look, which then serves all of the lamp's looks. It
  // is not a worn one, so the leaf turns.
  Expand(Replace(Cottage, R"("tag": "lamps")", R"("kind": "model", "leaf": "mailbox/red")"));
  EXPECT_THAT(Made("lamp_moons"), HasSubstr("Map/Wind"));
}

TEST_F(MapSource, TheDuskOfALockedHouseEndsWithItsFloor) {
  Expand(Cottage);
  EXPECT_THAT(Made("closet"), HasSubstr("lawn"));
  // The boards cover one of the closet's four tiles, and still no lawn may be left.
  Expand(Replace(Cottage, R"("objects": {)", R"("objects": {
      "boards": {"thing": "floor/worn", "kind": "floor", "at": [5, 0], "size": [1, 1]}, )"));
  EXPECT_THAT(Made("closet"), testing::AllOf(HasSubstr("floor/worn"), testing::Not(HasSubstr("lawn"))));
}

TEST_F(MapSource, ABrokenMapIsRefusedAtItsLine) {
  // The places follow from Cottage: x 4 lies between the hall, which ends before 3, and the
  // closet, which begins at 5; a closet moved to x 2 shares the hall's last column. The huge
  // counts must be refused before anything is multiplied or repeated by them.
  const struct {
    const char *from, *to;  // "@" begins line 2, with the mistake
    const char* complaint;
  } cases[] = {
      {R"("thing": "lamp")", R"("thing":@"lump")", R"(no thing "lump")"},
      {R"("wall/worn")", R"(@"wall/new")", R"(no look "new")"},
      {R"({"thing": "lamp", "at": [2, 7])", R"(@{"thing": "lamp", "at": [4, 7])", "outside every room"},
      {R"({"thing": "lamp", "at": [2, 7])", R"(@{"thing": "lamp", "at": [1, 2])", R"(shares a cell with "wall_2")"},
      {R"("kind": "door")", R"("kind":@"gate")", "expected one of"},
      {R"({"area": [5, 0, 2, 2])", R"(@{"area": [2, 0, 2, 2])", R"(overlaps "hall")"},
      {R"("lamps"})", R"("lamps"}, "odd": {"thing": "lamp/worn", "at": [1, 7], "tag":@"lamps"})", "as many looks"},
      {R"("lamp": {)", R"("wall_2":@{)", "used twice"},
      {"[[0.5, 3.5], [10.5, 10.5]]", "[@[0.5, 3.5], [1.5, 7.5]]", "into one of another"},
      {R"("entrance": [0, 0])", R"("entrance":@[0, 2])", "a free cell"},
      {"[2, 1, 0]", "@[2e9, 0, 0]", "from 1 to 200"},
      {R"("tag": "lamps")", R"("size":@[1e5, 1e5])", "from 1 to 200"},
      {R"("ground")", R"("scenery": [["lamp", 0, 0,@[2e9, 1, 0]]], "ground")", "from 1 to 200"},
      {"0, 0, 9, 9]", R"(0, 0, 9, 9,@"SecondFlor"])", "no room lies"},
      {R"("lawn")", R"(@"lamp")", "no floor"},
  };
  for (const auto& [from, to, complaint] : cases) {
    try {
      Expand(Replace(Replace(Replace(Cottage, "\n", ""), from, to), "@", "\n"));
      // Reached when nothing was thrown. It marks the test as failed and names the case, and the
      // loop goes on to the next.
      ADD_FAILURE() << to;
    } catch (const std::runtime_error& error) {
      EXPECT_THAT(error.what(), testing::AllOf(HasSubstr("map.json:2:"), HasSubstr(complaint)));
    }
  }
}

}  // namespace
}  // namespace lumora::tale
