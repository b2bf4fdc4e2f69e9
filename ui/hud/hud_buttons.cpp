#include "ui/hud/hud_buttons.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "engine/services/container.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/views.h"

namespace lumora {

void HudPlayButtonContainerView::Describe(Fields& fields) {
  fields("checkmark", checkmark);
  fields("text", text);
  fields("prefix", prefix);
  fields("playBtn", playBtn);
  fields("playButtonAnimator", playButtonAnimator);
  fields("ToDefaultAnimationTriggerName", ToDefaultAnimationTriggerName);
  fields("ToInvitingAnimationTriggerName", ToInvitingAnimationTriggerName);
}

void HudPlayButtonContainerView::Inject(Injector& needs) {
  needs(levelManager);
  needs(localization);
}

void HudPlayButtonContainerView::SetInviting(bool inviting) {
  if (std::exchange(isInviting, inviting) == inviting) return;
  const std::string& trigger = inviting ? ToInvitingAnimationTriggerName : ToDefaultAnimationTriggerName;
  if (playButtonAnimator && !trigger.empty()) playButtonAnimator->SetTrigger(trigger);
}

void HudPlayButtonContainerView::UpdateLevelIndex() {
  const Level level = levelManager->GetCurrentLevel();
  if (!level) return;
  const bool isAllWon = levelManager->WasCompletedBefore(level) && !levelManager->GetNextLevel(level);
  checkmark->SetActive(isAllWon);
  text->Owner().SetActive(!isAllWon);
  text->text = localization->GetTranslation(prefix) + std::to_string(level->levelId.Index);
}

void HudPlayButtonContainerView::EnablePlayBtn(bool on) { playBtn->interactable = on; }

void CallPopupOnClick::Describe(Fields& fields) {
  fields("popupId", popupId);
  fields.Operation("Click", &CallPopupOnClick::Click);
}

void CallPopupOnClick::CheckContent(ContentCheck& check) const {
  if (popupId.empty()) check.Refuse(*this, "it needs the id of its popup (popupId)");
}

void CallPopupOnClick::Inject(Injector& needs) {
  needs(assetsManagerAsync);
  needs(popupViewManager);
}

void CallPopupOnClick::Click() {
  if (!MayOpen()) return;
  PopupDataEntity request;
  request.PopupId = popupId;
  request.OpenBehaviour = OpenBehaviour::Queue;
  request.BundlesManagerAsync = assetsManagerAsync;
  popupViewManager->OpenPopup(std::move(request));
}

void CallPopupOnClickWithConditions::Describe(Fields& fields) {
  CallPopupOnClick::Describe(fields);
  fields("booleanConditions", booleanConditions);
}

bool CallPopupOnClickWithConditions::MayOpen() const {
  return std::ranges::all_of(booleanConditions, [](const auto& one) { return !one.Condition || one.Holds(); });
}

void OpenPopupIfShopAllows::Describe(Fields& fields) {
  CallPopupOnClick::Describe(fields);
  fields.Operation("OnClick", &CallPopupOnClick::Click);
}

void OpenPopupIfShopAllows::Inject(Injector& needs) {
  CallPopupOnClick::Inject(needs);
  needs(shopViewDisplayHandler);
}

bool OpenPopupIfShopAllows::MayOpen() const { return !shopViewDisplayHandler->IsShopOpen(); }

}  // namespace lumora
