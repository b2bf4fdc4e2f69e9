#include "tools/languages/translations.h"

#include <gmock/gmock.h>

#include "base/files.h"
#include "sdk/testing.h"

namespace lumora::tongue {
namespace {

TEST(Translations, ManyFilesMakeOneTable) {
  const TestFolder folder;
  WriteFile(folder.path / "shop.json", R"({"Buy": "Kaufen", "Close": "Zu"})");
  WriteFile(folder.path / "board.json", R"({"Tap!": "Tipp!", "Close": "Zu"})");
  EXPECT_EQ(
      Translations::Of(folder.path).Table("German", "de"),
      Json::Parse(
          R"({"class": "TextTable", "language": "German", "code": "de", "texts": {"Buy": "Kaufen", "Close": "Zu", "Tap!": "Tipp!"}})"));
}

TEST(Translations, ATextHasOneMeaning) {
  const TestFolder folder;
  WriteFile(folder.path / "a.json", R"({"Close": "Zu"})");
  WriteFile(folder.path / "b.json", "{\n  \"Close\": \"Nah\"}");
  const Translations made = Translations::Of(folder.path);
  EXPECT_EQ(made.entries.at("Close").text, "Zu");
  EXPECT_THAT(
      made.contradictions,
      testing::ElementsAre(testing::ContainsRegex("b.json:2:12: error: .*a.json:1:11 translates \"Close\" in")));
}

TEST(Translations, ABrokenFileIsToldWithItsLine) {
  const TestFolder folder;
  WriteFile(folder.path / "c.json", "{\n\"Close\": 1}");
  WriteFile(folder.path / "d.json", "{\n\"Close\": \"\"}");
  EXPECT_THAT([&] { Translations::Of(folder.path); }, testing::ThrowsMessage<std::runtime_error>(testing::AllOf(
                                                          testing::HasSubstr("c.json:2:10: error: expected a text"),
                                                          testing::HasSubstr("d.json:2:10: error: it is empty"))));
}

}  // namespace
}  // namespace lumora::tongue
