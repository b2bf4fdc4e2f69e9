#pragma once
#include <array>
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/story.h"
#include "framework/contracts/views.h"
#include "ui/hud/hud_state_machine.h"
#include "ui/hud/variant_view.h"

namespace lumora {

// Shows the options that an action of the story has offered. It is left when the player has chosen, and also for a
// newer offer, which may come in the very same frame.
class ChoiceHudState : public HudStateEntity {
 public:
  bool IsReadyForActivation() final { return isPending; }
  bool IsReadyForExit() final { return isOutdated; }
  bool IsUnderWay() const { return isPending || isShowing; }
  void StartState() final;
  void EndState() final;

 protected:
  virtual void Show() = 0;
  virtual void Hide() = 0;
  void SetPending(bool pending);

  HudVariants hudVariantEntities;

 private:
  bool isPending = false, isShowing = false, isOutdated = false;
};
using ChoiceStates = std::array<std::shared_ptr<ChoiceHudState>, 2>;

// A story choice: each answer is a mission of its own, and the choice comes back until the right one has been played.
class SelectSubmissionVariantsHudStateEntity final : public ChoiceHudState {
 public:
  void Inject(Injector& needs);

 private:
  void Listen() override;
  void Show() override;
  void Hide() override;
  void Offer(const SubmissionExecutorData& choice);
  void WinTrophy();
  void AwardTrophies();  // once the mission that asked has ended: who leaves it is asked again
  const HudVariantViewEntity* Find(const MissionModel& mission) const;
  int WrongTries() const;
  int RestoresThatCount() const;
  TrophyStatus Grade() const { return Raised(TrophyStatus::Golden, RestoresThatCount() - WrongTries()); }

  std::shared_ptr<TrophiesManager> trophiesManager;
  std::shared_ptr<ILocalizationManager> localization;
  std::string question;
  std::vector<TrophyStatus> wonTrophies;  // in the mission that runs
  int usedRestores = 0;                   // for them
};

// The choice of a look, which the map object shows while it is selected.
class SelectMapObjectUpgradesHudStateEntity final : public ChoiceHudState {
 private:
  void Listen() override;
  void Show() override;
  void Hide() override;
  void Discard();  // a change of look that the player leaves open to go on with the story
  UpgradeObjectProcessData Look(const std::string& id) const;  // one without handlers when there is none

  std::vector<UpgradeObjectProcessData> rawHudVariants;
};

}  // namespace lumora
