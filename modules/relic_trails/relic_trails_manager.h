#pragma once
#include <deque>
#include <functional>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"
#include "modules/relic_trails/relic_trails_profile.h"
#include "modules/relic_trails/season.h"
#include "ui/hud/map_rest.h"

namespace lumora {

class RelicTrailsRewardManager;
using RewardScreen = std::function<void(Callback onClosed)>;

// Asks before a tier is skipped.
struct TierSkipPopupData {
  int TierToSkip = 0, SkipCost = 0;
  bool IsLast = false;                    // the season ends with it
  std::function<bool()> OnSkipConfirmed;  // false when there are too few crystals, and the player may still want it
};

// What the main window shows, and what can be done there. The callbacks come when the window should look anew.
struct RelicTrailsScreenPopupEntity {
  Season SeasonData;
  std::function<void(Callback onShown)> OnClaimCurrentReward;
  std::function<void(int tier, Callback onClosed)> OnSkip;
};

// The season that runs, and the player's way along it. Which one runs is RelicTrailsGameEventManager's to say.
class RelicTrailsManager : public IRelicTrailsManager {
 public:
  Event<const Season&> OnSeasonDataUpdate;  // null: none

  void Inject(Injector& needs);
  void Init();

  void UpdateModel(Season season);                  // null: none
  void EndSeason(const SeasonWay& way, int coins);  // for good: its coins go
  void PayWhatIsOwed();                             // by seasons that are over, to be shown on the map

  const Season& PrepareAndGetSeasonData();  // computed anew
  int GetCoinsAmount() const;               // of this season, or for the next; 0 where the catalogue has no coins
  bool IsTutorialCondition() override;      // the tutorial season's first tier can be claimed

  void OpenMainWindow();
  void OnClaimCurrentReward(Callback onShown);
  void OnSkip(int tier, Callback onClosed);
  bool IsShowingReward() const { return isShowingReward; }

 private:
  RelicTrailsPlayerProfile& Progress() const { return *profileManager->GetOrEmpty<RelicTrailsPlayerProfile>(); }
  Guid ItemNamed(const std::string& name) const;
  int CoinsThatCount() const;  // none while they may be those of a season that another device has ended
  void UpdateThresholds();
  void NoteWhatIsReached();
  void ShowNextPrize();
  bool PayForSkip(int tier);
  std::string ClaimName(const std::string& what, int number) const;

  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<IInventoryManager> inventory;
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IInventoryItemsInfoManager> catalogue;
  std::shared_ptr<IPlayerCustomizationManager> customization;
  std::shared_ptr<RelicTrailsRewardManager> rewards;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<World> world;
  PopupOpener popups;

  Season season;
  int coins = 0;
  bool isShowingReward = false;
  std::deque<RewardScreen> unseenPrizes;  // of a season that has closed
  MapRest rest;
  Subscription followingInventory, followingMap, looking;
};

// Grants a tier's reward.
class RelicTrailsRewardManager {
 public:
  void Inject(Injector& needs);
  // Not before its box has come with the configuration, nor an item that only a newer version of the game knows.
  bool CanGrant(const ThresholdRewardEntity& reward);
  void GrantAndShowReward(const ThresholdRewardEntity& reward, Callback onClosed);
  // The screen that it returns may open later, or never. The title tells why it comes.
  RewardScreen Grant(const ThresholdRewardEntity& reward, const std::string& title, bool locksAmounts);

 private:
  RewardScreen GrantOutfit(const ThresholdOutfitRewardEntity& reward, const std::string& title);

  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IInventoryItemsInfoManager> catalogue;
  std::shared_ptr<ILootBoxManager> lootBoxes;
  std::shared_ptr<IGenericRewardScreenManager> rewardScreen;
  std::shared_ptr<IOutfitRewardScreenManager> outfitScreen;
  std::shared_ptr<IPlayerCustomizationManager> customization;
  std::shared_ptr<ILocalizationManager> localization;
};

}  // namespace lumora
