#include "ui/hud/choice_states.h"

#include <algorithm>
#include <utility>

#include "ui/hud/hud_view_manager.h"

namespace lumora {

void ChoiceHudState::StartState() {
  isShowing = true;
  isOutdated = false;
  Show();
}

void ChoiceHudState::EndState() {
  isShowing = false;
  Hide();
}

void ChoiceHudState::SetPending(bool pending) {
  isPending = pending;
  isOutdated = true;
}

// --- a story choice

void SelectSubmissionVariantsHudStateEntity::Inject(Injector& needs) {
  needs(trophiesManager);
  needs(localization);
  HudStateEntity::Inject(needs);
}

void SelectSubmissionVariantsHudStateEntity::Listen() {
  On<OnExecutorExecuteSignal>([this](const OnExecutorExecuteSignal& signal) {
    if (const auto* choice = std::any_cast<SubmissionExecutorData>(&signal.ExecutorData)) Offer(*choice);
  });
  On<OnMissionStartedSignal>([this](auto& signal) {
    if (Find(signal.CommonModel)) SetPending(false);
  });
  On<OnMissionCompletedSignal>([this](auto& signal) {
    if (const auto* answer = Find(signal.CommonModel)) return answer->IsWin ? WinTrophy() : SetPending(true);
    AwardTrophies();
  });
  On<OnMissionCanceledSignal>([this](auto& signal) {
    wonTrophies.clear();
    usedRestores = 0;
    // While the choice waits, the mission that can be cancelled is the one that asks.
    if (!Find(signal.CommonModel) && !IsReadyForActivation()) return;
    SetPending(false);
    hud->RebindTrophiesAfterHide();
    hud->ResetVariants();
    hud->ResetAnimator();
  });
}

void SelectSubmissionVariantsHudStateEntity::Offer(const SubmissionExecutorData& choice) {
  question = localization->GetTranslation(choice.Question);
  hudVariantEntities.clear();
  for (const SubmissionStateData& answer : choice.SubmissionStates)
    hudVariantEntities.push_back(std::make_shared<HudVariantViewEntity>(
        HudVariantViewEntity{answer.ChoiceId, answer.IsCompleted, answer.Sprite, answer.IsWin,
                             localization->GetTranslation(answer.Description), HudVariantType::Submission}));
  SetPending(true);
}

void SelectSubmissionVariantsHudStateEntity::WinTrophy() {
  wonTrophies.push_back(Grade());
  usedRestores = trophiesManager->GetAvailableRestoreAmount();  // all, needed or not
  hudVariantEntities.clear();
  hud->RebindTrophiesAfterHide();
}

void SelectSubmissionVariantsHudStateEntity::AwardTrophies() {
  if (wonTrophies.empty()) return;
  for (const TrophyStatus grade : std::exchange(wonTrophies, {})) trophiesManager->AddTrophy(grade);
  trophiesManager->ConsumeBoughtRestore(std::exchange(usedRestores, 0));
}

const HudVariantViewEntity* SelectSubmissionVariantsHudStateEntity::Find(const MissionModel& mission) const {
  for (const auto& answer : hudVariantEntities)
    if (answer->MissionId == mission->UID()) return answer.get();
  return nullptr;
}

int SelectSubmissionVariantsHudStateEntity::WrongTries() const {
  return static_cast<int>(
      std::ranges::count_if(hudVariantEntities, [](auto& answer) { return answer->WasCompleted && !answer->IsWin; }));
}

int SelectSubmissionVariantsHudStateEntity::RestoresThatCount() const {
  return std::clamp(trophiesManager->GetAvailableRestoreAmount() - usedRestores, 0, WrongTries());
}

void SelectSubmissionVariantsHudStateEntity::Show() {
  hud->SetTrophiesStatus(Grade());
  hud->Switch({HudParameter::Trophies, HudParameter::Choices}, true);
  hud->Trigger("ShowDescription");
  const auto start = [this](const std::string& id) { signalBus->Fire(StartChoiceSignal{id}); };
  hud->SetVariants(hudVariantEntities, start, {}, question);
}

void SelectSubmissionVariantsHudStateEntity::Hide() {
  hud->Switch({HudParameter::Trophies, HudParameter::Choices}, false);
  hud->Trigger("HideDescription");
}

// --- a look

void SelectMapObjectUpgradesHudStateEntity::Listen() {
  On<OnExecutorExecuteSignal>([this](const OnExecutorExecuteSignal& signal) {
    const auto* const looks = std::any_cast<std::vector<UpgradeObjectProcessData>>(&signal.ExecutorData);
    if (!looks) return;
    rawHudVariants = *looks;
    hudVariantEntities.clear();
    for (const UpgradeObjectProcessData& look : rawHudVariants)
      hudVariantEntities.push_back(std::make_shared<HudVariantViewEntity>(HudVariantViewEntity{
          .MissionId = std::to_string(look.StateIndex), .Sprite = look.Icon, .IsWorn = look.IsWorn}));
    SetPending(true);
  });
  On<OnExecutorCancelSignal>([this](auto& signal) {
    if (signal.ExecutorType == UpgradeObjectProcessData::ExecutorType) SetPending(false);
  });
  On<StartTaskAnimationStarted>([this](auto&) { Discard(); });
}

void SelectMapObjectUpgradesHudStateEntity::Discard() {
  if (!IsReadyForActivation()) return;
  SetPending(false);
  if (!rawHudVariants.empty()) Call(rawHudVariants.front().DiscardHandler);
}

UpgradeObjectProcessData SelectMapObjectUpgradesHudStateEntity::Look(const std::string& id) const {
  for (const UpgradeObjectProcessData& look : rawHudVariants)
    if (std::to_string(look.StateIndex) == id) return look;
  return {};
}

void SelectMapObjectUpgradesHudStateEntity::Show() {
  const auto confirm = [this](const std::string& id) {
    SetPending(false);  // first, for the story may offer its next choice at once
    Call(Look(id).ConfirmHandler);
  };
  const auto preview = [this](const std::string& id) {
    const UpgradeObjectProcessData look = Look(id);
    Call(look.ChangeUpdateHandler, look.StateIndex);
  };
  hud->SetVariants(hudVariantEntities, confirm, preview, "");
  hud->Switch({HudParameter::Choices}, true);
}

void SelectMapObjectUpgradesHudStateEntity::Hide() { hud->Switch({HudParameter::Choices}, false); }

}  // namespace lumora
