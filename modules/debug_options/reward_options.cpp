/*
 * Puts options on the debug panel that grant a chest, or open the reward screens and the shell
 * game directly. Each one looks up the manager it needs when it is run, and leaves out the action
 * if there is none. Those that open something hide the panel afterwards. The chosen chest and
 * IsFree are kept between runs and serve GrantChest.
 */
#include "modules/debug_options/reward_options.h"

#include "base/log.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/views.h"
#include "modules/shell_game/game_controller.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/story_modules.h"
#include "story/ui/progression/mission_node_manager.h"

namespace lumora {
namespace {

using Goods = QVInventoryItemsGenerated;

void TellClosed() { log::Info("Closed"); }

}  // namespace

void RewardOptions::Initialize() {
  Panel().Add(chest.AsOption("Chests", "Chest", 1, [] {}));
  Panel().Add("Chests", "+1", 2, [this] { GrantChest(); });
  Panel().Add("Chests", "Is Free", 3, IsFree);
  Panel().Add("Chests", "Start Test Chest Opening Flow", 4, [this] { OpenTestChest(); });
  Panel().Add("Minigames", "Start Shell Game", 0, [this] { StartShellGame(); });
  Panel().Add("Reward Screen", "Show Generic Reward Screen", 0, [this] { ShowItems(); });
  Panel().Add("Reward Screen", "Show Outfit Reward Screen", 0, [this] { ShowOutfit(); });
}

// Nothing happens without a manager or a chosen kind. One chest is asked for, so if it was refused
// it is the first in failed, and it is opened at once outside a slot.
void RewardOptions::GrantChest() {
  const auto chests = Find<IChestsManager>();
  const std::string* const kind = chest.GetSelection();
  if (!chests || !kind) return;
  std::vector<AddChestSuccess> added;
  std::vector<AddChestFailed> failed;
  chests->AddChests({{*kind, IsFree}}, added, failed);
  if (!failed.empty()) chests->TryOpenChestOutsideSlot(failed.front().Id, {});
}

void RewardOptions::OpenTestChest() {
  // Both are dereferenced for the rewards below. If either is missing, nothing opens and the panel
  // stays visible.
  const auto catalogue = Find<IInventoryItemsInfoManager>();
  const auto icons = Find<IItemsIconsManager>();
  if (!catalogue || !icons) return;
  const auto opening = std::make_shared<ChestOpeningFlowEntity>();
  opening->SetChest("BronzeChest", Guid::New());
  opening->SetRewards({{Goods::Coin_Id, 100}, {Goods::Star_Id, 10}, {Goods::BombQuest_Id, 1}}, *catalogue, *icons);
  Fire(StartChestOpeningFlowSignal{opening, nullptr, "debug"});
  Panel().SetVisible(false);
}

void RewardOptions::StartShellGame() {
  // Without the story's container there is no mission to ask about, so the game may start.
  const auto story = Find<Container>(BrackwaterContainer);
  if (story && story->Get<MissionNodeManager>()->ActiveMission())
    return log::Warning("A mission is running, and would not go on after the game");
  const auto launcher = Find<IMiniGameLauncher>();
  if (launcher) launcher->LaunchGame(std::make_shared<shell_game::ShellGameRewardInfo>());
  Panel().SetVisible(false);
}

void RewardOptions::ShowItems() {
  const auto screen = Find<IGenericRewardScreenManager>();
  const auto localization = project->Get<ILocalizationManager>();
  if (screen) screen->ShowRewards(localization->GetTranslation("REWARD!"), {{Goods::Crystal_Id, 5}}, TellClosed, false);
  Panel().SetVisible(false);
}

void RewardOptions::ShowOutfit() {
  // Static, so that the lambda below can use them without a capture, and they still exist if the
  // screen asks for the choice after this method has returned.
  static const std::string Category = "Hair", Item = "Female_H22";
  const auto choose = [wardrobe = Find<IPlayerCustomizationManager>()](bool puttingOn) {
    // The outfit is added and saved only when the player chose to put it on; after that it no
    // longer counts as new.
    if (!puttingOn || !wardrobe) return;
    wardrobe->AddItemAndSave(Category, Item);
    wardrobe->MarkItemNewState(Category, Item, false);
  };
  const auto screen = Find<IOutfitRewardScreenManager>();
  const auto localization = project->Get<ILocalizationManager>();
  if (screen) screen->ShowOutfit(localization->GetTranslation("NEW OUTFIT!"), Category, Item, TellClosed, choose);
  Panel().SetVisible(false);
}

}  // namespace lumora
