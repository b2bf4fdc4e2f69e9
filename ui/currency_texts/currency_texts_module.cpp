#include <algorithm>
#include <map>

#include "engine/assets/assets.h"
#include "engine/draw/texture.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/widgets/pointer.h"
#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/module_frame/bindings.h"
#include "ui/currency_texts/currency_text_views.h"

namespace lumora {
namespace {

struct AddBuiltinResourcesTextModuleCommand : AddBuiltInObjectsToPoolCommand {
  std::string Description() const override { return "Adding BuiltinResourcesTextModule objects to pool"; }
  std::vector<ObjectInBundle> Objects() const override {
    constexpr const char* bundle = "text_show_module";
    return {{"CurrencyText", bundle}, {"CostCalloutText", bundle}, {"RewardCalloutText", bundle}};
  }
};

class CurrencyTextShowViewManager : public ICurrencyTextViewManager {
 public:
  void Inject(Injector& needs) {
    needs(container);
    World& world = *container->Get<World>();
    world.Use<Ui>().findSprite = [&world](const std::string& name) { return world.Use<Assets>().Load<Sprite>(name); };
  }
  void ShowText(const CurrencyTextEntity& text, Callback onComplete) override {
    View(textView, "CurrencyText").ShowText(text, std::move(onComplete));
  }
  void ShowCostCallout(const CurrencyTextEntity& cost, Callback onComplete) override {
    View(costCalloutView, "CostCalloutText").ShowText(cost, std::move(onComplete));
  }
  void ShowRewardCallout(const CurrencyTextEntity& reward, Object& parent,
                         const std::shared_ptr<Template>& callout) override {
    FreeCallout(callout).ShowText(reward, parent);
  }
  // Most went with their scene. Those on the HUD stay, and are used again.
  void OnSceneLoaded(const OnSceneLoadedSignal&) {
    std::erase_if(rewardCalloutViews, [](const auto& pool) {
      return std::ranges::none_of(pool.second, [](const auto& view) { return view.Get(); });
    });
  }

 private:
  ICurrencyTextView& View(Ref<ICurrencyTextView>& view, const std::string& objectId) {
    if (!view) view = InstantiateCached(*container, objectId).Get<ICurrencyTextView>();
    return *view;
  }
  RewardTextView& FreeCallout(const std::shared_ptr<Template>& callout) {
    constexpr size_t most = 10;
    auto& pool = rewardCalloutViews[callout];
    std::erase_if(pool, [](const auto& view) { return !view; });
    for (const auto& view : pool)
      if (!view->IsActive()) return *view;
    if (pool.size() < most) pool.emplace_back(Instantiate(*container, *callout).Get<RewardTextView>());
    return *pool.back();
  }

  std::shared_ptr<Container> container;
  Ref<ICurrencyTextView> textView, costCalloutView;
  std::map<std::shared_ptr<Template>, std::vector<Ref<RewardTextView>>> rewardCalloutViews;
};

struct CurrencyTextShowProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFromResources(module);
    Provide<CurrencyTextShowViewManager, ICurrencyTextViewManager>(module);
    AddCommand<AddBuiltinResourcesTextModuleCommand>(module);
    Handle(module, &CurrencyTextShowViewManager::OnSceneLoaded);
  }
};

}  // namespace

ModuleLibrary CurrencyTextsModule() {
  return Library<CurrencyTextShowProjectInstaller, AnimationCallback, CurrencyTextView, CalloutTextView,
                 RewardTextView>("Zembla-Modules-NotEnoughCurrencyTextShow");
}

}  // namespace lumora
