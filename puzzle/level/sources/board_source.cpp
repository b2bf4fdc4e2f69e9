/*
 * Turns a level's text description into slots and the steps that fill them. The constructor reads
 * the legend into one cell per letter; Fill then walks the board from the top row down and gives
 * each letter other than blank a slot and a step. Slots under one large piece share a body feature
 * through `bodies`. Features met on the way gather in `used`, so HasPiecesFor has its answer only
 * after Fill. The level's QuestTargets must be there before construction, because enchanted pieces
 * are checked against them.
 */
#include "puzzle/level/sources/board_source.h"

#include <fmt/format.h>

#include <algorithm>

#include "puzzle/core/board/solid_body.h"
#include "puzzle/core/turn/gravity.h"

namespace lumora::puzzle {
namespace {

constexpr char Hole = ' ', AnyPiece = 'o';
constexpr std::string_view Enchanted = "EnchancedChipOn";

Feature Named(std::string_view name) { return FeaturesManager::Default().Find(name); }

const FeatureDefinition& DefinitionOf(const std::string& name, const Json& place) {
  const FeatureDefinition* definition = PieceDefinitions::All().Find(name);
  if (!definition) place.Fail("there is no feature \"" + name + '"');
  return *definition;
}

// Goes by the prefix alone. HasPiecesFor builds its names with the same prefix, so the two must
// stay in step.
bool IsColoured(const std::string& feature) { return feature.starts_with("Chip"); }

bool LetsPiecesThrough(const std::vector<Feature>& features) {
  return std::ranges::any_of(
      features, [](const Feature& feature) { return feature->Sample.HasComponent<TransparentBodyComponent>(); });
}

// Gives coloured pieces what collecting them takes, too.
Step OneOf(std::vector<std::string> colours) {
  auto step = std::make_shared<CommonRandomProbabilityStep>();
  step->allChipFeatures = std::move(colours);
  return step;
}

}  // namespace

BoardSource::BoardSource(Match3Level& level, std::vector<std::string> colours, const Json& source)
    : level(level), colours(std::move(colours)), source(source) {
  // Entered before the legend is read, so a legend that explains this letter again is refused as a
  // duplicate. The member is used because the parameter has been moved from.
  letters[AnyPiece].colours = this->colours;
  const Json* legend = source.Find("legend");
  if (!legend) return;
  for (const auto& [letter, names] : legend->Members()) {
    // Blank has no entry in letters and needs its own test. A character of several bytes fails the
    // size test, as the board is read byte by byte.
    if (letter.size() != 1 || letters.contains(letter[0]) || letter[0] == Hole)
      names.Fail('"' + letter + "\" cannot be explained; expected one letter other than \"o\" and blank");
    letters[letter[0]] = ReadCell(names);
  }
}

BoardSource::Cell BoardSource::ReadCell(const Json& names) const {
  Cell cell;
  bool hasPiece = false, isEnchanted = false;
  // A single name is read as a list of one.
  for (const Json& name : names.IsList() ? names.Items() : std::vector{names}) {
    const FeatureDefinition& feature = DefinitionOf(name.Text(), name);
    if (IsColoured(feature.Name)) {
      cell.colours.push_back(feature.Name);
    } else if (feature.Name == Enchanted) {
      isEnchanted = true;
    } else {
      cell.features.push_back(Named(feature.Name));
      // A feature whose sample has no components is no piece, so a cell with nothing else still
      // gets a random colour below.
      hasPiece |= !cell.features.back()->Sample.Components().empty();
    }
    if (!feature.Companion.empty()) cell.features.push_back(Named(feature.Companion));
    if (feature.Size != Vec2Int{1, 1}) cell.body = &feature;
  }
  // Left until all names are read, since the colour may be listed after the enchantment.
  if (isEnchanted) {
    Enchant(cell, names);
  } else if (!hasPiece && cell.colours.empty()) {
    cell.colours = colours;
  }
  return cell;
}

void BoardSource::Enchant(Cell& cell, const Json& names) const {
  // Reads the first colour, so the size test below has to come before it is called.
  const auto collects = [&](const auto& goal) { return goal->IsCollectable(&Named(cell.colours[0])->Sample); };
  if (cell.colours.size() != 1 || std::ranges::none_of(level.QuestTargets, collects))
    names.Fail("only a piece of a colour that a goal collects can be enchanted; expected one such as \"ChipRed\"");
  // The colour moves to the fixed features, so StepOf adds no OneOf step for this cell. What that
  // step would have given for collecting is therefore listed here.
  cell.features.insert(cell.features.end(),
                       {Named(cell.colours[0]), Named("Score"), Named(Enchanted), Named("CollectableFlagComponent")});
  cell.colours.clear();
}

void BoardSource::Fill() {
  level.ChipGenerationSteps = {Refill()};
  const std::vector<Json>& rows = source.At("board").Items();
  int width = 0;
  // The longest row sets the width; LetterAt reads the missing ends of shorter rows as holes.
  for (const Json& row : rows) width = std::max(width, int(row.Text().size()));
  if (width == 0) source.At("board").Fail("expected rows of letters, the top one first");
  const int height = int(rows.size());
  level.Slots = Grid<std::unique_ptr<Match3Slot>>(width, height);
  level.SlotsGenerationSteps = Grid<Step>(width, height);
  std::set<int> begunColumns;
  for (int row = 0; row < height; ++row) {
    for (int x = 0; x < width; ++x) {
      const char letter = LetterAt({row, x});
      if (letter == Hole) continue;
      if (!letters.contains(letter)) Fail({row, x}, fmt::format("\"{}\" is not in the legend", letter));
      // Text rows run from the top and slots from the bottom: with 3 rows, row 0 becomes y = 2.
      const int y = height - 1 - row;
      level.Slots(x, y) = std::make_unique<Match3Slot>();
      level.Slots(x, y)->Pos = {x, y};
      // A multiplier stays where new pieces would come in, so they come in below it.
      const Cell& cell = letters.at(letter);
      // The order of the test matters: a cell that lets pieces through never enters its column in
      // begunColumns, so the next one below can still be the top. Later cells find the column
      // there and get false.
      const bool isTop = !LetsPiecesThrough(cell.features) && begunColumns.insert(x).second;
      level.SlotsGenerationSteps(x, y) = StepOf(cell, {row, x}, isTop);
    }
  }
}

Step BoardSource::Refill() {
  for (const std::string& colour : colours) NoteUse(colour);
  const Json* falling = source.Find("falling");
  if (!falling) return OneOf(colours);
  auto choice = std::make_shared<ProbabilityStep>();
  // What the listed pieces leave over goes to the plain colours, and it is never 0. With 20 and 30
  // the rest goes from 100 to 80 to 50; a further 50 is refused, 49 is not.
  int rest = 100;
  for (const auto& [name, percent] : falling->Members()) {
    const FeatureDefinition& feature = DefinitionOf(name, percent);
    if (feature.Size != Vec2Int{1, 1} || Named(name)->Sample.Components().empty())
      percent.Fail('"' + name + "\" cannot fall in; expected a piece of one cell");
    if (percent.Int() < 1 || percent.Int() >= rest) percent.Fail("expected per cents above 0, and below 100 together");
    rest -= percent.Int();
    std::vector<Feature> features;
    features.reserve(2);
    features.push_back(Named(name));
    if (!feature.Companion.empty()) features.push_back(Named(feature.Companion));
    // A coloured piece goes through OneOf even with a single choice, so that it can be collected
    // like the others.
    const Step piece = IsColoured(name) ? OneOf({name}) : std::make_shared<SimpleStep>(std::move(features));
    choice->StepsWithProbability.push_back({piece, float(percent.Int())});
    NoteUse(name);
  }
  choice->StepsWithProbability.push_back({OneOf(colours), float(rest)});
  return choice;
}

Step BoardSource::StepOf(const Cell& cell, Place place, bool isTop) {
  auto fixed = std::make_shared<SimpleStep>(std::vector{Named("ZudaDerSlot")});
  const Feature generator = Named("Generator");
  // The legend may name the generator itself, and it must not be added twice.
  if (isTop && !std::ranges::count(cell.features, generator)) fixed->Features.push_back(generator);
  fixed->Features.insert(fixed->Features.end(), cell.features.begin(), cell.features.end());
  if (cell.body) {
    // Cells are read from the top left, so one that no body has taken yet is the corner of a new one.
    if (bodies.contains(place)) {
      // The corner keeps the piece's own feature and the other cells take Rest in its place. In a
      // block of 2 by 2, AddBody enters all four places at the corner, so the other three end up
      // here.
      std::ranges::replace(fixed->Features, Named(cell.body->Name), Named(cell.body->Rest));
    } else {
      AddBody(place, cell.body->Size);
    }
    fixed->Features.push_back(bodies.at(place));
  }
  // Only features from the legend are noted here; the slot, an added generator and the body part
  // are not.
  for (const Feature& feature : cell.features) NoteUse(feature->Name);
  for (const std::string& colour : cell.colours) NoteUse(colour);

  auto step = std::make_shared<CompositeStepAnd>();
  step->InnerSteps.push_back(fixed);
  if (!cell.colours.empty()) step->InnerSteps.push_back(OneOf(cell.colours));
  return step;
}

void BoardSource::AddBody(Place place, Vec2Int size) {
  // Ids count from 1 when the list starts empty, and stay distinct because each body adds one
  // feature to it.
  const int id = int(level.AdditionalFeatures.size()) + 1;
  ComponentList part;
  part.push_back(Make<PartOfSolidBodyComponent>(id));
  const Feature body = std::make_shared<M3CFeature>(fmt::format("SolidBody_{}", id), std::move(part));
  level.AdditionalFeatures.push_back(body);
  level.HasAdditionalFeatures = true;
  for (int down = 0; down < size.Y; ++down) {
    for (int right = 0; right < size.X; ++right) {
      const Place other{place.row + down, place.column + right};
      // Fails when the block is cut short, runs off the board or meets another body. With a piece
      // 2 wide and a row of three equal letters, the third starts a new body and finds no partner.
      // The corner is entered too, which StepOf relies on. The corner is also what gets reported,
      // since the other place may lie outside the board.
      if (LetterAt(other) != LetterAt(place) || !bodies.emplace(other, body).second)
        Fail(place, fmt::format("expected a block of \"{}\", {} wide and {} high", LetterAt(place), size.X, size.Y));
    }
  }
}

char BoardSource::LetterAt(Place place) const {
  const std::vector<Json>& rows = source.At("board").Items();
  if (size_t(place.row) >= rows.size()) return Hole;
  const std::string& row = rows[size_t(place.row)].Text();
  return size_t(place.column) < row.size() ? row[size_t(place.column)] : Hole;
}

void BoardSource::Fail(Place place, const std::string& reason) const {
  const Json& row = source.At("board").Items()[size_t(place.row)];
  // The 1 steps over the quote that opens the row. The place must lie in an existing row.
  throw JsonError(row.Line(), row.Column() + 1 + place.column, reason);
}

void BoardSource::NoteUse(const std::string& feature) {
  // Inserting before following Product ends the recursion even when features name each other in a
  // circle.
  if (feature.empty() || !used.insert(feature).second) return;
  NoteUse(PieceDefinitions::All().Find(feature)->Product);
}

bool BoardSource::HasPiecesFor(const QuestTargetBase& goal) const {
  const auto has = [&](const ComponentClass* wanted) {
    return std::ranges::any_of(used, [&](const std::string& name) {
      return std::ranges::any_of(Named(name)->Components, [&](const auto& part) { return wanted->includes(*part); });
    });
  };
  const QuestTargetClass& kind = *QuestTargetClass::Find(goal.FullName());
  // The goal's own colour comes before the one of its kind. Different features may supply the
  // different pieces, but each has to be found, and a colour needs its own chip in use as well.
  const ChipMatching colour = goal.CollectedColour().value_or(kind.Colour);
  return std::ranges::all_of(kind.Pieces, has) &&
         (colour == ChipMatching::None || used.contains(std::string("Chip").append(ToString(colour))));
}

}  // namespace lumora::puzzle
