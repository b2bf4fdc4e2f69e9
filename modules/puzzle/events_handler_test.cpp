#include "modules/puzzle/events_handler.h"

#include <gtest/gtest.h>

#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "framework/contracts/signals.h"
#include "framework/popups/testing.h"

namespace lumora {
namespace {

// Otherwise the offer of more moves would wait behind the question whether to leave, and open over the map.
TEST(EventsHandler, TellsTheEndOfTheLevelOnlyWhenNoPopupIsOpen) {
  World world;
  const auto scene = Container::New();
  const auto signals = std::make_shared<SignalBus>();
  DeclareContractSignals(*signals);
  const auto popups = std::make_shared<NotedPopups>();
  scene->Bind<SignalBus>().Instance(signals);
  scene->Bind<IPopupViewManager>().Instance(popups);
  auto& handler = AddInjected<ZudaDerEventsHandlerComponent>(*scene, world.Create("Player"));
  world.Step(0.1);

  int told = 0;
  popups->isOpen = true;
  signals->Fire(OnZudaDerAnimationViewResultSignal{"PlayEndGamePopup", [&] { ++told; }});
  handler.InvokeCachedCallback(0.5f);
  for (int i = 0; i < 20; ++i) world.Step(0.1);
  EXPECT_EQ(told, 0);
  popups->isOpen = false;
  for (int i = 0; i < 20; ++i) world.Step(0.1);
  EXPECT_EQ(told, 1);
}

}  // namespace
}  // namespace lumora
