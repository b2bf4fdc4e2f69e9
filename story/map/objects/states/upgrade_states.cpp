/*
 * Carries a map object from one look to another, and previews looks while the player browses. An
 * upgrade writes the new look into the progress, plays its animation and reports the end to the
 * object; a preview leaves the progress alone. Both listen to events through subscriptions that
 * they drop on ending, so no late event reaches a finished state.
 */
#include "story/map/objects/states/upgrade_states.h"

#include "story/map/objects/upgrade_process.h"

namespace lumora {

void UpgradeObjectCommonState::StartState() {
  AbstractObjectState::StartState();
  if (next.id.empty()) return MarkExit(true);
  object.ProgressModel->hiddenState = {};  // it was the old look that the story had hidden or shown
  object.ProgressModel->Upgrade(next.id, object.ProgressModel->upgradeLevel + 1);
  Play();
}

void UpgradeObjectCommonState::Play() {
  const auto finish = [this] {
    view.StopUpgradeAnimatedView();
    Complete();
  };
  Show(next);
  if (!next.IsAnimationValid(next.upgradeAnimationName)) return finish();
  // Listens before it plays, so that even an animation that completes at once is noticed.
  completion = view.OnAnimationCompleteAction.On(finish);
  view.PlayUpgradeAnimatedView(true);
  view.PlayAnimation(0, next.upgradeAnimationName, next.upgradeAnimationLoop);
}

void UpgradeObjectCommonState::Complete() {
  completion.End();
  MarkExit(true);
  view.PlayDefaultView();
}

// A loop never completes. The old look's limit counts first, if it has one.
void UpgradeObjectCommonState::ProcessState() {
  const BaseObjectUpgradeModel& limit = upgradeModel->upgradeAnimationLoop ? *upgradeModel : next;
  timeInStateSec += FrameTime();
  if (limit.upgradeAnimationLoop && timeInStateSec >= limit.upgradeAnimationDurationSec) MarkExit(true);
}

void UpgradeObjectCommonState::EndState() {
  completion.End();
  view.StopUpgradeAnimatedView();
  // Comes last, because a listener may destroy the object or activate it again.
  object.UpgradeEndState(next);
}

void Upgrade3DObjectState::Play() {
  completion = view.OnAnimationCompleteAction.On([this] {
    // Replaces the running subscription, so the next completion ends the second half instead of
    // starting it again.
    completion = view.OnAnimationCompleteAction.On([this] { Complete(); });
    Show(next);
    view.PlayUpgradeAnimatedView(false);
  });
  view.PlayUpgradeAnimatedView(true);
}

void Upgrade3DObjectState::EndState() {
  completion.End();
  object.UpgradeEndState(next);
}

void ChangeSkinObject3DState::StartState() {
  AbstractObjectState::StartState();
  UpgradeObjectProcess& process = *data.upgradeObjectProcess;
  upgradeStates = object.GetOfferedStates(process.IsUpgradeFromParent());
  if (upgradeStates.empty()) return MarkExit(true);

  const auto select = [this](int index, bool) {
    // With three looks, 0 to 2 are shown, and -1 or 3 changes nothing.
    if (index >= 0 && index < std::ssize(upgradeStates)) ShowSkin(*upgradeStates[index]);
  };
  // Confirming also returns to the present look; the chosen one is not entered here.
  const auto leave = [this](int, bool) {
    ShowSkin(*upgradeModel);
    MarkExit(true);
  };
  listening.push_back(process.OnChangeUpgadeState.On(select));
  listening.push_back(process.OnUpgadeConfirmed.On(leave));
  listening.push_back(process.OnUpgadeDiscarded.On(leave));
  // An upgrade opens with the first offer, a change of skin with what is already there.
  ShowSkin(process.IsUpgradeFromParent() ? *upgradeStates.front() : *upgradeModel);
}

void ChangeSkinObject3DState::ShowSkin(const BaseObjectUpgradeModel& look) {
  Show(look);
  view.PlayChangeSkinView();
  view.PlaySelectionEffect();
}

void ChangeSkinObject3DState::EndState() {
  listening.clear();
  view.StopSelectionEffect();
  view.StopChangeSkinView();
}

void ChangeSkinCommonState::EndState() {
  ChangeSkinObject3DState::EndState();
  Show(*upgradeModel);
  view.PlayDefaultView();
}

}  // namespace lumora
