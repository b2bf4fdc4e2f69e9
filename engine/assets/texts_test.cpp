/*
 * Checks how the tables added to a world's Texts show in translating, filling and choosing a
 * language. The first test reads its table from a document, as the game's content does; the second
 * adds two tables for one language and lets the system's code choose.
 */
#include "engine/assets/texts.h"

#include <gmock/gmock.h>

#include "engine/objects/world.h"

namespace lumora {
namespace {

TEST(Texts, SpeakThePlayersLanguage) {
  World world;
  Texts& texts = world.Use<Texts>();
  TextTable table;
  FieldReader reader;
  LayoutOf<TextTable>().Read(static_cast<Described*>(&table), Json::Parse(R"({
    "language": "German", "code": "de",
    "texts": {"Full, {player}! {x} {": "Voll, {player}! {x} {", "you": "du"}})"),
                             reader);
  int changes = 0;
  const Subscription counting = texts.changed.On([&] { ++changes; });
  texts.Add(table);
  texts.values["player"] = [] { return "you"; };

  EXPECT_EQ(texts.Fill(texts.Translate("Full, {player}! {x} {")), "Full, you! {x} {");
  EXPECT_TRUE(texts.SetLanguage("German"));
  EXPECT_TRUE(texts.SetLanguage("German"));
  EXPECT_FALSE(texts.SetLanguage("Latin"));
  // One change comes from the added table and one from the switch to German. Asking for German
  // again, or for a language without a table, tells nobody.
  EXPECT_EQ(changes, 2);
  EXPECT_EQ(texts.Fill(texts.Translate("Full, {player}! {x} {")), "Voll, du! {x} {");
  EXPECT_EQ(texts.Fill("{player}", false), "you");
  EXPECT_EQ(texts.Translate("only English"), "only English");
}

TEST(Texts, FollowTheSystemAsFarAsTheyCan) {
  World world;
  Texts& texts = world.Use<Texts>();
  TextTable german, more;
  german.language = more.language = "German";
  german.code = more.code = "de";
  german.texts = {{"yes", "ja"}, {"no", "no"}};
  // Only "no" is given anew, so "yes" must still come from the first table: "ja" and "nein" make
  // "janein".
  more.texts = {{"no", "nein"}};
  texts.Add(german);
  texts.Add(more);
  EXPECT_THAT(texts.Languages(), testing::ElementsAre("English", "German"));
  texts.FollowSystem("de");
  EXPECT_EQ(texts.Translate("yes") + texts.Translate("no"), "janein");
  texts.FollowSystem("la");
  EXPECT_EQ(texts.Language(), "English");
}

}  // namespace
}  // namespace lumora
