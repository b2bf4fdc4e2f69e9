/*
 * Fills the result popup with its title and reward icons, and ignores attempts to hide it until
 * its content has called AllowTapToContinue.
 */
#include "modules/mini_games/mini_game_reward_popup.h"

#include "engine/assets/content_check.h"

namespace lumora {

void MiniGameRewardPopupView::Describe(Fields& fields) {
  PopupWith::Describe(fields);
  fields("title", title);
  fields("rewardIconsGrid", rewardIconsGrid);
  fields.Operation("AllowTapToContinue", &MiniGameRewardPopupView::AllowTapToContinue);
}

void MiniGameRewardPopupView::CheckContent(ContentCheck& check) const {
  PopupWith::CheckContent(check);
  check.MustCall(*this, "AllowTapToContinue");
  if (!title || !rewardIconsGrid) check.Refuse(*this, "a title and a rewardIconsGrid are needed");
}

void MiniGameRewardPopupView::Open() {
  // A popup that is opened again has to wait anew. Resetting first keeps a permission given during
  // the opening.
  mayTapToContinue = false;
  PopupWith::Open();
  title->text = Data().Title;
  rewardIconsGrid->InstantiateItems(Data().Rewards, false);
}

void MiniGameRewardPopupView::Hide() {
  if (mayTapToContinue) PopupWith::Hide();
}

}  // namespace lumora
