/*
 * Checks the way from written JSON to solids, messages and pixels. A Sketch parses one thing and
 * its parts against a palette of just red and blue, and builds the Thing anew whenever it is read.
 * The Shapes tests look at the geometry, colours and errors that come out; the Things tests paint
 * whole pictures and probe them with Seen at points given in cells.
 */
#include <gmock/gmock.h>

#include "tools/art/thing.h"

namespace lumora::art {
namespace {

// One thing, written in a test.
struct Sketch {
  explicit Sketch(std::string_view text, std::string_view parts = "{}") : source(Source::Parse("things.json", text)) {
    library.AddParts(Source::Parse("parts.json", parts));
  }
  Thing Read() const { return Thing("thing", source.document, source, library); }
  // Looks are numbered as they are written, whether or not one is like a later one.
  Solids SolidsOf(size_t look = 0) const { return Read().SolidsOf(Read().looks[look]); }
  // Ordering only gathers the pictures; the one asked for is painted here. `sprite` has to be the
  // name of a picture that the thing orders.
  Painting Painted(const std::string& sprite) const {
    Product product;
    Read().OrderPictures(product);
    return std::ranges::find(product.pictures, sprite, &Product::Picture::name)->paint();
  }

  Library library{Json::Parse(R"({"red": "#f04030", "blue": "#3080f0"})")};
  Source source;
};

// At a point above the ground, in cells.
Color Seen(const Painting& painting, Vec3 point) {
  // Height moves a point up the picture only, so a point on top of a box and one on the ground
  // behind it can share a pixel.
  const Vec2 at = painting.origin + (CellToWorld(point.XY()) + Vec2{0, point.z * 0.6124f}) * MapPixelsPerUnit;
  const Texture& texture = *painting.texture;
  // Points beyond the texture read as fully transparent, so a test for alpha 0 also holds outside
  // the picture.
  const bool within = Rect{0, 0, float(texture.Width()), float(texture.Height())}.Contains(at);
  return within ? texture.Get(int(at.x), int(at.y)).ToColor() : Color{0, 0, 0, 0};
}

TEST(Shapes, EachFormIsClosedFacesOutwardAndHasItsVolume) {
  // The volumes follow from plain formulas. A "round" of 9 is cut down to half the unit box,
  // leaving a ball of radius 0.5 and Pi / 6. Four sides with radius 0.5 make a square of side 1,
  // as the radius reaches to the flat sides, and height 2 gives 2. The tube is a cylinder of
  // length 3 with half a ball at each end, and the path covers 3 cells at thickness 0.5.
  const std::pair<std::string, float> cases[] = {
      {R"("box": [1, 2, 3, 1, 2, 0.5], "round": 0)", 1},
      {R"("box": [0, 0, 0, 1, 1, 1], "round": 9)", Pi / 6},
      {R"("ball": [1, 1, 1, 0.5, 1, 1.5], "turn": [20, 30, 40])", Pi},
      {R"("cylinder": [1, 0, 0, 0.5, 2], "scale": [2, 1, 1])", Pi},
      {R"("cylinder": [0, 0, 0, 0.5, 2], "sides": 4, "mirror": 3)", 2},
      {R"("lathe": [0, 0, 1], "profile": [[1, 0], [0, 3]])", Pi},
      {R"("tube": [[0, 0, 0], [0, 0, 1], [0, 0, 3]], "radius": 0.5)", Pi * 3 / 4 + Pi / 6},
      {R"("slab": [1, 0.5], "path": "M0 0 L2 0 L2 1 L1 1 L1 2 L0 2 Z")", 1.5f},
      {R"("slab": [1, 0.5], "on": "left", "path": "M0 2 L1 2 L1 1 L2 1 L2 0 L0 0 Z")", 1.5f},
      {R"("slab": [0, 2], "on": "top", "ellipse": [3, 3, 0.5, 1])", Pi}};
  for (const auto& [shape, expected] : cases) {
    SCOPED_TRACE(shape);
    // The last solid is taken, which for "mirror" is the reflected one, so its faces are checked
    // after the flip as well.
    const Form form = Sketch(R"({"shapes": [{"color": "red", )" + shape + "}]}").SolidsOf().back().form;
    float volume = 0;
    Vec3 open;
    for (size_t i = 0; i < form.triangles.size(); i += 3) {
      const auto &a = form.corners[form.triangles[i]], &b = form.corners[form.triangles[i + 1]];
      const Vec3 outward = Cross(b.position - a.position, form.corners[form.triangles[i + 2]].position - a.position);
      // Each triangle spans a tetrahedron with the origin, of a sixth of this product. Faces
      // turned away from the origin add and the others subtract, so a form turned inside out would
      // come out negative.
      volume += Dot(a.position, outward) / 6;
      // The area vectors of a closed surface cancel out; a missing face leaves a remainder.
      open += outward;
      // Corner normals have to agree with the winding. The small negative bound lets triangles
      // without area pass.
      ASSERT_GT(Dot(outward, a.normal + b.normal), -1e-6f);
    }
    // Round forms are built of flat triangles and edges may be rounded, hence the margin of a
    // twentieth.
    EXPECT_NEAR(volume, expected, expected * 0.05f);
    EXPECT_LT(open.Length(), 1e-3f);
  }
}

TEST(Shapes, CopiesMultiplyAndTakeTheirColoursInTurns) {
  // The bead's middle (1, 0, 0) is turned to (0, 1, 0) and lifted to (0, 1, 5). The repeat adds x
  // = 1, and the mirror at 2 takes 0 and 1 to 4 and 3. The part sees "glass" as one colour for
  // each copy, so red and blue alternate over the four.
  const Solids solids = Sketch(R"({"shapes": [{"use": "bead", "colors": {"glass": ["red", "blue"]}, "turn": [0, 0, 90],
                                               "at": [0, 0, 5], "repeat": [2, 1, 0, 0], "mirror": 2}]})",
                               R"({"bead": [{"ball": [1, 0, 0, 0.1], "color": "glass"}]})")
                            .SolidsOf();
  ASSERT_EQ(solids.size(), 4);
  for (int i = 0; const float x : {0, 1, 4, 3}) {
    EXPECT_LT((solids[i].form.Middle() - Vec3(x, 1, 5)).Length(), 1e-3f) << i;
    EXPECT_EQ(solids[i].color.Text().substr(0, 7), i % 2 ? "#3080f0" : "#f04030");
    ++i;
  }
}

