#pragma once
#include <functional>
#include <optional>

#include "engine/widgets/text.h"
#include "framework/popups/popup.h"
#include "modules/lives/lives_manager.h"

namespace lumora {

// Minutes and seconds, with two digits each.
class TimerView final : public Component {
 public:
  Ref<Text> minutesText, secondsText;

  void UpdateTime(float seconds);

  void Describe(Fields& fields) override;

 private:
  std::optional<int> lastMinutes, lastSeconds;  // as they show
};

// The number of lives, with the time to the next one. It counts down by itself from the state that it was given.
class LivesContainerView final : public Component {
 public:
  Event<> OnTimerComplete;  // in each frame, until there is a new state

  void SetState(const LivesViewEntity& newState);

  void Describe(Fields& fields) override;
  void Enabled() override { Refresh(); }
  void Update() override;

 private:
  void Refresh();

  Ref<TimerView> livesTimer;
  Ref<Object> fullText;  // in the timer's place
  Ref<Text> currentLivesCount;
  LivesViewEntity state;
  float timePassed = 0;  // seconds since the state was set
  int currentLives = -1;
  bool isFull = false, isInitialized = false;
};

// On the window of a lost level: how many lives are left, and another attempt only with one of them. Without one it
// waits for the next.
class LivesLeftView final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs.Optional(lives); }
  void CheckContent(ContentCheck& check) const override;
  void Enabled() override { Refresh(); }
  void Update() override;

 private:
  void Refresh();

  Ref<Text> count;
  Ref<Object> again, rest;              // one of them shows
  std::shared_ptr<LivesManager> lives;  // none where testers play a single level
};

struct NotEnoughLivesPopupEntity {
  std::function<std::optional<LivesViewEntity>()> GetState;
};

// Tells when the next life comes, and goes by itself once it is there.
class NotEnoughLivesPopupView final : public Popup<"NotEnoughtLivesPopup", NotEnoughLivesPopupEntity> {
 public:
  void Describe(Fields& fields) override;
  void Open() override;
  void Focus(bool focused) override;

 private:
  void Refresh();
  void CloseOnceThereAreLives();
  Ref<LivesContainerView> lives;
};

}  // namespace lumora
