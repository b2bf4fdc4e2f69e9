#include "tests/thrifty_player.h"

#include "framework/contracts/inventory.h"
#include "framework/contracts/story.h"

namespace lumora {

void ThriftyPlayer::SeeAtLeast(const std::string& name, int amount) {
  const auto item = Get<IInventoryItemsInfoManager>()->GetItemByName(name);
  const int owned = item ? Get<IInventoryManager>()->AmountOf(item->Id) : 0;
  if (owned < amount) throw Disappointment("the player has only " + std::to_string(owned));
}

void ThriftyPlayer::WinLevels(int count) {
  for (int tries = 0; count > 0; ++tries) {
    if (tries > 20) throw Disappointment("the level is too hard");
    TakeWhatIsOffered();
    PlayMissions();
    if (!TryLevel(tries)) continue;
    --count;
    tries = -1;
  }
  TakeWhatIsOffered();
  PlayMissions();
}

// True when it was won.
bool ThriftyPlayer::TryLevel(int blunders) {
  map.Listen();
  player.Tap("Play");
  player.Until([&] { return player.CanTap("Play") ? "the level does not start" : ""; });
  player.Wait(0.5);
  if (player.CanTap("All right")) {  // no life is left
    player.Tap("All right");
    run.PassHours(1);
    return false;
  }
  player.Play(Player::Skill::Hopeless, blunders);  // or each try would be the same game
  player.Play(Player::Skill::Greedy);
  player.Until([&] { return player.CanTap("Continue") || player.CanTap("Give up") ? "" : "the level does not end"; });
  const bool isWon = player.CanTap("Continue");
  if (isWon) {
    player.Tap("Continue");
  } else {
    player.Tap("Give up");
    player.SeePopup("LosePopup");
    player.Tap("Leave");
  }
  map.Listen();
  return isWon;
}

bool ThriftyPlayer::CanPayFor(const std::string& mission) {
  const auto tasks = Get<ITasksManager>();
  for (const Task& task : tasks->GetAllTasks())
    if (task->TaskId == mission) return tasks->HasEnoughResources(task);
  return false;
}

void ThriftyPlayer::PlayMissions() {
  for (std::string mission; !(mission = map.OfferedMission()).empty() && CanPayFor(mission);) map.PlayMission(mission);
}

void ThriftyPlayer::TakeWhatIsOffered() {
  map.Listen();
  if (player.CanTap("Gift")) player.Tap("Gift");
  player.Wait(1);
  if (player.CanTap("Collect")) player.Tap("Collect"), player.Wait(1);
  if (player.CanTap("Lovely!")) player.Tap("Lovely!");
  map.Listen();
  ClaimSeason();
}

void ThriftyPlayer::ClaimSeason() {
  if (!player.CanTap("RelicTrail_HudMeter")) return;
  player.Tap("RelicTrail_HudMeter");
  player.Wait(1.5);
  while (player.CanTap("Claim")) {
    player.Tap("Claim");
    player.Wait(2.5);
    player.Tap(player.CanTap("Put it on") ? "Put it on" : "Tap to continue");
    player.Wait(3);
  }
  player.Tap(player.CanTap("All right") ? "All right" : "Close");
  map.Listen();
}

}  // namespace lumora