TEST(Shapes, MistakesAreToldWithFileAndLine) {
  const char* parts = R"({"loop": [{"use": "loop"}],
                          "odd": [{"ball": [0, 0, 0, 1], "color": "cloth"}]})";
  const std::tuple<std::string, const char*, const char*> cases[] = {
      {R"("shapes": [{"box": [0, 0, 0, 1, 1], "color": "red"}])", "things.json:2:", "expected 6 numbers"},
      {R"("shapes": [{"box": [0, 0, 0, 1, 0, 1], "color": "red"}])", "things.json:2:", "above 0"},
      {R"("shapes": [{"ball": [0, 0, 0, 1], "color": "reed"}])", "things.json:2:", "no colour \"reed\""},
      {R"("shapes": [{"ball": [0, 0, 0, 1], "color": "red", "round": 1}])",
       "things.json:2:", "\"round\" means nothing"},
      {R"("shapes": [{"cube": [0, 0, 0, 1]}])", "things.json:2:", "expected a box"},
      {R"("shapes": [{"tube": [[0, 0, 0]], "radius": 1, "color": "red"}])", "things.json:2:", "two points"},
      {R"("shapes": [{"slab": [0, 1], "path": "M0 0 l1 1", "color": "red"}])", "things.json:2:", "a path begins"},
      {R"("shapes": [{"slab": [0, 1], "path": "M0 0 L0 0 Z", "color": "red"}])", "things.json:2:", "encloses nothing"},
      {R"("shapes": [{"ball": [0, 0, 0, 1], "color": "red", "pattern": ["lace", 1]}])", "things.json:2:", "planks"},
      {R"("shapes": [{"ball": [0, 0, 0, 1], "color": "red", "ring": 0}])", "things.json:2:", "a count"},
      {R"("shapes": [{"ball": [0, 0, 900, 1], "color": "red"}])", "things.json:1:", "far from"},
      {R"("shapes": [{"use": "leg"}])", "things.json:2:", "no part \"leg\""},
      {R"("shapes": [{"use": "loop"}])", "parts.json:1:", "uses itself"},
      {R"("shapes": [{"use": "odd"}])", "parts.json:2:", "no colour \"cloth\""},
      {R"("looks": {"bare": {}})", "things.json:2:", "no shapes"},
      {R"("looks": {"a": {"like": "b"}})", "things.json:2:", "no look \"b\""},
      {R"("looks": {"a": {"like": "b"}, "b": {"like": "a"}})", "things.json:2:", "like itself"},
      {R"("size": [0, 1])", "things.json:2:", "cells"},
      {R"("size": [1, 1],)", "things.json:2:", "error"}};
  for (const auto& [text, place, reason] : cases)
    EXPECT_THAT([&] { Sketch("{\n" + text + '}', parts).SolidsOf(); },
                testing::ThrowsMessage<ArtError>(AllOf(testing::StartsWith(place), testing::HasSubstr(reason))))
        << text;
}

