#include "ui/hud/hud_state_machine.h"

#include "engine/objects/world.h"
#include "ui/hud/choice_states.h"
#include "ui/hud/hud_states.h"
#include "ui/hud/hud_view_manager.h"

namespace lumora {

void HudStateEntity::Inject(Injector& needs) {
  needs(hud);
  needs(signalBus);
  Listen();
}

bool HudStateEntity::IsMainScene() const { return HudStateMachine::ShowsIn(hud->GetWorld().ActiveScene().name); }

bool HudStateMachine::ShowsIn(std::string_view scene) {
  return scene == "Region01Scene" || scene == "Region02Scene" || scene == "Region03Scene";
}

template <class State, class... Arguments>
std::shared_ptr<State> HudStateMachine::Add(HudStateStatus status, std::vector<HudStateStatus> candidates,
                                            Arguments... arguments) {
  const auto state = std::make_shared<State>(std::move(arguments)...);
  container->Inject(*state);
  stateHandlers[status] = state;
  stateTransitions[status] = std::move(candidates);
  return state;
}

void HudStateMachine::Initialize() {
  using enum HudStateStatus;
  using Shop = ShownShopStateEntity;
  const ChoiceStates choices{Add<SelectSubmissionVariantsHudStateEntity>(Variants, {Hidden}),
                             Add<SelectMapObjectUpgradesHudStateEntity>(Upgrades, {Hidden})};
  Add<HideAllStateEntity>(Hidden, {Variants, Upgrades, Shown, Rewards, ShopOnBoosts}, choices);
  Add<ShowAllStateEntity>(Shown, {Hidden, Rewards, ShopOnResourcesClicked, ShopOnChestUnlock});
  Add<ShownRewardsStateEntity>(Rewards, {ShopOnOutOfMoves, Hidden, Shown});
  Add<Shop>(ShopOnResourcesClicked, {Shown, Hidden}, "ResourcesClicked", Shop::Over::Map);
  // Hidden if the offer of moves has gone behind the shop.
  Add<Shop>(ShopOnOutOfMoves, {Rewards, Variants, Hidden}, "OutOfMoves", Shop::Over::Counters);
  Add<Shop>(ShopOnChestUnlock, {Shown, Hidden}, "ChestUnlock", Shop::Over::Map);
  Add<Shop>(ShopOnBoosts, {Hidden}, "BuyBoosts", Shop::Over::Level);
}

void HudStateMachine::Start() {
  currentStateType = HudStateStatus::Hidden;
  BaseStateMachine::Start();
  wasStarted = true;
}

void HudStateMachine::Tick() {
  if (wasStarted) Process();
}

}  // namespace lumora
