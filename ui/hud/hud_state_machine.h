#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/states/state_machine.h"

namespace lumora {

class HudViewManager;

enum class HudStateStatus {
  Hidden,
  Shown,
  Variants,  // a story choice
  Upgrades,  // the choice of a look
  Rewards,   // counters over a popup or a reward
  ShopOnResourcesClicked,
  ShopOnOutOfMoves,
  ShopOnChestUnlock,
  ShopOnBoosts
};

// A state listens from its creation on, so what is asked of it waits until the machine can reach it.
class HudStateEntity : public BaseStateEntity {
 public:
  void Inject(Injector& needs);
  void ProcessState() override {}

 protected:
  virtual void Listen() = 0;
  template <class Signal, class F>
  void On(F handler) {
    listening.push_back(signalBus->On<Signal>(std::move(handler)));
  }
  bool IsMainScene() const;  // one of the story's maps

  std::shared_ptr<HudViewManager> hud;
  std::shared_ptr<SignalBus> signalBus;

 private:
  std::vector<Subscription> listening;
};

// Decides which groups of the HUD show: at most one change a frame.
class HudStateMachine final : public BaseStateMachine<HudStateStatus, HudStateEntity>, public ITickable {
 public:
  void Inject(Injector& needs) { needs(container); }
  void Initialize() override;  // once the container has the HUD
  void Start() override;
  void Tick() override;
  static bool ShowsIn(std::string_view scene);  // the story's maps

 private:
  template <class State, class... Arguments>
  std::shared_ptr<State> Add(HudStateStatus status, std::vector<HudStateStatus> candidates, Arguments... arguments);

  std::shared_ptr<Container> container;
  bool wasStarted = false;
};

}  // namespace lumora
