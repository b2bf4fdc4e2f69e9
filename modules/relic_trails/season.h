#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <ranges>
#include <string>
#include <variant>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/rewards.h"

// A season is a track of tiers, each with a reward. The player's coins lead along it: they are not spent, and every
// tier needs its own number of them beyond the tiers before it.
namespace lumora {

class QVConfigGroup;

// --- as the configuration has it

struct SeasonGeneralInfo {
  std::string Title, Description;
  std::string PopupId;  // of the season's main window
  int UnlockPrice = 0;  // crystals to skip one tier
  void Describe(Fields& fields);
};

// An item of the player's wardrobe.
struct OutfitItemInfo {
  std::string CategoryId, ItemId, IconOverride, Title;
  void Describe(Fields& fields);
};
struct ThresholdGenericRewardEntity {
  Guid Item;
  int Quantity = 0;
  void Describe(Fields& fields);
};
struct ThresholdLootBoxRewardEntity {
  std::string LootBox, IconOverride;
  void Describe(Fields& fields);
};
struct ThresholdOutfitRewardEntity {
  OutfitItemInfo FemaleItem, MaleItem;
  void Describe(Fields& fields);
  const OutfitItemInfo& For(Gender gender) const { return gender == Gender::Female ? FemaleItem : MaleItem; }
};
using ThresholdRewardEntity =
    std::variant<ThresholdGenericRewardEntity, ThresholdLootBoxRewardEntity, ThresholdOutfitRewardEntity>;

struct ThresholdEntity {
  std::string Id;  // only kept
  ThresholdRewardEntity RewardEntity;
  int RequiredCoins = 0;  // beyond the tiers before it
  bool IsMilestone = false;
  int Index = 0;  // its place, as it is shown
  void Describe(Fields& fields);
};

// What some tiers need together.
int64_t CoinsFor(std::ranges::input_range auto&& tiers) {
  int64_t coins = 0;
  for (const ThresholdEntity& tier : tiers) coins += tier.RequiredCoins;
  return coins;
}

struct SeasonEntityWithThresholds {
  SeasonGeneralInfo SeasonInfo;
  std::vector<ThresholdEntity> Thresholds;  // at least one, in the order of their indexes
  void Describe(Fields& fields);
};

// Throws for what is missing or wrong. Nobody is promised an outfit that hangs in the given wardrobe already, but what
// the tier has "otherwise".
class SeasonEntityWithThresholdsMapper : public IMapper<QVConfigGroup, SeasonEntityWithThresholds> {
 public:
  explicit SeasonEntityWithThresholdsMapper(std::shared_ptr<IPlayerCustomizationManager> wardrobe = nullptr)
      : wardrobe(std::move(wardrobe)) {}
  std::shared_ptr<SeasonEntityWithThresholds> Map(const QVConfigGroup& season) override;

 private:
  ThresholdRewardEntity ReadReward(const QVConfigGroup& tier) const;

  const std::shared_ptr<IPlayerCustomizationManager> wardrobe;
};

// --- as it runs

enum class ThresholdState { Locked, Unlocked, Claimable, Complete };

struct RewardPicture {
  std::string RewardTitle;
  std::shared_ptr<Sprite> RewardSprite;
};

struct ThresholdData {
  lumora::ThresholdEntity ThresholdEntity;
  std::optional<RewardPicture> Female, Male;  // they differ for outfits, and may be missing there
  lumora::ThresholdState ThresholdState = ThresholdState::Locked;

  const std::optional<RewardPicture>& PictureFor(Gender gender) const {
    return gender == Gender::Female ? Female : Male;
  }
};

struct SeasonData {
  SeasonGeneralInfo SeasonEntity;
  int64_t EventId = -1;
  std::vector<ThresholdData> ThresholdsData;
  DateTime EndData;
  bool IsTutorial = false;
  bool IsClosed = false;  // only an open window shows it any more
  lumora::Gender Gender = lumora::Gender::Female;

  // Both are set by ComputeTiers: how far the player is on the way to the target, the last tier that the coins reach.
  int ThresholdAmount = 0, ThresholdProgress = 0;
  int TargetThreshold = 0;
  int ClaimableThreshold = -1;
  bool ProgressDone = false, AllCompleted = false;

  // With the coins of this season, and the last tier that was claimed (-1: none).
  void ComputeTiers(int64_t coins, int lastCompleted);
};
using Season = std::shared_ptr<SeasonData>;

// Finds names and pictures of the rewards.
class SeasonDataMapper {
 public:
  void Inject(Injector& needs);
  // Throws for a reward that nobody knows.
  Season Map(const SeasonEntityWithThresholds& season, int64_t eventId, DateTime end, bool isTutorial);

 private:
  std::shared_ptr<Sprite> BuiltIn(const std::string& name);
  void Depict(ThresholdData& tier, const ThresholdGenericRewardEntity& reward);
  void Depict(ThresholdData& tier, const ThresholdLootBoxRewardEntity& reward);
  void Depict(ThresholdData& tier, const ThresholdOutfitRewardEntity& reward);
  std::optional<RewardPicture> PictureOf(const OutfitItemInfo& outfit);

  std::shared_ptr<World> world;
  std::shared_ptr<ILootBoxManager> lootBoxes;
  std::shared_ptr<IInventoryItemsInfoManager> items;
  std::shared_ptr<IPlayerCustomizationManager> customization;
};

}  // namespace lumora
