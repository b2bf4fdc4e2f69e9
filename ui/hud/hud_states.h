#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/contracts/popups.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/story.h"
#include "ui/hud/choice_states.h"

namespace lumora {

// Knows what needs the whole screen: a mission that runs, the season's trail, and a loading screen that takes the map
// away. On the next one the HUD is there before that screen fades.
class MissionsWatchingState : public HudStateEntity {
 public:
  void Inject(Injector& needs);

 protected:
  void Listen() override;
  bool IsScreenTaken() const { return openTrails > 0 || isLeaving || missions->Running(); }
  bool isCollectingRewards = false;

 private:
  int openTrails = 0;
  bool isLeaving = false;
  std::shared_ptr<IMissions> missions;
};

// Away from the maps, during missions, and on the way to and from every choice.
class HideAllStateEntity final : public MissionsWatchingState {
 public:
  explicit HideAllStateEntity(ChoiceStates choices) : choices(std::move(choices)) {}
  void StartState() override;
  void EndState() override;
  bool IsReadyForExit() override;
  bool IsReadyForActivation() override;

 private:
  bool IsNeeded() const { return IsScreenTaken() && !isCollectingRewards; }
  ChoiceStates choices;
};

class ShowAllStateEntity final : public MissionsWatchingState {
 public:
  void Inject(Injector& needs);
  void StartState() override;
  void EndState() override;
  bool IsReadyForExit() override { return true; }
  bool IsReadyForActivation() override;

 private:
  void Listen() override;
  std::shared_ptr<IPreloaderViewManager> preloaderViewManager;  // both may be null
  std::shared_ptr<IStoryServices> services;
  bool followsMission = false;
};

// A state that comes and goes as signals ask for it.
class RequestedHudState : public HudStateEntity {
 public:
  bool IsReadyForExit() final { return request == Request::Exit; }
  bool IsReadyForActivation() final { return request == Request::Show; }

 protected:
  enum class Request { None, Show, Exit } request = Request::None;
};

// The counters to which rewards fly, over whatever gives them.
class ShownRewardsStateEntity final : public RequestedHudState {
 public:
  void Inject(Injector& needs);
  void ProcessState() override;
  void StartState() override;
  void EndState() override;

 private:
  void Listen() override;
  void OnBeforeActivate(BasePopup& popup);
  void Show(std::vector<Guid> items, bool withChests);
  void ShowAlso(const StartCollectingRewardsSignal& more);
  void ShowCounters();
  bool Shows(const Guid& item) const;

  std::shared_ptr<IPopupViewManager> popupViewManager;
  std::vector<Guid> itemsToShow;
  bool isShowing = false, showChests = false, keepGemCounterVisible = false;
  std::optional<int> layerOverride;     // holds for later popups, too
  std::optional<Ref<BasePopup>> popup;  // over which they stand, if it asked for them
  Subscription popupCloses;
};

// The counters over the shop, when it is opened for one reason.
class ShownShopStateEntity final : public RequestedHudState {
 public:
  enum class Over { Map, Counters, Level };  // what there was of the HUD before: all, its counters, nothing
  ShownShopStateEntity(std::string precedingAction, Over over) : action(std::move(precedingAction)), over(over) {}
  void StartState() override;
  void EndState() override;

 private:
  void Listen() override;
  void MakeRoom(bool forShop);

  const std::string action;
  const Over over;
  bool hasEnteredState = false;
};

}  // namespace lumora
