#include <gtest/gtest.h>
#include <unistd.h>

#include <random>

#include "base/files.h"
#include "engine/draw/texture.h"
#include "tools/pictures/atlas.h"
#include "tools/pictures/palette.h"
#include "tools/pictures/picture_folder.h"

namespace lumora {

TEST(Atlas, PicturesNeitherOverlapNorLeaveTheirPage) {
  std::minstd_rand random(7);
  std::vector<AtlasSize> pictures;
  long area = 0;
  for (int i = 0; i < 400; ++i) {
    pictures.push_back({static_cast<int>(random() % 250 + 1), static_cast<int>(random() % 250 + 1)});
    area += static_cast<long>(pictures.back().width) * pictures.back().height;
  }
  pictures.push_back({Atlas::LargestPage, 30});
  const Atlas atlas = Atlas::Pack(pictures);
  long used = 0;
  for (const AtlasSize& page : atlas.pages) used += static_cast<long>(page.width) * page.height;
  EXPECT_LT(used, area * 1.3);
  for (size_t i = 0; i < pictures.size(); ++i) {
    const AtlasPlace& a = atlas.places[i];
    EXPECT_LE(a.x + pictures[i].width, atlas.pages[a.page].width);
    EXPECT_LE(a.y + pictures[i].height, atlas.pages[a.page].height);
    EXPECT_TRUE(a.x % 4 == 0 && a.y % 4 == 0) << i << " would look different elsewhere when it is shown small";
    for (size_t j = 0; j < i; ++j) {
      const AtlasPlace& b = atlas.places[j];
      const bool apart = a.page != b.page || a.x + pictures[i].width + Atlas::Gap <= b.x ||
                         b.x + pictures[j].width + Atlas::Gap <= a.x || a.y + pictures[i].height + Atlas::Gap <= b.y ||
                         b.y + pictures[j].height + Atlas::Gap <= a.y;
      EXPECT_TRUE(apart) << i << " and " << j;
    }
  }
}

struct PictureFolder : testing::Test {
  ~PictureFolder() override { std::filesystem::remove_all(folder); }
  void Draw(const std::string& name, const std::string& content) const {
    WriteFile(folder / "drawn" / (name + ".svg"),
              "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"8\" height=\"8\">" + content + "</svg>");
  }
  void Make(std::string_view pages, const char* dot = "#ff0000") const {
    MakePictures(folder / "drawn", folder / "made", Json::Object({{"dot", dot}}), folder / "cache", Json::Parse(pages));
  }
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("pictures_test_" + std::to_string(getpid()));
};

TEST_F(PictureFolder, OnlyFoldersThatAreUsedTogetherShareTheirPages) {
  for (const char* name : {"map/tree", "map/pond", "hud/star", "dice/cup"}) Draw(name, "");
  const auto pageOf = [&](const std::string& name) {
    return Json::Parse(ReadFile(folder / "made" / (name + ".json")).value()).At("texture").Text();
  };
  Make("{}");
  EXPECT_EQ(pageOf("map/tree"), "map/pages/0");
  EXPECT_EQ(pageOf("map/pond"), "map/pages/0");
  EXPECT_EQ(pageOf("hud/star"), "hud/pages/0");
  Make(R"({"always": ["map", "hud"]})");
  EXPECT_EQ(pageOf("map/tree"), "always/pages/0");
  EXPECT_EQ(pageOf("hud/star"), "always/pages/0");
  EXPECT_EQ(pageOf("dice/cup"), "dice/pages/0");
  EXPECT_THROW(Make(R"({"always": ["mop"]})"), JsonError);
}

TEST_F(PictureFolder, ItsPicturesUseItsShapesAndAreDrawnAnewWithThem) {
  Draw("dice/shapes", R"(<defs><rect id="dot" width="8" height="8" fill="$dot"/></defs>)");
  Draw("dice/one", R"(<use href="#dot"/>)");
  const std::pair<const char*, Pixel> colours[] = {{"#ff0000", {255, 0, 0, 255}}, {"#0000ff", {0, 0, 255, 255}}};
  for (const auto& [name, colour] : colours) {
    Make("{}", name);
    const auto page = Texture::Decode(ReadFile(folder / "made/dice/pages/0.png").value());
    EXPECT_EQ(page->PixelsForNow()[page->Width() + 1], colour);
  }
  EXPECT_FALSE(std::filesystem::exists(folder / "made/dice/shapes.json"));
}

TEST(Palette, NamesBecomeColours) {
  const Json palette = Json::Parse(R"({"honey": "#f6b44b", "honeyDark": "#c97f1e"})");
  EXPECT_EQ(FillColors("a $honey, $honeyDark;", palette), "a #f6b44b, #c97f1e;");
  try {
    FillColors("<svg>\n$plum</svg>", palette);
    FAIL();
  } catch (const std::runtime_error& error) {
    EXPECT_STREQ(error.what(), "line 2: the palette has no colour \"plum\"");
  }
}

}  // namespace lumora
