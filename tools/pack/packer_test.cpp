#include "tools/pack/packer.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include "base/files.h"
#include "base/zip.h"

namespace lumora {
namespace {

using ::testing::EndsWith;
using ::testing::HasSubstr;
using ::testing::UnorderedElementsAre;

struct PackerTest : ::testing::Test {
  ~PackerTest() override { std::filesystem::remove_all(folder); }
  void Write(const std::string& file, std::string_view content) { WriteFile(folder / file, content); }
  std::unique_ptr<ZipReader> Open(const std::string& file) {
    std::string error;
    auto archive = ZipReader::Open(folder / "out" / file, error);
    EXPECT_TRUE(archive) << error;
    return archive;
  }
  const std::filesystem::path folder =
      std::filesystem::path(::testing::TempDir()) / ("lumora_packer_test" + std::to_string(getpid()));
};

TEST_F(PackerTest, PutsWrittenAndMadeFilesTogether) {
  Write("written/resources/ui/button.json", "{}");
  Write("written/resources/ui/button.svg", "<svg/>");
  Write("written/bundles/shop/index.json", R"({"dependencies": ["icons"]})");
  Write("written/bundles/icons/coins.json", R"({"class": "SpriteAtlas"})");
  Write("made/resources/ui/button.png", "picture");
  Write("made/bundles/icons/page.png", "picture");
  Write("out/AssetBundles/old", "a bundle that has no folder any more");
  PackContent(folder / "out", {folder / "written", folder / "made"});

  const auto resources = Open("resources");
  EXPECT_THAT(resources->Names(),
              UnorderedElementsAre("ui/button.json", "ui/button.png", "AssetBundlesInformation.json",
                                   "AssetBundleSpriteAtlasesInformation.json"));
  EXPECT_EQ(resources->Read("ui/button.png"), "picture");
  const std::string lists = resources->Read("AssetBundlesInformation.json").value() +
                            resources->Read("AssetBundleSpriteAtlasesInformation.json").value();
  EXPECT_THAT(lists, HasSubstr("icons"));
  EXPECT_THAT(lists, HasSubstr("coins"));
  EXPECT_THAT(Open("AssetBundles/icons")->Names(), UnorderedElementsAre("coins.json", "page.png"));
  EXPECT_FALSE(std::filesystem::exists(folder / "out/AssetBundles/old"));

  const auto time = std::filesystem::last_write_time(folder / "out/resources");
  PackContent(folder / "out", {folder / "written", folder / "made"});
  EXPECT_EQ(std::filesystem::last_write_time(folder / "out/resources"), time) << "nothing changed";
}

TEST_F(PackerTest, DocumentsNameColoursOfThePalette) {
  Write("content/palette.json", R"({"honey": "#ffb93e"})");
  Write("content/resources/label.json", R"({"color": "$honey", "text": "$honey costs $5", "tint": "$unknown"})");
  PackContent(folder / "out", {folder / "content"});
  EXPECT_EQ(Open("resources")->Read("label.json"),
            R"({"color": "#ffb93e", "text": "$honey costs $5", "tint": "$unknown"})");
}

TEST_F(PackerTest, MistakesNameTheirPlace) {
  const std::pair<std::string, std::string> cases[] = {
      {"{\n  \"dependencies\": [\"shoes\"]\n}", "shop/index.json:2:20: error: there is no bundle \"shoes\""},
      {"{\"needs\": []}", "shop/index.json:1:1: error: \"dependencies\" is missing"},
      {"{", "shop/index.json:1:"}};
  for (const auto& [index, reason] : cases) {
    Write("content/bundles/shop/index.json", index);
    try {
      PackContent(folder / "out", {folder / "content"});
      ADD_FAILURE() << index;
    } catch (const PackError& error) {
      EXPECT_THAT(error.what(), HasSubstr(reason));
    }
  }
}

}  // namespace
}  // namespace lumora
