/*
 * Fills the table with a grid of chests, puts rewards in randomly chosen cells and passes on what
 * happens to the chests. The generator owns the list of chests; RewardsManager keeps a pointer to
 * that same list, so it sees the new chests after each refill. Clicks and the ends of their
 * animations go from a chest to the controller, which tells them as events of its own. Reset
 * empties the table, and the next GenerateChests builds it anew.
 */
#include "modules/shell_game/board_controller.h"

#include <algorithm>
#include <numeric>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"

namespace lumora::shell_game {

// --- chests

void ChestsGenerator::Inject(Injector& needs) {
  needs(world);
  needs(game);
  needs(settings);
  needs(random);
  needs(factory);
}

void ChestsGenerator::GenerateChests(int rewardsCount) {
  chests.clear();
  const std::vector<int> rewardCells = ChooseRewardCells(rewardsCount);
  if (container) world->Destroy(*container);
  container = world->Create("ChestsContainer");
  for (int row = 0; row < game->ChestRows; ++row) {
    for (int column = 0; column < game->ChestColumns; ++column) {
      // Cells are numbered row by row: with 3 columns, row 1 and column 2 make cell 5.
      const bool isEmpty = std::ranges::count(rewardCells, row * game->ChestColumns + column) == 0;
      const auto chest = factory->Create();
      chest->Init(*container, std::make_shared<Reward>(isEmpty));
      chest->SetPosition(settings->StartPosition + Vec3(settings->ChestColumnOffset * static_cast<float>(column), 0,
                                                        settings->ChestRowOffset * static_cast<float>(row)));
      chests.push_back(chest);
    }
  }
  const float scale = settings->ScaleFor(game->ChestRows, game->ChestColumns);
  // The chests were laid out from StartPosition towards growing rows and columns, and the
  // container now moves them so that StartPosition becomes the middle. With 3 columns 2 apart they
  // stand at 0, 2 and 4; toMiddle.x is 2 * (1 - 3) / 2 = -2, which gives -2, 0 and 2. The cast
  // comes before the division, so that 4 columns get their half step of 1.5.
  const Vec3 toMiddle(settings->ChestColumnOffset * static_cast<float>(1 - game->ChestColumns) / 2, 0,
                      settings->ChestRowOffset * static_cast<float>(1 - game->ChestRows) / 2);
  container->SetLocalScale({scale, scale, scale});
  // Scaling the container also scales the StartPosition within each chest's place, and the share
  // (1 - scale) makes up for it.
  container->SetPosition(settings->StartPosition * (1 - scale) + toMiddle * scale);
}

std::vector<int> ChestsGenerator::ChooseRewardCells(int count) {
  if (count < 0) {
    ZemblaLogger::LogError("rewardsCount has to be positive integer");
    return {};
  }
  std::vector<int> left(static_cast<size_t>(game->ChestRows * game->ChestColumns)), chosen;
  std::iota(left.begin(), left.end(), 0);
  while (count-- > 0) {
    // A drawn cell leaves the list, so no cell is chosen twice. The count must not exceed the
    // number of cells.
    const auto cell = left.begin() + random->NextInt(0, static_cast<int>(left.size()));
    chosen.push_back(*cell);
    left.erase(cell);
  }
  return chosen;
}

void ChestsGenerator::Reset() {
  // The list is emptied before the first chest goes, so Chests() doesn't hand out a chest that is
  // being destroyed.
  for (const auto& chest : std::exchange(chests, {})) {
    chest->Reset();
    chest->Destroy();
  }
}

// --- table

void BoardController::Inject(Injector& needs) {
  needs(world);
  needs(game);
  needs(settings);
  needs(generator);
  needs(shuffler);
  needs(rewardsManager);
}

void BoardController::Initialize() {
  const float scale = settings->ScaleFor(game->ChestRows, game->ChestColumns);
  // The shuffler gets the smaller distance between neighbours as it is after shrinking: offsets 1
  // and 1.5 at scale 0.5 give 0.5.
  shuffler->SetUp(Chests(), std::min(settings->ChestRowOffset, settings->ChestColumnOffset) * scale);
  rewardsManager->SetUp(Chests());
  hearing.push_back(shuffler->Ended.On([this] { Shuffled.Fire(); }));
  hearing.push_back(rewardsManager->RewardsShown.On([this] { RewardsShown.Fire(); }));
}

void BoardController::FixedTick() {
  const auto seconds = static_cast<float>(world->clock.fixedStep);
  rewardsManager->FixedTick(seconds);
  shuffler->FixedTick(seconds);
}

void BoardController::GenerateChests(int rewardsCount) {
  generator->GenerateChests(rewardsCount);
  hearingChests.clear();
  for (const auto& chest : Chests()) {
    hearingChests.push_back(chest->Clicked.On([this](IChest& clicked) { OnClicked(clicked); }));
    hearingChests.push_back(
        chest->ClickedAnimationFinished.On([this](IChest& clicked) { OnClickedAnimationFinished(clicked); }));
  }
}

void BoardController::OnClicked(IChest& chest) {
  // Noted before the event is fired, so the click counts as running while listeners react to it.
  running.push_back(&chest);
  ChestClicked.Fire(chest);
}

void BoardController::OnClickedAnimationFinished(IChest& chest) {
  ChestClickedAnimationFinished.Fire(chest);
  // Only the end of the last running click fires the common event: with A and B clicked, A's end
  // leaves B in the list, and B's end empties it. A chest that is not in the list, as after Reset,
  // fires nothing.
  if (std::erase(running, &chest) > 0 && running.empty()) AllClickedAnimationsFinished.Fire();
}

void BoardController::Reset() {
  // The list holds bare pointers, so it is cleared before the generator destroys the chests.
  running.clear();
  hearingChests.clear();
  generator->Reset();
  shuffler->Reset();
  rewardsManager->Reset();
}

}  // namespace lumora::shell_game
