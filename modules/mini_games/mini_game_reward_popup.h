#pragma once
#include <vector>

#include "engine/widgets/text.h"
#include "framework/popups/popup.h"
#include "modules/reward_screens/reward_icons_grid.h"

namespace lumora {

struct RewardPopupData {
  std::string Title;
  std::vector<InventoryItemWithIconEntity> Rewards;
};

// How a mini-game has ended, and what it has paid. A tap beside it closes it as soon as it says so; its button always.
class MiniGameRewardPopupView : public PopupWith<RewardPopupData> {
 public:
  static constexpr const char* WinPopupId = "win_popup";
  static constexpr const char* LosePopupId = "lose_popup";

  void AllowTapToContinue() { mayTapToContinue = true; }

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Open() override;
  void Hide() override;

 private:
  Ref<Text> title;
  Ref<RewardIconsGrid> rewardIconsGrid;
  bool mayTapToContinue = false;
};

}  // namespace lumora
