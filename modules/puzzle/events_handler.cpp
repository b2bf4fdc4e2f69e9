/*
 * Puts the scene's own ending between an animation signal and its callback. A signal is cached and
 * the matching event fires; what the scene binds to that event calls InvokeCachedCallback, which
 * waits for the delay and for open popups to go, and then calls the callback. One signal is kept
 * at a time, so a later one replaces it.
 */
#include "modules/puzzle/events_handler.h"

#include <algorithm>

#include "base/type_name.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "puzzle/view/match3_controller.h"

namespace lumora {

void ZudaDerEventsHandlerComponent::Describe(Fields& fields) {
  fields("BuyMoves", BuyMoves);
  fields("Loose", Loose);
  fields("OutOfMoves", OutOfMoves);
  fields("Win", Win);
  fields.Operation("InvokeCachedCallback", &ZudaDerEventsHandlerComponent::InvokeCachedCallback);
}

void ZudaDerEventsHandlerComponent::Inject(Injector& needs) {
  needs(popupViewManager);
  needs(signalBus);
}

void ZudaDerEventsHandlerComponent::Created() {
  Keep(signalBus->On<OnZudaDerAnimationViewResultSignal>([this](const OnZudaDerAnimationViewResultSignal& signal) {
    const std::string_view animation = ShortName(signal.AnimationType);
    if (animation == "PlayVictoryAnimation") {
      Raise(Win, signal);
    } else if (animation == "PlayEndGamePopup") {
      OnOutOfMoves(signal);
    } else {
      // No event fires for other animations; the signal just waits for a call of
      // InvokeCachedCallback.
      cachedViewResultSignal = signal;
    }
  }));
}

void ZudaDerEventsHandlerComponent::OnOutOfMoves(const OnZudaDerAnimationViewResultSignal& signal) {
  auto* const board = Owner().Get<Match3Controller>();
  // While the replay goes on, the signal is neither raised nor cached. Without a board there is no
  // replay to ask about, so the event fires.
  if (!board || !board->ReplayGoesOn()) Raise(OutOfMoves, signal);
}

void ZudaDerEventsHandlerComponent::Raise(const BoundEvent<>& event, const OnZudaDerAnimationViewResultSignal& signal) {
  // Cached before the event fires, because the calls bound to it may include InvokeCachedCallback,
  // which must find this signal and not the one before.
  cachedViewResultSignal = signal;
  event.Fire();
}

void ZudaDerEventsHandlerComponent::InvokeCachedCallback(float delay) {
  Run([this, delay]() -> Routine {
    co_await Seconds(delay);
    // The player may just be asked whether to leave. Then this ends with the scene.
    co_await Until([this] { return !popupViewManager->IsPopups(); });
    // Read after both waits, so the latest signal counts. The copy keeps the callback alive if
    // calling it brings a new signal that overwrites the cached one.
    const Callback callback = cachedViewResultSignal.Callback;
    Call(callback);
  });
}

void ZudaDerEventsHandlerComponent::CheckContent(ContentCheck& check) const {
  const auto callsBack = [](const BoundEvent<>& event) {
    // Compares the name of the operation alone; the delay bound with it is not looked at.
    return std::ranges::find(event.bound.calls, "InvokeCachedCallback", &BoundCalls::BoundCall::operation) !=
           event.bound.calls.end();
  };
  for (const auto& [name, event] :
       {std::pair{"BuyMoves", &BuyMoves}, {"Loose", &Loose}, {"OutOfMoves", &OutOfMoves}, {"Win", &Win}})
    if (!callsBack(*event)) check.Refuse(*this, std::string(name) + " must call InvokeCachedCallback");
}

}  // namespace lumora
