#include "tools/languages/terms.h"

#include <gmock/gmock.h>

#include "base/files.h"
#include "sdk/testing.h"

namespace lumora::tongue {
namespace {

TEST(Terms, AreWhateverAPlayerReads) {
  const TestFolder root;
  const std::pair<const char*, const char*> files[] = {
      {"content/art/people/Wren.json", "{}"},
      {"content/resources/Popup.json", R"({"components": [{"class": "Text", "text": "In a template"}],
        "set": {"Card/Title:Text": {"text": "Changed"}, "Card:Image": {"text": "not a Text"}}})"},
      {"content/live/events/a.json", R"({"outfitReward": {"Title": "A prize"}})"},
      {"content/live/experiments/a.json", R"({"variants": {"a": {"values": {"preloader.text": "In an experiment"}}}})"},
      {"content/live/mutations/a.json",
       R"({"path": "preloader", "segments": {"a": {"values": {"text": "For some"}}}})"},
      {"content/tutorials/01.json", R"({"title": "Title", "clip": "nobody reads this"})"},
      {"content/story/r_01/m1.json",
       R"({"steps": [{"Wren": "A line"}, {"act": {"Wren": "wave"}}, {"walk": "Wren", "to": "door"}]})"},
      {"ui/a.cpp", R"cpp(
         const char quote = '"';  // GetTranslation("a comment")
         label->text = localization->GetTranslation(isLate ? "One \"more\"\n"
                                                             "try"
                                                           : "Another") +
                       Loud("not shown");
         std::string Description() const override { return "A step"; }
       )cpp"},
      {"ui/a_test.cpp", R"(GetTranslation("only a test"))"},
  };
  for (const auto& [name, text] : files) WriteFile(root.path / name, text);

  std::vector<std::string> found;
  const std::vector<Term> terms = Sources::Of(root.path, root.path / "content/live").terms;
  for (const Term& term : terms) found.push_back(term.text);
  EXPECT_THAT(found, testing::ElementsAre("In a template", "Changed", "For some", "A prize", "In an experiment",
                                          "Title", "A line", "One \"more\"\ntry", "Another", "A step"));
  EXPECT_THAT(terms[7].place, testing::EndsWith("ui/a.cpp:3"));
  EXPECT_EQ(terms.back().key, LoadingStep) << "which has an English text of its own";
}

TEST(Terms, NumbersSignsAndNamesAreNone) {
  for (const char* text : {"", "12 / 40", "+{0}", "x", "<sprite name=\"Star\"> 3", "Wren", "<b>Wren</b>!", "{player}"})
    EXPECT_FALSE(HasWords(text, {"Wren"})) << text;
  for (const char* text : {"OK", "Wren arrives", "<b>now</b>", "3 moves", "Über"})
    EXPECT_TRUE(HasWords(text, {"Wren"})) << text;
}

}  // namespace
}  // namespace lumora::tongue
