#include "tools/levels/level_source.h"

#include <algorithm>
#include <array>
#include <map>

#include "base/files.h"
#include "base/text.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/level/document.h"
#include "puzzle/level/generation.h"
#include "puzzle/level/match_patterns.h"
#include "puzzle/level/test_levels.h"

namespace lumora::puzzle {
namespace {

constexpr std::array Keys{"name", "version", "moves", "goals", "colours", "seed", "boosters", "legend", "board"};
constexpr std::array Boosters{"PlusThreeMoves", "MagicWand", "ArrowValley", "Rocket", "Bomb", "Lightbulb"};
constexpr std::array Colours{"Blue", "Green", "Orange", "Purple", "Red", "White", "Yellow"};
constexpr char Hole = ' ', AnyPiece = 'o';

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

std::shared_ptr<QuestTargetBase> Goal(const std::string& name, const Json& amount) {
  const auto colour = std::ranges::find(kChipMatchingNames, name);
  if (std::ranges::find(Colours, name) != Colours.end())
    return std::make_shared<ColorPieceCollectedTarget>(Positive(amount),
                                                       ChipMatching(colour - std::begin(kChipMatchingNames)));
  for (const char* ending : {"CollectedTarget", "CollectTarget"})
    if (auto goal = MakeQuestTarget("M3C.Managers.Quests.Targets." + name + ending, Positive(amount))) return goal;
  amount.Fail("there is no goal \"" + name + "\"; expected a colour or a quest target such as \"Crate\"");
}

// What one cell begins with.
class CellSteps {
 public:
  CellSteps(std::vector<std::string> colours, const Json* legend) : colours(std::move(colours)) {
    letters[AnyPiece] = {};
    if (!legend) return;
    for (const auto& [letter, value] : legend->Members()) {
      if (letter.size() != 1 || letters.contains(letter[0]) || letter[0] == Hole)
        value.Fail('"' + letter + "\" cannot be explained; expected one letter other than \"o\" and blank");
      for (const Json& name : value.IsList() ? value.Items() : std::vector{value}) {
        Feature feature = FeaturesManager::Default().Find(name.Text());
        if (!feature) name.Fail("there is no feature \"" + name.Text() + '"');
        letters[letter[0]].push_back(std::move(feature));
      }
    }
  }

  bool Knows(char letter) const { return letters.contains(letter); }

  Step Make(char letter, bool isTop) const {
    const FeaturesManager& catalogue = FeaturesManager::Default();
    auto fixed = std::make_shared<SimpleStep>(std::vector{catalogue.Find("ZudaDerSlot")});
    if (isTop) fixed->Features.push_back(catalogue.Find("Generator"));
    auto cell = std::make_shared<CompositeStepAnd>();
    cell->InnerSteps.push_back(fixed);
    bool hasPiece = false;
    for (const Feature& feature : letters.at(letter)) {
      // Coloured pieces also need what collecting them takes.
      const bool isColoured = feature->Name.starts_with("Chip");
      if (isColoured) cell->InnerSteps.push_back(PieceOf({feature->Name}));
      if (!isColoured) fixed->Features.push_back(feature);
      hasPiece |= !feature->Sample.Components().empty();
    }
    if (!hasPiece) cell->InnerSteps.push_back(PieceOf(colours));
    return cell;
  }
  Step Refill() const { return PieceOf(colours); }

 private:
  static Step PieceOf(std::vector<std::string> features) {
    auto step = std::make_shared<CommonRandomProbabilityStep>();
    step->allChipFeatures = std::move(features);
    return step;
  }

  const std::vector<std::string> colours;  // as features
  std::map<char, std::vector<Feature>> letters;
};

void FillBoard(Match3Level& level, const Json& board, const CellSteps& cells) {
  const std::vector<Json>& rows = board.Items();
  size_t width = 0;
  for (const Json& row : rows) width = std::max(width, row.Text().size());
  if (width == 0) board.Fail("expected rows of letters, the top one first");
  const int height = int(rows.size());
  level.Slots = Grid<std::unique_ptr<Match3Slot>>(int(width), height);
  level.SlotsGenerationSteps = Grid<Step>(int(width), height);
  std::vector<bool> hasTop(width);
  for (int row = 0; row < height; ++row) {
    const std::string& letters = rows[size_t(row)].Text();
    for (size_t x = 0; x < letters.size(); ++x) {
      if (letters[x] == Hole) continue;
      if (!cells.Knows(letters[x]))
        throw JsonError(rows[size_t(row)].Line(), rows[size_t(row)].Column() + 1 + int(x),
                        '"' + letters.substr(x, 1) + "\" is not in the legend");
      const int y = height - 1 - row;
      level.Slots(int(x), y) = std::make_unique<Match3Slot>();
      level.Slots(int(x), y)->Pos = {int(x), y};
      level.SlotsGenerationSteps(int(x), y) = cells.Make(letters[x], !hasTop[x]);
      hasTop[x] = true;
    }
  }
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
  const CellSteps cells(std::move(colours), source.Find("legend"));
  level->ChipGenerationSteps = {cells.Refill()};
  FillBoard(*level, source.At("board"), cells);
  return level;
}

}  // namespace

bool IsShortForm(const Json& json) { return !json.IsObject() || !(json.Find("Name") || json.Find("Slots")); }

std::shared_ptr<Match3Level> ReadAnyLevel(const Json& json) {
  return IsShortForm(json) ? ReadSource(json) : ReadLevel(json);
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
