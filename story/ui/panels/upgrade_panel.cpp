#include "story/ui/panels/upgrade_panel.h"

#include "engine/assets/content_check.h"
#include "engine/widgets/controls.h"
#include "story/ui/panels/ui_navigation.h"
#include "story/ui/views/view_parts.h"

namespace lumora {

void UpgradeStateView::Describe(Fields& fields) {
  fields("button", button);
  fields("stateIcon", stateIcon);
  fields("stateBackground", stateBackground);
  fields("selectedStateBackground", selectedStateBackground);
  fields("notSelectedStateBackground", notSelectedStateBackground);
}

void UpgradeStateView::OnCreate() {
  AddAutoListener(ButtonAutoListener(*button, [this] { Call(onSelectStateCallback, ContextData->stateIndex); }));
}

void UpgradeStateView::OnInitialize() { stateIcon->sprite = ContextData->icon; }
void UpgradeStateView::SelectedState() { stateBackground->sprite = selectedStateBackground; }
void UpgradeStateView::NotSelectedState() { stateBackground->sprite = notSelectedStateBackground; }

void UpgradePanel::Describe(Fields& fields) {
  BasePanel::Describe(fields);
  fields("stateViews", stateViews);
  fields("confirmButton", confirmButton);
  fields("discardButton", discardButton);
  fields("changeViewAnimationController", changeViewAnimationController);
}

void UpgradePanel::CheckContent(ContentCheck& check) const {
  if (!confirmButton || !discardButton || !changeViewAnimationController)
    return check.Refuse(*this, "needs both buttons and a changeViewAnimationController");
  changeViewAnimationController->Need(check);
}

void UpgradePanel::OnCreate() {
  AddAutoListener(ButtonAutoListener(*confirmButton, [this] { Decide(handlers.onConfirm); }));
  AddAutoListener(ButtonAutoListener(*discardButton, [this] { Decide(handlers.onDiscard); }));
  Keep(changeViewAnimationController->OnHideComplete.On([this] { Close(); }));
}

void UpgradePanel::Initialize(UINavigationService& navigation, const UpgradeViewModel& offer, Handlers given) {
  uiNavigationService = navigation;
  handlers = std::move(given);
  Initialize(offer);
}

void UpgradePanel::OnInitialize() {
  ShowHudBars(false);
  allUpgradeStateViews = stateViews->Spawn<UpgradeStateView>(ContextData->GetListOfUpgradeViewItemModel(), Services());
  for (const Ref<UpgradeStateView>& view : allUpgradeStateViews)
    view->SetSelectHandler([this](int index) {
      if (index != currentStateIndex) Select(index);
    });
  Select(ContextData->StartStateIndex);
}

void UpgradePanel::Select(int index) {
  currentStateIndex = index;
  for (int i = 0; const Ref<UpgradeStateView>& view : allUpgradeStateViews)
    i++ == index ? view->SelectedState() : view->NotSelectedState();
  Call(handlers.onSelect, index);
}

// Only the first answer counts: its buttons can still be hit while it goes.
void UpgradePanel::Decide(const Callback& tell) {
  const Callback answer = tell;
  handlers = {};
  ShowHudBars(true);
  Call(answer);
  changeViewAnimationController->ChangeView();
}

// For an upgrade they are left to its mission.
void UpgradePanel::ShowHudBars(bool shown) {
  if (!ContextData->Upgrade) uiNavigationService->SetHudBarVisibility(shown, shown, shown);
}

void ResourcePackItemView::Describe(Fields& fields) { fields("amountText", amountText); }
void ResourcePackItemView::SetAmount(int amount) { amountText->text = std::to_string(amount); }

}  // namespace lumora
