/*
 * Picks the artwork for a loading screen. The flow is asked first: it gets the known identifiers,
 * the reason and the caller's arguments, and answers with an identifier. If that gives no
 * template, the first screen marked as default is used. Templates that were not loaded with the
 * list are fetched from the bundle on first use and kept in the shared list.
 */
#include "framework/loading/loading_screens.h"

#include <algorithm>

#include "framework/contracts/assets.h"
#include "framework/utilities/variables.h"
#include "sdk/flows/qv_flows.h"

namespace lumora {
namespace {

// Only if both are of this kind.
template <class T>
void Pass(const QVFlowVariables& variables, const std::string& name, const BaseVariable* argument) {
  // A null argument or one of another type gives null here, and nothing is written.
  const auto* const value = dynamic_cast<const TypedVariable<T>*>(argument);
  if (const auto variable = value ? variables.Of<T>(name) : nullptr) variable->SetValue(value->Value);
}

}  // namespace

void PreloaderScreenSelector::Inject(Injector& needs) {
  needs.Optional(available);
  needs.Optional(bundle, "loading_screens_module_asset_bundle_path");
  // The project's container is needed only to load from a bundle, so without a bundle it need not
  // be bound.
  if (!bundle.empty()) needs(project, "ProjectContainer");
}

std::shared_ptr<Template> PreloaderScreenSelector::GetLoadingScreenTemplate(const std::string& reason,
                                                                            const Arguments* arguments) const {
  auto& screens = available->LoadingScreens;
  if (const std::string chosen = ChooseByFlow(reason, arguments); !chosen.empty()) {
    const auto found = std::ranges::find(screens, chosen, &LoadingScreenInformation::Identifier);
    // An identifier that is not in the list, or whose template can't be loaded, falls through to
    // the default screen.
    if (const auto screen = found == screens.end() ? nullptr : TemplateOf(*found)) return screen;
  }
  const auto usual = std::ranges::find(screens, true, &LoadingScreenInformation::IsDefault);
  return usual == screens.end() ? nullptr : TemplateOf(*usual);
}

std::shared_ptr<Template> PreloaderScreenSelector::TemplateOf(LoadingScreenInformation& screen) const {
  if (screen.LoadingScreen || bundle.empty()) return screen.LoadingScreen;
  const auto assets = project->Get<IAssetBundlesAssetsManagerAsyncSync>();
  // The manager has to know the bundle before Load() is called.
  if (auto* const settable = dynamic_cast<ISetable<std::string>*>(assets.get())) settable->Set(bundle);
  // The identifier "Forest" would load "ForestScreen". The result is stored in the list, so the
  // next choice of this screen returns at the top.
  screen.LoadingScreen = assets->Load<Template>(screen.Identifier + "Screen");
  assets->UnloadIfNotBusy(false);
  return screen.LoadingScreen;
}

std::string PreloaderScreenSelector::ChooseByFlow(const std::string& reason, const Arguments* arguments) const {
  const auto flows = QVFlows::GetAvailableFlows();
  const auto flow =
      std::ranges::find(flows, "PreloadingScreenSelector", [](const auto& candidate) { return candidate->Name(); });
  if (flow == flows.end()) return "";
  // Reactivated for each choice, so that an earlier answer is not used again.
  if ((*flow)->Reactivate(true) != FlowActivationResult::Success) return "";

  const QVFlowVariables variables = (*flow)->Variables();
  const auto known = variables.Of<std::string>("templates_known");
  const auto result = variables.Of<std::string>("result");
  const auto ready = variables.Of<bool>("ready_to_process");
  const auto why = variables.Of<std::string>("reason");
  if (!known || !result || !ready || !why) return "";

  std::string identifiers;
  for (const LoadingScreenInformation& screen : available->LoadingScreens) identifiers += '[' + screen.Identifier + ']';
  known->SetValue(identifiers);
  why->SetValue(reason);
  // Each argument is tried as all five types, and at most one fits. They are written after the
  // reason, so a string argument called "reason" would replace it.
  if (arguments) {
    for (const auto& [name, argument] : *arguments) {
      Pass<bool>(variables, name, argument.get());
      Pass<DateTime>(variables, name, argument.get());
      Pass<double>(variables, name, argument.get());
      Pass<int64_t>(variables, name, argument.get());
      Pass<std::string>(variables, name, argument.get());
    }
  }
  // Has to be set last, because the flow may read the other variables as soon as this one is true.
  ready->SetValue(true);  // the flow answers before this returns
  return result->Value().value_or("");
}

}  // namespace lumora
