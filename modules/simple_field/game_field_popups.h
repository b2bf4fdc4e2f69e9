#pragma once
#include <memory>

#include "engine/services/signals.h"
#include "engine/widgets/text.h"
#include "framework/popups/popup.h"
#include "modules/simple_field/game_field.h"

namespace lumora {

struct LevelCompletedPopupViewEntity {
  std::shared_ptr<lumora::GameLevelViewEntity> GameLevelViewEntity;
  bool WasCompletedBefore = false;
  Items Won;
};

// Shows what the player has won, or that the player has had it before.
class LevelCompletedPopupView final : public Popup<"LevelCompletedPopup", LevelCompletedPopupViewEntity> {
 public:
  void OnMapButtonClick();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;

  Ref<Object> rewardsContainer, rewardsAvalibleContainer, rewardsUnavalibleContainer;
  std::shared_ptr<IRewardIconsViewManager> rewardIconsViewManager;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
};

// Shows the score, and offers another attempt.
class LevelFailedPopupView final : public Popup<"LevelFailedPopup", GameLevelViewEntity> {
 public:
  void RestartLevel();
  void GoToMap();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;

  Ref<Text> scoreLabelValue;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora
