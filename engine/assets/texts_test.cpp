#include "engine/assets/texts.h"

#include <gtest/gtest.h>

#include "engine/objects/world.h"

namespace lumora {
namespace {

TEST(Texts, SpeakThePlayersLanguage) {
  World world;
  Texts& texts = world.Use<Texts>();
  TextTable table;
  FieldReader reader;
  LayoutOf<TextTable>().Read(static_cast<Described*>(&table), Json::Parse(R"({
    "languages": ["English", "German"],
    "terms": {"Full": {"English": "Full, {player}! {x} {", "German": "Voll, {player}!"}, "Only": {"English": "only"},
              "You": {"English": "you", "German": "du"}}})"),
                             reader);
  int changes = 0;
  const Subscription counting = texts.changed.On([&] { ++changes; });
  texts.Add(table);
  texts.values["player"] = [] { return "You"; };

  EXPECT_EQ(texts.Fill(*texts.Translate("Full")), "Full, you! {x} {");
  EXPECT_TRUE(texts.SetLanguage("German"));
  EXPECT_TRUE(texts.SetLanguage("German"));
  EXPECT_FALSE(texts.SetLanguage("Latin"));
  EXPECT_EQ(changes, 2);
  EXPECT_EQ(texts.Fill(*texts.Translate("Full")), "Voll, du!");
  EXPECT_EQ(texts.Fill(*texts.Translate("Full"), false), "Voll, You!");
  EXPECT_EQ(*texts.Translate("Only"), "only");
  EXPECT_EQ(texts.Translate("Empty"), nullptr);
}

}  // namespace
}  // namespace lumora
