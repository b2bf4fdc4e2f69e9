/*
 * Takes the player from a completed mission through a mini-game to its reward. MiniGameConsumer
 * launches a game if there is a ticket and spends that once the game starts; MiniGameLauncher pays
 * at the first Finished, shows the popup and fires the exit; MiniGameRewardFlyOffManager picks up
 * ReceivedRewards when the map has loaded and lets the missions go on. The signals have to come in
 * that order, and isGameStarted keeps a second launch out until Exit.
 */
#include "modules/mini_games/mini_game_launcher.h"

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "framework/contracts/story.h"
#include "framework/profile/claim.h"
#include "modules/mini_games/mini_game_reward_popup.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/missions/mission_models.h"
#include "story/missions/progress/story_profile.h"

namespace lumora {
namespace {

// By the last new mission: played on two devices, it has brought one ticket for both.
std::string MiniGameName(const std::string& what, IPlayerProfileManager& profiles) {
  // After a last mission "m1" the reward is named "mini-game reward m1", and before any mission
  // just "mini-game reward". The word in what keeps ticket and reward apart.
  const auto story = profiles.GetOrEmpty<StoryProgressPlayerProfile>();
  return "mini-game " + what + (story->CompletedMissions.empty() ? "" : ' ' + story->CompletedMissions.back());
}

}  // namespace

// --- launcher

void MiniGameLauncher::Inject(Injector& needs) {
  needs(signalBus);
  needs(profileManager);
  needs(audioManager);
  needs(rewardManager);
  needs(seedManager);
  needs(itemsIconsManager);
  needs(localization);
  popups.Inject(needs);
}

bool MiniGameLauncher::LaunchGame(const MiniGameInfo& info) {
  // Sets the flag and tests its old value in one go. A refused launch leaves it set, since the
  // running game still owns it.
  if (std::exchange(isGameStarted, true)) {
    ZemblaLogger::LogError("Can't launch the mini-game, because one is running already.");
    return false;
  }
  signalBus->Fire(LoadMiniGameSceneSignal{info});
  return true;
}

void MiniGameLauncher::OnMiniGameInitialized(const MiniGameInitializedSignal& signal) {
  // Subscribes before the game is made ready, so that its end cannot be missed.
  finished = signal.MiniGame->Finished.On([this](const MiniGameInfo& info, bool won) { OnFinished(info, won); });
  signal.MiniGame->MakeReadyToStart();
}

void MiniGameLauncher::OnFinished(const MiniGameInfo& info, bool won) {
  // Comes first, so that a game which reports its end twice is paid once.
  finished.End();
  // PayReward and ShowResult both read the result, so it has to be set before them. The
  // transaction is filled in by PayReward.
  info->GameResult = GameResult{won, nullptr};
  audioManager->FadeOutMusic();
  audioManager->FadeInMusic(won ? info->WinMusic() : info->LoseMusic());
  ReceivedRewards = PayReward(*info);
  ShowResult(info, ReceivedRewards);
}

Items MiniGameLauncher::PayReward(IMiniGameInfo& info) {
  const std::string pool = info.GameResult->Win ? info.WinRewardConfigName() : info.LoseRewardConfigName();
  const RepeatedClaim claim(*profileManager, MiniGameName("reward", *profileManager));
  // The last argument locks the counters until the reward screen shows the items on the map.
  const GrantRewardResults reward = rewardManager->GetRewardsAndGain(pool, seedManager->GenerateRandom(), true);
  profileManager->Save();
  info.GameResult->Transaction = reward.Transaction;
  for (const auto& result : reward.RewardResults)
    if (!dynamic_cast<const ItemRewardResult*>(result.get()))
      ZemblaLogger::LogError("Item type for received reward is not supported!");
  return reward.GrantedItems;
}

void MiniGameLauncher::ShowResult(const MiniGameInfo& info, const Items& rewards) {
  using View = MiniGameRewardPopupView;
  const bool won = info->GameResult->Win;
  RewardPopupData data;
  data.Title = localization->GetTranslation(won ? "You did it!" : info->WasClose ? "Oh, so close!" : "Not this time!");
  for (const BaseInventoryItemEntity& item : rewards)
    data.Rewards.push_back({item, itemsIconsManager->GetIconSprite(item.Id)});
  // The popup outlives this call, so the callbacks hold their own copy of info. A popup that fails
  // to open leads to Exit too; otherwise the flag would stay set and no game could be launched
  // again.
  popups.OpenAs<View>(won ? View::WinPopupId : View::LosePopupId, std::move(data),
                      {.OpenBehaviour = OpenBehaviour::Queue,
                       .OnClosed = [=, this](View&) { Exit(info); },
                       .OnFailed = [=, this](const std::exception&) { Exit(info); }});
}

void MiniGameLauncher::Exit(const MiniGameInfo& info) {
  // The flag falls after the signal, so a launch requested while the exit is being handled is
  // still refused.
  signalBus->Fire(ExitMiniGameSceneSignal{info});
  isGameStarted = false;
}

// --- tickets

void MiniGameConsumer::Inject(Injector& needs) {
  needs(container);
  needs(missions);
  needs(inventoryManager);
  needs(itemsManager);
  needs(profileManager);
}

void MiniGameConsumer::OnMissionNodeCompleted(const OnMissionNodeCompletedSignal& signal) {
  if (missions->Running()) return;  // an answer has ended, and the one that asked still needs its map
  // A chapter ends together with its last mission. The story's last one ends once more at each start, and then leads
  // to the game that was left before it began.
  if (isTicketDue && signal.CommonModel && signal.CommonModel->GetSubModel<ChapterModel>()) return;
  const auto launcher = container->Get<IMiniGameLauncher>();
  const auto ticket = inventoryManager->GetItem(QVInventoryItemsGenerated::ShellGame_Id);
  const auto miniGames = container->All<IMiniGameInfo>();
  if (miniGames.empty()) {
    return ZemblaLogger::LogError(
        "No minigames bound. Please implement IMiniGameInfo for specific minigame and bind it to project container");
  }
  // LaunchGame stands last, so nothing is launched without a ticket, and a refused launch makes no
  // ticket due.
  if (ticket && ticket->Amount != 0 && launcher->LaunchGame(miniGames.front())) isTicketDue = true;
}

void MiniGameConsumer::OnMiniGameStarted(const MiniGameStartedSignal&) {
  // A game that was launched directly, and not from here, has no ticket due and costs nothing.
  if (!std::exchange(isTicketDue, false)) return;
  const RepeatedClaim claim(*profileManager, MiniGameName("ticket", *profileManager));
  itemsManager->DisposeItem({QVInventoryItemsGenerated::ShellGame_Id, 1}, "");
  profileManager->Save();
}

// --- back on the map

void MiniGameRewardFlyOffManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(launcher);
  needs(rewardScreen);
}

void MiniGameRewardFlyOffManager::OnLoadingComplete(const OnLoadingCompleteSignal& signal) {
  if (signal.LoadingContextEntity.LoadingReason != LoadingContextEntity::DIRECTION_TO_MAP) return;
  // Takes the rewards out, so that the next loading of the map does not show them again.
  const Items rewards = std::exchange(launcher->ReceivedRewards, {});
  if (rewards.empty()) return;
  // Set before the loading screen closes, whose call to ResumeMissions is then held back; finish
  // makes up for it.
  isShowing = true;
  const auto finish = [this] {
    isShowing = false;
    ResumeMissions();
  };
  rewardScreen->ShowRewards("", rewards, finish, true);
}

void MiniGameRewardFlyOffManager::ResumeMissions() {
  if (!isShowing) signalBus->Fire(SetMissionsSuspendedStateSignal{false});
}

}  // namespace lumora
