#include "modules/relic_trails/relic_trails_manager.h"

#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "framework/contracts/levels.h"
#include "framework/loading/loading_commands.h"
#include "framework/profile/claim.h"
#include "modules/relic_trails/season_popups.h"
#include "sdk/economy/inventory/qv_inventory.h"

namespace lumora {

void RelicTrailsManager::Inject(Injector& needs) {
  needs(profileManager);
  needs(inventory);
  needs(itemsManager);
  needs(catalogue);
  needs(customization);
  needs(rewards);
  needs(localization);
  needs(signalBus);
  needs(world);
  popups.Inject(needs);
  rest.Inject(needs);
}

void RelicTrailsManager::Init() {
  ItemNamed("Coin");  // without them there are no seasons
  followingInventory = signalBus->On<InventoryUpdatedSignal>([this](const auto&) {
    const int before = std::exchange(coins, CoinsThatCount());
    coins != before ? UpdateThresholds() : NoteWhatIsReached();
  });
  followingMap = signalBus->On<OnRegionsEnteredSignal>([this](const auto&) { ShowNextPrize(); });
  looking = world->EachSecond([this] {
    if (rest.Seconds() && rest.IsFree()) ShowNextPrize();
  });
  coins = CoinsThatCount();
}

// --- the season

void RelicTrailsManager::UpdateModel(Season next) {
  coins = CoinsThatCount();
  const bool goesOn = season && next && season->EventId == next->EventId &&
                      season->ThresholdsData.size() == next->ThresholdsData.size();
  if (goesOn) {  // the window may be open on it
    next->Gender = season->Gender;
    *season = *next;
  } else {
    if (season) season->IsClosed = true;
    season = std::move(next);
  }
  UpdateThresholds();
}

void RelicTrailsManager::EndSeason(const SeasonWay& way, int coins) {
  if (way.ActiveGameEventId >= 0 && !way.Promise) return;  // what it gave nobody knows: its coins are the next one's
  const Guid coin = ItemNamed("Coin");
  using Claim = ClaimOf<RelicTrailsPlayerProfile>;
  const Claim claim(std::to_string(way.ActiveGameEventId), Claim::Lack::IsForgiven);  // or all would stay for the next
  if (const int amount = std::min(coins, inventory->AmountOf(coin)); amount > 0)
    itemsManager->DisposeItem({coin, amount}, "");
}

void RelicTrailsManager::PayWhatIsOwed() {
  for (const OwedPrize& prize : std::exchange(Progress().Owed, {})) try {
      if (profileManager->GetOrEmpty<ClaimsPlayerProfile>()->Counts(prize.Claim)) continue;  // on another device
      if (!rewards->CanGrant(prize.Tier.RewardEntity)) {
        Progress().Owed.push_back(prize);  // until its box is known
        continue;
      }
      const RecentClaim claim(*profileManager, prize.Claim);
      const std::string title = Compose(localization->GetTranslation("{0} is over.\nThis is still yours!"),
                                        {localization->GetTranslation(prize.SeasonTitle)});
      unseenPrizes.push_back(rewards->Grant(prize.Tier.RewardEntity, title, false));
      profileManager->Save();
    } catch (const std::exception& error) {
      ZemblaLogger::LogError("RelicTrailsManager:: Can't pay \"{0}\". {1}", {prize.Claim, error.what()});
    }
}

std::string RelicTrailsManager::ClaimName(const std::string& what, int number) const {
  return SeasonClaim(Progress().ActiveGameEventId, what, number);
}

void RelicTrailsManager::ShowNextPrize() {
  if (unseenPrizes.empty()) return;
  const RewardScreen show = std::move(unseenPrizes.front());
  unseenPrizes.pop_front();
  show([this] {
    if (!rest.Seconds()) ShowNextPrize();  // on the story's map it waits for its turn
  });
}

const Season& RelicTrailsManager::PrepareAndGetSeasonData() {
  if (season) season->ComputeTiers(Progress().CoinsThatCount(coins), Progress().LastCompletedThreshold);
  return season;
}

void RelicTrailsManager::UpdateThresholds() {
  NoteWhatIsReached();
  OnSeasonDataUpdate.Fire(PrepareAndGetSeasonData());
  signalBus->Fire(OnRelicTrailsDataUpdateSignal{});
}

// Not with a mission's reward, which shows before it is granted: a mission that is left has never begun.
void RelicTrailsManager::NoteWhatIsReached() {
  const Guid coin = ItemNamed("Coin");
  const int announced = std::max(inventory->AmountOf(coin) - inventory->SpendableAmountOf(coin), 0);
  if (Progress().Reach(coins - announced)) profileManager->Save();
}

bool RelicTrailsManager::IsTutorialCondition() {
  return season && season->IsTutorial && season->ThresholdsData.front().ThresholdState == ThresholdState::Claimable;
}

// --- coins

Guid RelicTrailsManager::ItemNamed(const std::string& name) const {
  const auto item = catalogue->GetItemByName(name);
  return item ? item->Id : throw std::invalid_argument(name + " item is not found");
}

int RelicTrailsManager::GetCoinsAmount() const {
  const auto coin = catalogue->GetItemByName("Coin");
  int64_t amount = coin ? inventory->AmountOf(coin->Id) : 0;
  for (const SeasonWay& way : Progress().Aside) amount -= way.KeptCoins();
  return static_cast<int>(std::max<int64_t>(amount, 0));
}

int RelicTrailsManager::CoinsThatCount() const { return QVInventory::IsOutdated() ? 0 : GetCoinsAmount(); }

// --- the main window

void RelicTrailsManager::OpenMainWindow() {
  if (!season) ApplyNews();  // one may have come since the last loading screen: such as after a reinstall
  if (!PrepareAndGetSeasonData()) return popups.Open<NoEventPopup>({}, {.OpenBehaviour = OpenBehaviour::Queue});
  season->Gender = customization->Gender();
  const RelicTrailsScreenPopupEntity data{season,
                                          [this](Callback onShown) { OnClaimCurrentReward(std::move(onShown)); },
                                          [this](int tier, Callback onClosed) { OnSkip(tier, std::move(onClosed)); }};
  const auto open = [=, this](const std::string& popup, OnFailure onFailed) {
    const auto closed = [signals = signalBus](auto&) { signals->Fire(OnRelicTrailsVisibleSignal{false}); };
    popups.OpenAs<RelicTrailsScreenPopupView>(
        popup, data, {.OpenBehaviour = OpenBehaviour::Queue, .OnClosed = closed, .OnFailed = std::move(onFailed)});
  };
  signalBus->Fire(OnRelicTrailsVisibleSignal{true});
  open(season->SeasonEntity.PopupId, [=, signals = signalBus](const std::exception&) {
    open("RelicTrail_FTUE", [signals](const std::exception&) { signals->Fire(OnRelicTrailsVisibleSignal{false}); });
  });
}

void RelicTrailsManager::OnClaimCurrentReward(Callback onShown) {
  PrepareAndGetSeasonData();
  if (!season || isShowingReward) return;
  const int tier = season->ClaimableThreshold;
  if (tier < 0) return Call(onShown);  // another device has claimed it meanwhile
  const ThresholdRewardEntity reward = season->ThresholdsData[tier].ThresholdEntity.RewardEntity;
  if (!rewards->CanGrant(reward)) return Call(onShown);
  isShowingReward = true;
  const auto closed = [this, onShown] {
    isShowingReward = false;
    Call(onShown);
    UpdateThresholds();
  };
  const RecentClaim claim(*profileManager, ClaimName("prize", tier));
  Progress().LastCompletedThreshold = tier;
  rewards->GrantAndShowReward(reward, closed);
  profileManager->Save();
  UpdateThresholds();
}

void RelicTrailsManager::OnSkip(int tier, Callback onClosed) {
  if (!season) return;
  const auto opened = [signals = signalBus, crystal = ItemNamed("Crystal")](auto&) {
    constexpr int OverTheWindow = 25;
    signals->Fire(StartCollectingRewardsSignal{{crystal}, false, OverTheWindow});
  };
  const auto closed = [signals = signalBus, onClosed](auto&) {
    signals->Fire(EndCollectingRewardsSignal{});
    Call(onClosed);
  };
  const bool isLast = tier + 1 == std::ssize(season->ThresholdsData);
  popups.Open<RelicTrailsSkipTierPopup>({tier, season->SeasonEntity.UnlockPrice, isLast,
                                         [this, tier, offered = season, price = season->SeasonEntity.UnlockPrice] {
                                           const bool isSame =
                                               offered == season && price == season->SeasonEntity.UnlockPrice;
                                           return !isSame || PayForSkip(tier);  // or what was offered is no more
                                         }},
                                        {.OnOpened = opened, .OnClosed = closed});
}

// The target's whole need is added, not only what was missing. Nobody pays for a tier that is reached.
bool RelicTrailsManager::PayForSkip(int tier) {
  PrepareAndGetSeasonData();
  if (!season || season->TargetThreshold != tier || season->ProgressDone) return true;
  const Guid crystal = ItemNamed("Crystal");
  const int price = season->SeasonEntity.UnlockPrice;
  if (inventory->SpendableAmountOf(crystal) < price) return signalBus->Fire(NotEnoughCurrencySignal{}), false;
  Progress().VirtualCoins += season->ThresholdAmount;
  Progress().ReachedThreshold = tier;  // coins of the tiers before it may have been lost
  const RecentClaim claim(*profileManager, ClaimName("skip", tier));
  itemsManager->DisposeItem({crystal, price}, "");
  profileManager->Save();
  UpdateThresholds();
  return true;
}

// --- rewards

void RelicTrailsRewardManager::Inject(Injector& needs) {
  needs(itemsManager);
  needs(catalogue);
  needs(lootBoxes);
  needs(rewardScreen);
  needs(outfitScreen);
  needs(customization);
  needs(localization);
}

bool RelicTrailsRewardManager::CanGrant(const ThresholdRewardEntity& reward) {
  if (const auto* const things = std::get_if<ThresholdGenericRewardEntity>(&reward))
    return catalogue->GetItemById(things->Item).has_value();
  const auto* const box = std::get_if<ThresholdLootBoxRewardEntity>(&reward);
  return !box || lootBoxes->TryGetLootBoxNameById(box->LootBox);
}

void RelicTrailsRewardManager::GrantAndShowReward(const ThresholdRewardEntity& reward, Callback onClosed) {
  constexpr bool LocksAmounts = true;
  const bool isOutfit = std::holds_alternative<ThresholdOutfitRewardEntity>(reward);
  Grant(reward, localization->GetTranslation(isOutfit ? "NEW OUTFIT!" : "REWARD!"), LocksAmounts)(std::move(onClosed));
}

RewardScreen RelicTrailsRewardManager::Grant(const ThresholdRewardEntity& reward, const std::string& title,
                                             bool locksAmounts) {
  if (const auto* const outfit = std::get_if<ThresholdOutfitRewardEntity>(&reward)) return GrantOutfit(*outfit, title);
  Items items;
  if (const auto* const things = std::get_if<ThresholdGenericRewardEntity>(&reward)) {
    items = {{things->Item, things->Quantity}};
  } else {
    items = lootBoxes->OpenLootBox(std::get<ThresholdLootBoxRewardEntity>(reward).LootBox);
  }
  if (!items.empty()) itemsManager->GrantItems(items, "", locksAmounts);
  return
      [=, screen = rewardScreen](Callback onClosed) { screen->ShowRewards(title, items, std::move(onClosed), false); };
}

RewardScreen RelicTrailsRewardManager::GrantOutfit(const ThresholdOutfitRewardEntity& reward,
                                                   const std::string& title) {
  for (const OutfitItemInfo* item : {&reward.FemaleItem, &reward.MaleItem})
    customization->GrantItem(item->CategoryId, item->ItemId, true);
  return [=, this](Callback onClosed) {
    const OutfitItemInfo& own = reward.For(customization->Gender());
    const auto choose = [reward, own, wardrobe = customization](bool puttingOn) {
      if (!puttingOn) return;
      wardrobe->AddItemAndSave(own.CategoryId, own.ItemId);
      for (const OutfitItemInfo* item : {&reward.FemaleItem, &reward.MaleItem})
        wardrobe->MarkItemNewState(item->CategoryId, item->ItemId, false);
    };
    outfitScreen->ShowOutfit(title, own.CategoryId, own.ItemId, std::move(onClosed), choose);
  };
}

}  // namespace lumora
