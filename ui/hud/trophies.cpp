#include "ui/hud/trophies.h"

#include <algorithm>

#include "engine/assets/content_check.h"
#include "engine/services/container.h"
#include "engine/widgets/controls.h"
#include "ui/hud/state_complete.h"

namespace lumora {
namespace {

constexpr int TrophiesLength = std::size(EnumNames<TrophyStatus>);

std::string GradeName(int grade) {
  return grade < TrophiesLength ? std::string(EnumNames<TrophyStatus>[grade]) : std::to_string(grade);
}

}  // namespace

TrophyStatus Raised(TrophyStatus status, int grades) {
  return TrophyStatus(std::clamp(static_cast<int>(status) + grades, 0, TrophiesLength - 1));
}

void TrophiesPlayerProfileEntity::Describe(Fields& fields) {
  fields("Trophies", Trophies);
  fields("RestoredAmount", RestoredAmount);
}

void TrophiesManager::Inject(Injector& needs) { needs(playerProfileManager); }

TrophiesPlayerProfileEntity& TrophiesManager::Saved() const {
  return playerProfileManager->GetOrEmpty<TrophiesPlayerProfile>()->Trophies;
}

int TrophiesManager::BuyRestoreItems(int amount) {
  const int total = Saved().RestoredAmount += amount;
  playerProfileManager->Save();
  return total;
}

int TrophiesManager::GetTrophiesCount(TrophyStatus status) const {
  const int* const count = Saved().Trophies.Find(GradeName(static_cast<int>(status)));
  return count ? *count : 0;
}

void TrophiesManager::AddTrophy(TrophyStatus status) { ++Saved().Trophies[GradeName(static_cast<int>(status))]; }

void TrophiesContainerView::Describe(Fields& fields) {
  fields("OnAnimationComplete", OnAnimationComplete);
  fields("onTrophiesSet", onTrophiesSet);
  fields("RestoreButton", RestoreButton);
  fields("trophiesAnimator", trophiesAnimator);
}

void TrophiesContainerView::CheckContent(ContentCheck& check) const {
  for (int grade = 0; grade < TrophiesLength; ++grade)
    if (const std::string state = "Animate_" + GradeName(grade); !TellsItsEnd(trophiesAnimator.Get(), state))
      check.Refuse(*this, "its animator needs a state \"" + state + "\" with an OnStateCompleteBehaviour");
}

void TrophiesContainerView::Created() {
  Keep(RestoreButton->onClick.On([this] { Call(OnRestoreClick, TrophiesLength - static_cast<int>(CurrentStatus)); }));
}

void TrophiesContainerView::JustShow() { Command("Show_", static_cast<int>(CurrentStatus)); }

void TrophiesContainerView::AnimateBreak() {
  Command("Show_", static_cast<int>(CurrentStatus) + 1);
  Command("Animate_", static_cast<int>(CurrentStatus));
}

void TrophiesContainerView::Command(const std::string& verb, int grade) {
  onTrophiesSet.Fire(verb + GradeName(grade));
  RestoreButton->Owner().SetActive(CurrentStatus != TrophyStatus::Golden);
}

void TrophiesContainerView::BindAnimationBehaviour() {
  for (auto* behaviour : trophiesAnimator->Behaviours<OnStateCompleteBehaviour>())
    Keep(behaviour->OnComplete.On([this](const StateInfo&) { OnAnimationComplete.Fire(); }));
}

}  // namespace lumora
