/*
 * Checks meshes from the outside, through small documents given as text. One test clones a posed
 * figure, draws its skin and looks at the vertices; one compares what the content check tells
 * about broken documents; one counts how often the text of a mesh is fetched. All of them use
 * ArmMesh, and the first two hang it on an object from FigureWith.
 */
#include "engine/draw/mesh.h"

#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "engine/assets/test_content.h"

namespace lumora {
namespace {

// The second triangle is listed backwards, yet the drawing test expects point 0 as the part's
// first vertex: vertices follow the points, not the triangles.
constexpr const char* ArmMesh = R"({"class": "Mesh", "parts": [
  {"points": [0, 0, 0, 1, 0, 0, 0, 1, 0], "uvs": [0, 0, 1, 0, 0, 1], "triangles": [0, 1, 2]},
  {"bone": "Hand", "color": "#ff0000", "outline": "#000080", "triangles": [2, 1, 0],
   "points": [1, 0, 0, 0, 1, 0, 0, 0, -1], "normals": [1, 0, 0, 0, 1, 0, 0, 0, -1]}]})";

// Any name but "Hand" leaves the second part of ArmMesh without its bone.
std::string FigureWith(const std::string& bone) {
  return R"({"name": "Figure", "components": [{"class": "SortingGroup"}], "children": [
    {"name": "Skin", "components": [{"class": "MeshRenderer", "mesh": "arm", "outlineWidth": 0.5}]},
    {"name": "Arm", "children": [{"name": ")" +
         bone + R"(", "position": [10, 0, 0], "rotation": [0, 0, 90]}]}]})";
}

TEST(Meshes, PartsFollowTheirBonesWithTheirLightAndOutline) {
  World world;
  ASSERT_EQ(OpenTestContent(world, {{"arm.mesh", ArmMesh}, {"figure.json", FigureWith("Hand")}}), "");
  auto& skin = *world.Clone(world.Use<Assets>().Load<Template>("figure")->Top()).InChildren<MeshRenderer>();
  skin.sprite = std::make_shared<Sprite>(std::make_shared<Texture>(8, 8), Rect{4, 0, 4, 4});
  DrawList list;
  skin.Draw(list);

  const std::span<const Vertex> corners = list.Vertices();
  // Three for the plain part, then three for the surface of the second part and three for its
  // outline.
  ASSERT_EQ(corners.size(), 9u);
  EXPECT_EQ(corners[1], (Vertex{{1, 0}, {1, 0}}));
  const Vertex &tip = corners[3], &rim = corners[6];
  // The point (1, 0) becomes (0, 1) by the bone's quarter turn, and (10, 1) by its position.
  EXPECT_LT((tip.position - Vec3(10, 1)).Length(), 1e-5f);
  // The sprite covers 0.5 to 1 across the texture and 0 to 0.5 upwards, so the top of the ball is
  // at the middle, 0.75, and just below 0.5.
  EXPECT_LT((tip.uv - Vec2{0.75f, 0.49f}).Length(), 1e-5f);  // it faces up now
  EXPECT_EQ(tip.color, (Pixel{255, 0, 0, 255}));
  // The outline width of 0.5 is added along the normal, which points up after the turn: 1 + 0.5.
  EXPECT_LT((rim.position.XY() - Vec2{10, 1.5f}).Length(), 1e-5f);
  // A larger z is farther away, so the surface hides all of the outline but its rim.
  EXPECT_GT(rim.position.z, tip.position.z);
  EXPECT_EQ(rim.color, (Pixel{0, 0, 128, 255}));
  for (const Vertex& corner : corners) EXPECT_TRUE(skin.Bounds().Contains(corner.position.XY()));
}

TEST(Meshes, TheContentCheckTellsMistakesWithTheirLine) {
  const std::pair<std::string, std::string> cases[] = {
      {R"("points": [0, 0], "triangles": [0, 0, 0])", "2: points have three"},
      {R"("points": [0, 0, 0], "triangles": [0, 0])", "2: triangles have three"},
      {"\"points\": [0, 0, 0], \"triangles\": [0, 0,\n1]", "3: there is no such point"},
      {R"("points": [0, 0, 0], "triangles": [0, 0, 0], "normals": [1])", "2: each point has one normal"},
      {R"("points": [0, 0, 0], "triangles": [0, 0, 0], "uvs": [1])", "2: each point has two"},
      {R"("points": [0, 0, 0], "triangles": [0, 0, 0], "outline": "#000")", "2: an outline needs normals"},
  };
  for (const std::string file : {"m.json", "m.mesh"})
    for (const auto& [part, told] : cases) {
      World world;
      EXPECT_THAT(OpenTestContent(world, {{file, "{\"class\": \"Mesh\", \"parts\": [\n{" + part + "}]}"}}),
                  testing::StartsWith(file + ':' + told));
    }
  World world;
  EXPECT_EQ(OpenTestContent(world, {{"arm.json", ArmMesh}, {"figure.json", FigureWith("Paw")}}),
            "figure.json:2: there is no object for the bone \"Hand\" of arm\n");
}

TEST(Meshes, AFileIsReadWhenSomebodyFirstLooksAtItAndShowsNothingWhenItIsBroken) {
  int reads = 0;
  // The text is copied into the inner function, which outlives this call; only the counter is
  // shared.
  const auto later = [&](std::string text) { return Mesh::ReadLater([&reads, text] { return ++reads, text; }); };
  const auto arm = later(ArmMesh), broken = later("{\n\"parts\": 1}");
  EXPECT_EQ(reads, 0);
  const log::Recorder errors;
  // The second round must add neither a read nor a log entry, for the broken mesh as little as for
  // the good one.
  for (int i = 0; i < 2; ++i) {
    EXPECT_EQ(arm->Parts().size(), 2u);
    EXPECT_TRUE(broken->Parts().empty());
  }
  EXPECT_EQ(reads, 2);
  EXPECT_EQ(errors.Text(), "Cannot load the mesh \"\": line 2, column 10: expected a list, found a number\n");
  // Parts() logs the error and goes on with an empty list, while Complete() passes it to the
  // caller.
  EXPECT_THROW(broken->Complete(), JsonError);
}

}  // namespace
}  // namespace lumora
