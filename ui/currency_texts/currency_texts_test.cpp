#include "engine/objects/template.h"
#include "engine/services/signals.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/services.h"
#include "ui/currency_texts/currency_text_views.h"
#include "ui/testing.h"

namespace lumora {

ModuleLibrary CurrencyTextsModule();

namespace {

struct NoIcons : IItemsIconsManager {
  std::shared_ptr<Sprite> GetIconSprite(const Guid&) override { return nullptr; }
};

TEST_F(ShellTest, CalloutsOnTheHudAreUsedAgainAfterAChangeOfScene) {
  Start({{"Callout.json", R"({
            "components": [{"class": "RewardTextView", "rootObject": "Root", "animationCallback": "Root",
                            "icon": "Root/Icon", "label": "Root/Amount"}],
            "children": [{"name": "Root", "components": [{"class": "AnimationCallback"}], "children": [
                {"name": "Icon", "components": [{"class": "Image"}]},
                {"name": "Amount", "components": [{"class": "Text"}]}]}]})"}},
        {}, {"Test"}, {CurrencyTextsModule()});
  project->Bind<IItemsIconsManager>().To<NoIcons>();
  const auto callout = world.Use<Assets>().Load<Template>("Callout");
  Object& counter = world.Create("Counter");
  for (int scene = 0; scene < 3; ++scene) {
    project->Get<ICurrencyTextViewManager>()->ShowRewardCallout({.ItemsIds = {Guid()}, .Amounts = {5}}, counter,
                                                                callout);
    ASSERT_EQ(counter.ChildCount(), 1u);
    counter.Child(0).Child(0).Get<AnimationCallback>()->OnAnimationEvent("AnimationCompleted");
    project->Get<SignalBus>()->Fire(OnSceneLoadedSignal{"Map"});
  }
}

}  // namespace
}  // namespace lumora
