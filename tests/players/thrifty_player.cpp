/*
 * Repeats one round until enough levels are won: take what is offered, play the missions that can
 * be paid for, then win a level. All input goes through the player and the map, while the game's
 * services are only asked about levels, missions and goods. Most steps end by listening, so that
 * dialogs do not stand in the way of the next tap.
 */
#include "tests/players/thrifty_player.h"

#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/story.h"

namespace lumora {

void ThriftyPlayer::SeeAtLeast(const std::string& name, int amount) {
  const auto item = Get<IInventoryItemsInfoManager>()->GetItemByName(name);
  // An item that is not known by this name counts as none owned.
  const int owned = item ? Get<IInventoryManager>()->AmountOf(item->Id) : 0;
  if (owned < amount) throw Disappointment("the player has only " + std::to_string(owned));
}

void ThriftyPlayer::WinLevels(int count) {
  player.takesGifts = player.closesSales = true;
  const auto levels = Get<ILevelManager>();
  // The count is checked after the missions, so the stars of the last level are spent as well: a
  // count of 1 gives two rounds of missions around one level. A negative count never meets zero
  // and runs until the current level is one completed before.
  for (;; --count) {
    TakeWhatIsOffered();
    PlayMissions();
    if (count == 0 || levels->WasCompletedBefore(levels->GetCurrentLevel())) return;
    map.WinLevel();
  }
}

bool ThriftyPlayer::CanPayFor(const std::string& mission) {
  const auto tasks = Get<ITasksManager>();
  for (const Task& task : tasks->GetAllTasks())
    if (task->TaskId == mission) return tasks->HasEnoughResources(task);
  // A mission that is not among the tasks cannot be paid for either, which ends the loop in
  // PlayMissions.
  return false;
}

void ThriftyPlayer::PlayMissions() {
  // Asks anew after each mission, since playing one changes what is offered and what is owned.
  for (std::string mission; !(mission = map.OfferedMission()).empty() && CanPayFor(mission);) {
    map.PlayMission(mission);
    OpenChests();
  }
}

void ThriftyPlayer::OpenChests() {
  while (player.CanTap("Open!")) Open();
  for (const char* chest : {"Little chest", "Bronze chest", "Silver chest"}) {
    while (player.CanTap(chest)) {
      player.Tap(chest);
      player.Tap("Start");
      run.PassHours(4);  // the longest that one takes
      Open();
    }
  }
}

void ThriftyPlayer::Open() {
  player.Tap("Open!");
  player.See("Tap to open!");
  player.TapBeside();
  player.Tap("Skip");
  player.See("Tap to continue");
  player.Wait(1);
  player.TapBeside();
  player.SeeNoPopup();
  map.Listen();
}

void ThriftyPlayer::TakeWhatIsOffered() {
  map.Listen();
  if (player.CanTap("TimeBonusdaily")) {
    player.Tap("TimeBonusdaily");
    player.Wait(1.5);
    if (player.CanTap("Collect")) {  // the server may just have told that it is not due yet
      player.Tap("Collect");
      player.Tap("Ok");
    }
    map.Listen();
  }
  ClaimSeason();
}

void ThriftyPlayer::ClaimSeason() {
  if (!player.CanTap("RelicTrail_HudMeter")) return;
  player.Tap("RelicTrail_HudMeter");
  // Gives the window time to come up before its buttons are looked for.
  player.Wait(1.5);
  while (player.CanTap("Claim")) {
    player.Tap("Claim");
    player.Wait(2.5);
    if (player.CanTap("Put it on")) {
      player.Tap("Put it on");
    } else if (player.CanTap("Tap to continue")) {  // the server may just have told that there is nothing to claim
      player.Tap("Tap to continue");
    }
    player.Wait(3);
  }
  if (player.CanTap("Lovely!")) player.Tap("Lovely!");  // the store has just told of a purchase
  player.Tap(player.CanTap("All right") ? "All right" : "Close");
  map.Listen();
}

}  // namespace lumora
