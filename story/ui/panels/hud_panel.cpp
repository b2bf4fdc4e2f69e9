/*
 * Passes what missions want drawn over the map on to the child views that draw it: sliding bars,
 * letterbox, fade and dialog. Initialize has to come before a click on the mission button, since
 * the click goes to the navigation service it stores.
 */
#include "story/ui/panels/hud_panel.h"

#include "engine/objects/template.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/levels.h"
#include "story/ui/dialog/dialog_view.h"
#include "story/ui/panels/screen_effects.h"
#include "story/ui/panels/ui_navigation.h"

namespace lumora {

void HudPanel::Inject(Injector& needs) {
  needs(container);
  needs(signalBus);
}

void HudPanel::Describe(Fields& fields) {
  BasePanel::Describe(fields);
  fields("topBar", topBar);
  fields("leftBar", leftBar);
  fields("rightBar", rightBar);
  fields("letterBoxView", letterBoxView);
  fields("screenFadeView", screenFadeView);
  fields("missionButton", missionButton);
  fields("dialogViewTemplate", dialogViewTemplate);
  fields.Operation("LoadLevel", &HudPanel::LoadLevel);
}

void HudPanel::OnCreate() {
  if (missionButton) AddAutoListener(ButtonAutoListener(*missionButton, [this] { OnMissionClick(); }));
  SetBarVisibility(true, true, true);
}

// UseHud calls this at each use of the HUD, also when the panel was open before, so it must stay
// harmless to repeat.
void HudPanel::Initialize(UINavigationService& navigation) { uiNavigationService = navigation; }

void HudPanel::SetBarVisibility(bool top, bool left, bool right) {
  topBar->SetShow(top);
  leftBar->SetShow(left);
  rightBar->SetShow(right);
}

void HudPanel::ShowLetterBox(float seconds, Vec2 size, Callback onFinish) {
  // The size must be set first: a move that takes no time sets the heights of the bars within the
  // next call.
  letterBoxView->SetupSize(size);
  letterBoxView->ShowLetterBox(seconds, std::move(onFinish));
}

void HudPanel::HideLetterBox(float seconds, Vec2 size, Callback onFinish) {
  letterBoxView->SetupSize(size);
  letterBoxView->HideLetterBox(seconds, std::move(onFinish));
}

void HudPanel::ShowScreenFade(const ScreenFadeActionModel& fade, Callback onHide) {
  screenFadeView->Initialize(fade, std::move(onHide));
}

void HudPanel::CompleteFade() { screenFadeView->CompleteFade(); }

DialogView& HudPanel::GetDialogView() {
  if (!dialogView) {
    // The panel's own object is the parent, so the dialog goes when the HUD goes.
    dialogView = Instantiate(*container, *dialogViewTemplate, &Owner()).Get<DialogView>();
    dialogView->Init();
  }
  // Runs at each call, also for a dialog made earlier.
  dialogView->InjectServices(Services());
  return *dialogView;
}

void HudPanel::OnMissionClick() { uiNavigationService->OpenMissionPanel(); }
// This just announces the request; starting a level is left to whoever listens.
void HudPanel::LoadLevel() { signalBus->Fire(LevelStartRequestSignal{}); }

}  // namespace lumora
