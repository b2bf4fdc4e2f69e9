/*
 * Builds a playable board from rows of text and runs a real core on it. The TestGame constructor
 * sets up the level, its cells and pieces, and the core's managers; the core itself is initialised
 * by the first Start, Tap or Do. Start and Do hand the first phase to Play, which follows the core
 * through the later ones and replaces the recorded results. Rows turns the board back into text.
 */
#include "puzzle/core/testing.h"

namespace lumora::puzzle {

void MakeColourPiece(Match3Chip& chip, ChipMatching colour) {
  chip.AddComponent<ColorPieceMatchingComponent>(colour);
  chip.AddComponent<MovesAccumulator>();
  chip.AddComponent<GravityApplierZudaDer>();
  chip.AddComponent<CollectableViewResultComponent>();
  chip.AddComponent<DestructibleChipComponent>();
  chip.AddComponent<DestructChipFinalizerComponent>();
  chip.AddComponent<DestructViewResultsComponent>();
  chip.AddComponent<DestructImmediatelyChipComponent>();
  chip.AddComponent<ScoreComponent>();
  chip.AddComponent<ScoreTotalCounterComponent>();
  chip.AddComponent<CollectableFlagComponent>();
}

void MakeTappableCell(Match3Slot& slot) {
  slot.AddComponent<MatchingGroupComponent>();
  slot.AddComponent<GravityNotifierZudaDer>();
  slot.AddComponent<GravityTestFlagComponent>();
  slot.AddComponent<ChipSetter>();
  slot.AddComponent<GravityHitDetectorComponent>();
}

// Each colour gets a model piece with the usual components and a blueprint made from them. The
// models sit behind unique_ptr, so the components keep their addresses when the vector grows.
RandomColours::RandomColours(Match3Random& random) : random(random) {
  for (ChipMatching colour :
       {ChipMatching::Red, ChipMatching::Green, ChipMatching::Blue, ChipMatching::Yellow, ChipMatching::Purple}) {
    models.push_back(std::make_unique<Match3Chip>(0));
    MakeColourPiece(*models.back(), colour);
    std::vector<const Component*> parts(models.back()->Components().begin(), models.back()->Components().end());
    blueprints.emplace_back(parts);
  }
}

Match3Chip* RandomColours::AddNextChipToSlot(Match3Slot& slot, int) {
  // Ids start at 1000, so on boards of up to 1000 cells they don't meet those of the pieces drawn
  // in the text.
  auto* chip = new Match3Chip(nextId++);
  blueprints[random.NextInt(int(blueprints.size()))].Build(*chip);
  slot.SetChip(chip);
  return chip;
}

TestGame::TestGame(const std::vector<std::string>& rows) : TestGame(rows, Options()) {}

TestGame::TestGame(const std::vector<std::string>& rows, Options options) : level(std::make_shared<Match3Level>()) {
  level->LimitationSetting.LimitValue = options.moves;
  level->QuestTargets = options.targets;
  level->MatchPatterns = options.patterns;
  level->Slots = Grid<std::unique_ptr<Match3Slot>>(int(rows[0].size()), int(rows.size()));
  for (int x = 0; x < level->Width(); ++x) {
    for (int y = 0; y < level->Height(); ++y) {
      // The text runs from the top down but y from the bottom up: with two rows, y = 1 reads
      // rows[0]. There must be at least one row, and none shorter than the first.
      char letter = rows[size_t(level->Height() - 1 - y)][size_t(x)];
      if (letter == '#') continue;
      auto& slot = level->Slots(x, y);
      slot = std::make_unique<Match3Slot>();
      options.cell(*slot);
      if (options.refill && y == level->Height() - 1) slot->AddComponent<GeneratorComponent>();
      if (letter == '.') continue;
      // Numbered column by column: on a board of height 2, the piece at (2, 0) gets 4.
      auto chip = std::make_unique<Match3Chip>(x * level->Height() + y);
      MakeColourPiece(*chip, ColourOf(letter));
      slot->SetChip(std::move(chip));
    }
  }
  if (options.refill) core.Services().Add<IChipFactory>().To<RandomColours>();
  options.managers(core);
  if (options.prepare) options.prepare(core);
  core.SetLoger(*this);
  seed = options.seed;
}

TestGame::~TestGame() = default;

void TestGame::Start() {
  // Only the first call gets past this, so Do can call Start every time.
  if (core.State() != CoreState::NotInited) return;
  core.InitCore(level, seed);
  Play(core.Start());
}

void TestGame::Tap(int x, int y) {
  ChipClickAction tap({x, y});
  Do(tap);
}

void TestGame::Do(IAction& action) {
  // On the first action this plays the start of the level, whose results the next Play throws
  // away. To look at them, call Start alone first.
  Start();
  Play(core.ProcessAction(action));
}

std::vector<TestGame::Result> TestGame::Shown(std::string_view name) const {
  std::vector<Result> found;
  for (const Result& result : results) {
    if (result.name == name) found.push_back(result);
  }
  return found;
}

std::vector<std::string> TestGame::Rows() {
  std::vector<std::string> rows;
  for (int y = level->Height(); y-- > 0;) {
    std::string& row = rows.emplace_back();
    for (int x = 0; x < level->Width(); ++x) {
      const Match3Slot* slot = level->Slots(x, y).get();
      const auto* colour = OnPiece<ColorPieceMatchingComponent>(slot);
      row += !slot ? '#' : !slot->Chip() ? '.' : colour ? ToString(colour->MatchingType)[0] : '?';
    }
  }
  return rows;
}

ChipMatching TestGame::ColourOf(char letter) {
  for (ChipMatching colour : {ChipMatching::Red, ChipMatching::Green, ChipMatching::Blue, ChipMatching::Yellow,
                              ChipMatching::Purple, ChipMatching::White, ChipMatching::Orange}) {
    // The same first letter that Rows prints, so what Rows gives for coloured pieces can be read
    // in again.
    if (ToString(colour)[0] == letter) return colour;
  }
  throw std::invalid_argument(std::string("No such piece: ") + letter);
}

void TestGame::Play(const GameBoardResults* phase) {
  results.clear();
  for (int number = 0; phase; ++number) {
    for (const ViewResult* result : phase->GetViewResults()) {
      results.push_back(
          {std::string(result->Name()), result->Details(), number, result->StartTimestamp, result->Duration});
    }
    // Goes on while the core says that its computing is not complete; a null phase ends the loop
    // too.
    phase = core.State() == CoreState::ComputingNotComplete ? core.ContinueCompute() : nullptr;
  }
}

}  // namespace lumora::puzzle