TEST(Things, StandOnTheirFootprintInEveryView) {
  // The boxes end at height 0, so points on the ground hit their upper faces: red up to x = 2,
  // blue from there to 3.
  const Sketch plank(R"({"size": [3, 1], "kind": "hung", "views": ["turned", "back"], "shapes": [
      {"box": [0, 0, -0.01, 2, 1, 0.01], "color": "red"}, {"box": [2, 0, -0.01, 1, 1, 0.01], "color": "blue"}]})");
  // Each view names a point on red, one on blue and one just off the plank. Turning swaps x and y,
  // so (2.95, 0.95) becomes (0.95, 2.95); from the back, x becomes 3 - x and y becomes 1 - y.
  const std::tuple<const char*, Vec2, Vec2, Vec2> cases[] = {
      {"thing", {0.05f, 0.05f}, {2.95f, 0.95f}, {1, 1.1f}},
      {"thing_turned", {0.05f, 0.05f}, {0.95f, 2.95f}, {1.1f, 1}},
      {"thing_back", {2.95f, 0.95f}, {0.05f, 0.05f}, {1, -0.1f}}};
  for (const auto& [sprite, red, blue, beside] : cases) {
    const Painting painting = plank.Painted(sprite);
    EXPECT_GT(Seen(painting, red).r, 0.8f) << sprite;
    EXPECT_GT(Seen(painting, blue).b, 0.8f) << sprite;
    EXPECT_EQ(Seen(painting, beside).a, 0) << sprite;
  }
  const Outline area = plank.Read().HitArea(plank.Read().looks[0]);
  // Distance is negative inside the outline and positive outside.
  EXPECT_LT(area.Distance(CellToWorld({2.8f, 0.5f})), 0);
  EXPECT_GT(area.Distance(CellToWorld({0.5f, 1.3f})), 0);
}

TEST(Things, TakeLightFromAboveHideWhatIsBehindAndCastAShadow) {
  const Painting painting = Sketch(R"({"shapes": [{"box": [0, 0, 0, 1, 1, 1], "color": "red"},
                                                  {"ball": [1.3, 1.3, 0.3, 0.2], "color": "blue"}]})")
                                .Painted("thing");
  // The ball stands behind the box, so the top has to show red and not blue. Green then serves as
  // brightness: the top is lighter than the left, and the left lighter than the front.
  const Color top = Seen(painting, {0.5f, 0.5f, 1}), left = Seen(painting, {0, 0.5f, 0.5f});
  EXPECT_GT(top.r, top.b);
  EXPECT_GT(top.g, left.g);
  EXPECT_GT(left.g, Seen(painting, {0.5f, 0, 0.5f}).g);
  // Just before the box on the ground there is only shadow, neither clear nor opaque.
  EXPECT_THAT(Seen(painting, {1, -0.03f, 0}).a, testing::AllOf(testing::Gt(0.03f), testing::Lt(0.9f)));
}

TEST(Things, AWornLookIsDullDarkAndLacksWhatIsNew) {
  // "worn" is written first and is look 0, although it borrows its shapes from "lit" below it.
  const Sketch lamp(R"({"looks": {"worn": {"like": "lit", "worn": true}, "lit": {"shapes": [
      {"ball": [0, 0, 1, 0.2], "color": "red", "glow": true}, {"ball": [0, 0, 0, 0.2], "color": "blue", "only": "new"}]}}})");
  const Solids worn = lamp.SolidsOf(0), lit = lamp.SolidsOf(1);
  ASSERT_EQ(worn.size(), 1);
  EXPECT_EQ(lit.size(), 2);
  EXPECT_FALSE(worn[0].glows);
  // Red minus green measures how vivid the colour is; wear has to take more than half of it.
  EXPECT_LT(worn[0].color.r - worn[0].color.g, (lit[0].color.r - lit[0].color.g) / 2);
}

TEST(Things, FloorTilesCoverTheirCellAndTheLastMeetsTheFirst) {
  // The box reaches a cell beyond the footprint on every side, so the edges seen are those of the
  // tile and not of the shape.
  const Sketch floor(R"({"size": [2, 1], "kind": "floor",
      "shapes": [{"box": [-1, -1, -0.1, 4, 3, 0.1], "color": "red", "pattern": ["lawn", 1, "blue"]}]})");
  const Painting first = floor.Painted("thing/0_0"), last = floor.Painted("thing/1_0");
  // Points count from the middle of each tile. The left edge of the first and the right edge of
  // the last have to match, pattern included, for the floor to repeat without a seam.
  for (const float y : {-0.5f, -0.2f, 0.2f, 0.5f}) {
    EXPECT_EQ(Seen(first, {-0.5f, y}).a, 1);
    EXPECT_EQ(Seen(last, {0.5f, y}).a, 1);
    EXPECT_NEAR(Seen(first, {-0.5f, y}).r, Seen(last, {0.5f, y}).r, 0.02f);
    EXPECT_EQ(Seen(last, {0.55f, y}).a, 0);
  }
}

}  // namespace
}  // namespace lumora::art
