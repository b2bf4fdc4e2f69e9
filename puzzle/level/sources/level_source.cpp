#include "puzzle/level/sources/level_source.h"

#include <algorithm>
#include <array>

#include "base/files.h"
#include "base/json_source.h"
#include "base/read_number.h"
#include "base/text.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/level/document.h"
#include "puzzle/level/match_patterns.h"
#include "puzzle/level/sources/board_source.h"
#include "puzzle/level/things_to_know.h"

namespace lumora::puzzle {
namespace {

constexpr std::array Keys{"name", "version",  "moves",   "goals",  "colours",
                          "seed", "boosters", "falling", "legend", "board"};
constexpr std::array Boosters{"PlusThreeMoves", "MagicWand", "ArrowValley", "Rocket", "Bomb", "Lightbulb"};
constexpr std::array Colours{"Blue", "Green", "Orange", "Purple", "Red", "White", "Yellow"};

template <class List>
std::string Listed(const List& names) {
  return Join(std::vector<std::string>(names.begin(), names.end()), ", ");
}

// The place of the name in the list.
template <class List>
size_t IndexIn(const List& names, const Json& name) {
  const auto found = std::ranges::find(names, name.Text());
  if (found == names.end()) name.Fail('"' + name.Text() + "\" is unknown here; expected one of " + Listed(names));
  return size_t(found - names.begin());
}

int Positive(const Json& number) {
  if (number.Int() < 1) number.Fail("expected a number above 0");
  return number.Int();
}

// "RadioNote" for RadioNoteCollectedTarget.
std::string_view NameOfClass(std::string_view goal) {
  std::string_view name = ShortName(goal);
  for (const std::string_view ending : {"Target", "Collected", "Collect"})
    if (name.ends_with(ending)) name.remove_suffix(ending.size());
  return name;
}

std::shared_ptr<QuestTargetBase> Goal(const std::string& name, const Json& amount) {
  const auto colour = std::ranges::find(kChipMatchingNames, name);
  if (name == "Fruit" || std::ranges::find(Colours, name) != Colours.end())
    return std::make_shared<ColorPieceCollectedTarget>(Positive(amount),
                                                       ChipMatching(colour - std::begin(kChipMatchingNames)));
  std::vector<std::string_view> names;
  for (const QuestTargetClass& goal : PieceDefinitions::All().Goals) {
    const std::string_view kind = NameOfClass(goal.fullName);
    if (kind == "ColorPiece" || kind == "Bonus") continue;  // only the colours, and the kinds of bonuses, are counted
    if (kind == name) return goal.make(Positive(amount));
    names.push_back(kind);
  }
  amount.Fail("there is no goal \"" + name + "\"; expected a colour, Fruit, " + Listed(names));
}

std::shared_ptr<Match3Level> ReadSource(const Json& source) {
  for (const auto& [key, value] : source.Members())
    if (std::ranges::find(Keys, key) == Keys.end())
      value.Fail('"' + key + "\" is unknown here; expected one of " + Listed(Keys));

  auto level = std::make_shared<Match3Level>();
  level->Name = source.At("name").Text();
  level->Version = source.Find("version") ? source.At("version").Int() : 1;
  level->LimitationSetting.LimitValue = Positive(source.At("moves"));
  for (const auto& [name, amount] : source.At("goals").Members()) level->QuestTargets.push_back(Goal(name, amount));
  if (level->QuestTargets.empty()) source.At("goals").Fail("expected at least one goal");
  if (const Json* seed = source.Find("seed")) {
    level->UseCustomSeed = true;
    level->CustomSeed = seed->Int();
  }
  if (const Json* boosters = source.Find("boosters"))
    for (const Json& name : boosters->Items())
      level->AvailablePreGameBoosts.push_back(PreGameBoosterType(IndexIn(Boosters, name)));

  std::vector<std::string> colours;
  for (const Json& name : source.At("colours").Items())
    colours.push_back(std::string("Chip") + Colours[IndexIn(Colours, name)]);
  if (colours.empty()) source.At("colours").Fail("expected at least one colour");
  BoardSource board(*level, std::move(colours), source);
  board.Fill();
  size_t index = 0;
  for (const auto& [name, amount] : source.At("goals").Members())
    if (!board.HasPiecesFor(*level->QuestTargets[index++]))
      amount.Fail("the board has no piece for the goal \"" + name + '"');
  return level;
}

}  // namespace

bool IsShortForm(const Json& json) { return !json.IsObject() || !(json.Find("Name") || json.Find("Slots")); }

std::shared_ptr<Match3Level> ReadAnyLevel(const Json& json) {
  return IsShortForm(json) ? ReadSource(json) : ReadLevel(json);
}

std::shared_ptr<Match3Level> ReadLevelOfGame(const Json& json) {
  auto level = ReadAnyLevel(json);
  const auto refuse = [&](const char* key, const std::string& reason) {
    (json.Find(key) ? json.At(key) : json).Fail(reason);
  };
  if (level->UseCustomSeed) refuse("seed", "a level of the game must not fix its seed");
  const std::set<std::string> things = ThingsToKnow(*level);
  const auto isThere = [&](const auto& part) {
    return things.contains(std::string(ShortName(part->Class().fullName)));
  };
  for (const FeatureDefinition& feature : PieceDefinitions::All().Features)
    if (feature.NeedsSwaps && std::ranges::all_of(feature.Components, isThere))
      refuse("legend", '"' + feature.Name + "\" works only where pieces are swapped, not in levels of taps");
  return level;
}

std::string_view NameOf(const QuestTargetBase& goal) {
  const auto* ofColour = dynamic_cast<const ColorPieceCollectedTarget*>(&goal);
  return ofColour ? ToString(ofColour->ColorId) : NameOfClass(goal.FullName());
}

std::optional<Vec2Int> ReadCell(const Match3GameBoard& board, std::string_view text) {
  const size_t comma = std::min(text.find(','), text.size());
  const auto x = ReadNumber<int>(text.substr(0, comma)),
             y = ReadNumber<int>(text.substr(std::min(comma + 1, text.size())));
  return x && y && board(*x, *y) ? std::optional(Vec2Int{*x, *y}) : std::nullopt;
}

std::vector<std::filesystem::path> LevelsOfGame() {
  std::vector<std::filesystem::path> files = EntriesOf("content/levels");
  std::erase_if(files, [](const auto& file) { return file.extension() != ".json"; });
  return files;
}

LevelSource::LevelSource(const std::string& name) {
  if (std::ranges::find(TestLevels(), name, &TestLevel::name) != TestLevels().end()) {
    builtIn = name;
    return;
  }
  const std::optional<std::string> text = ReadFile(name);
  if (!text) throw std::runtime_error("there is no built-in level and no file " + name);
  try {
    const auto level = ReadAnyLevel(Json::Parse(*text));
    if (level->UseCustomSeed) ownSeed = level->CustomSeed;
    document = WriteLevel(*level);
  } catch (const JsonError& error) {
    throw std::runtime_error(name + ": " + error.what());
  }
}

std::shared_ptr<Match3Level> LevelSource::Make(int32_t seed) const {
  if (builtIn) return GenerateTestLevel(*builtIn, seed);
  auto level = ReadLevel(document);
  level->MatchPatterns = DefaultMatchPatterns();
  return level;
}

}  // namespace lumora::puzzle
