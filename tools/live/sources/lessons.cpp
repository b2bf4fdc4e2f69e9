// No player meets a piece or a kind of goal before it is explained. The demonstrations come with the game and belong to
// its levels by number, so whatever is published keeps behind them.
#include <algorithm>
#include <cstdlib>

#include "tools/live/sources/formula_text.h"
#include "tools/live/sources/reading.h"
#include "tools/live/sources/sources.h"

namespace lumora::live {
namespace {

constexpr std::string_view LevelsOfGame = "gameplay.levels.zudader";
constexpr std::string_view LevelTrait = "HighestLevel_Player";  // the level after the last that was won

// How many levels are won, at the least, by those for whom the condition holds. 0 for what this cannot tell.
int LevelsWon(const Json& condition) {
  // Who meets both sides of "&&" has won at least the larger number, while "||" promises only the
  // smaller. "> 5 && >= 3" gives max(5, 2) = 5, and with "||" it gives 2.
  if (const Json* const logical = condition.Find("lo")) {
    const int left = LevelsWon(logical->At("left")), right = LevelsWon(logical->At("right"));
    return logical->At("op").Text() == "&&" ? std::max(left, right) : std::min(left, right);
  }
  const Json* const comparison = condition.Find("bo");
  const Json* const trait = comparison ? comparison->At("left").Find("om") : nullptr;
  const Json* const number = comparison ? comparison->At("right").Find("li") : nullptr;
  // Only the trait on the left and a literal on the right are understood. Any other shape counts
  // as 0 levels won, which can make a check stricter but never lets a level through.
  if (!trait || !number || trait->At("entry").Text() != LevelTrait) return 0;
  const std::string& op = comparison->At("op").Text();
  const int level = number->At("value").Int();
  // The trait is one ahead of the levels won: "> 5" means at least 6, so 5 are won, and ">= 6" or
  // "== 6" also give 5. "<" sets no lower bound and gives 0.
  return op == ">" ? level : op == ">=" || op == "==" ? level - 1 : 0;
}

}  // namespace

// Those that are shipped set the order, which published ones may not upset.
void Sources::FollowLessons() {
  // Add calls this each time a folder's config has been laid over the tree, so the levels seen
  // here are those of all folders so far.
  const SourceTree* const levels = config.Find(LevelsOfGame);
  if (!levels) return;
  for (const auto& [name, place] : levels->taken)
    throw std::runtime_error(place.Text() + ": error: players stand at " + name +
                             ", so it cannot go: give it another \"config\" instead");
  // Asked before the loop, which fills lessons itself: asked inside it, only the first thing would
  // be recorded.
  const bool areShipped = lessons.empty();
  int number = 0;
  for (const SourceTree& level : levels->children) {
    ++number;
    // Cuts the number off the end of the name: in "level12" the last other character is at 4, so
    // the digits start at 5. A name of digits alone starts at 0, as npos + 1 wraps around. Without
    // digits atoi gives 0, which matches no level.
    const size_t digits = level.name.find_last_not_of("0123456789") + 1;
    if (std::atoi(level.name.c_str() + digits) != number)
      throw std::runtime_error(level.place.Text() + ": error: here belongs level " + std::to_string(number) +
                               ": levels are numbered without a gap, and a new one follows the last. To have another "
                               "level at a number, change the \"config\" of the one that is there");
    const SourceTree* const itsFile = level.Find("config");
    // Levels without such a file still count in the numbering, but there is nothing in them to
    // check.
    if (!itsFile || itsFile->value.IsNull() || CodeOf(itsFile->value) != "nbi") continue;
    const std::string& location = ValOf(itsFile->value).At("loc").Text();
    const auto file = std::ranges::find(values.levels, location, &ValueReader::LevelFile::location);
    if (file == values.levels.end()) continue;
    for (const std::string& thing : file->thingsToKnow) {
      // emplace keeps what is there, so a thing in levels 3 and 7 has its lesson in 3. In later
      // calls nothing is added: a thing without a lesson, or one that now turns up in level 2, is
      // refused.
      if (areShipped) lessons.emplace(thing, number);
      if (const auto lesson = lessons.find(thing); lesson == lessons.end() || lesson->second > number)
        throw std::runtime_error(file->source.string() + ": error: level " + std::to_string(number) + " has a " +
                                 thing + " before it is explained");
    }
  }
}

// The content is held to the event's own "who". A segment's values reach only players who meet
// both conditions, so the larger of the two numbers counts for them: with "> 5" on the event and
// "> 9" on the segment, 9 levels are won.
void Sources::CheckLessons(const Json& event) const {
  const auto levelsWon = [&](const Json& rule) {
    return LevelsWon(
        ConditionAt(rule, "who", {.traits = values.vocabulary.traits, .edition = values.edition}).At("expression"));
  };
  const int atLeast = levelsWon(event);
  CheckLessons(event.At("content"), atLeast);
  for (const auto& [name, mutation] : MembersAt(event, "mutations"))
    for (const auto& [segment, rule] : mutation.At("segments").Members())
      CheckLessons(rule.At("values"), std::max(atLeast, levelsWon(rule)));
}

// Walks down through lists and objects, and checks every object that has a "$level". Each such
// file must be in values.levels already, because the entry found is used at once; ReadEvent
// therefore calls this after reading the content and the mutations.
void Sources::CheckLessons(const Json& source, int levelsWon) const {
  if (source.IsList())
    for (const Json& item : source.Items()) CheckLessons(item, levelsWon);
  if (!source.IsObject()) return;
  for (const auto& [key, below] : source.Members()) CheckLessons(below, levelsWon);
  const Json* const name = source.Find("$level");
  if (!name) return;
  const auto file = (values.folder / name->Text()).lexically_normal();
  for (const std::string& thing :
       std::ranges::find(values.levels, file, &ValueReader::LevelFile::source)->thingsToKnow) {
    const auto lesson = lessons.find(thing);
    if (lesson == lessons.end()) name->Fail("no level of the game explains its " + thing);
    // The level with the lesson must itself be won. For a lesson in level 5, "> 5" gives 5 and
    // passes, while ">= 5" gives 4 and fails.
    if (const std::string number = std::to_string(lesson->second); lesson->second > levelsWon)
      name->Fail("its " + thing + " is explained in level " + number +
                 ", so it needs a \"who\" like \"Progress.HighestLevel_Player > " + number + '"');
  }
}

}  // namespace lumora::live
