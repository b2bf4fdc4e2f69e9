#pragma once
#include <memory>

#include "engine/objects/bound_event.h"
#include "engine/objects/object.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/popups.h"
#include "puzzle/view/level_end.h"

namespace lumora {

// Lets the scene show an ending of its own before the popup about it opens. The scene binds to each event what it shows
// and, with the seconds that this takes, InvokeCachedCallback: without it the popup would never come.
class ZudaDerEventsHandlerComponent final : public Component, public IZudaDerEventsHandler {
 public:
  BoundEvent<> Win, OutOfMoves;
  BoundEvent<> BuyMoves, Loose;  // what the player did about being out of moves

  void InvokeBuyMoves(const OnZudaDerAnimationViewResultSignal& signal) override { Raise(BuyMoves, signal); }
  void InvokeLoose(const OnZudaDerAnimationViewResultSignal& signal) override { Raise(Loose, signal); }
  void InvokeCachedCallback(float delay);  // of the latest signal

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void OnOutOfMoves(const OnZudaDerAnimationViewResultSignal& signal);
  void Raise(const BoundEvent<>& event, const OnZudaDerAnimationViewResultSignal& signal);

  std::shared_ptr<IPopupViewManager> popupViewManager;
  std::shared_ptr<SignalBus> signalBus;
  OnZudaDerAnimationViewResultSignal cachedViewResultSignal;
};

}  // namespace lumora
