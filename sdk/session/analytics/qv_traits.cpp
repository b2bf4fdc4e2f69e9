/*
 * Gives the game static access to its traits by passing each call to the TraitsController, or to
 * the settings for the version, once the SDK is initialised.
 */
#include "sdk/session/analytics/qv_traits.h"

#include "sdk/core/sdk_state_checker.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {

int64_t QVTraits::Version() {
  const SdkRuntime* sdk = SdkStateChecker::CheckInitComplete("get traits version");
  return sdk ? sdk->Settings().Traits.Version : 0;
}

void QVTraits::Flush() {
  if (auto* traits = AfterInit<TraitsController>("flush traits")) traits->Flush();
}

void ApiTraitsHelper::Set(const std::string& path, GenericVariable value) {
  if (auto* traits = AfterInit<TraitsController>("set trait"))
    traits->SetTrait(path, std::move(value), UpdateTraitType::OverrideIfExists);
}

// The variable comes in with the wanted kind and goes back unchanged if there is no controller
// yet. A stored value that it does not accept leads to the exception, which names both kinds.
GenericVariable ApiTraitsHelper::Get(const std::string& path, GenericVariable variable) {
  const auto* traits = AfterInit<TraitsController>("get trait");
  if (traits && !variable.SetValue(traits->GetTrait(path)))
    throw GetInconsistentTraitType(path, traits->GetTrait(path).Type(), variable.Type());
  return variable;
}

}  // namespace lumora
