#pragma once
#include <string>
#include <vector>

#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/session/analytics/traits.h"

namespace lumora::backend::common::traits {
class Trait;
}

namespace lumora {

struct TraitsControllerState : BaseControllerState {
  int64_t LastUserTraitsVersion = 0;
  TraitMap UserTraits, SystemTraits;
  void Describe(Fields& fields);
};

// Keeps the player's traits. The game's own are those that the settings declare.
class TraitsController : public ControllerWithSaveRoutine<TraitsControllerState>, public ITraitsGetter {
 public:
  TraitsController(SdkRuntime& sdk, const std::string& deviceId);

  // A trait keeps its kind: another one throws SetInconsistentTraitType.
  void SetTrait(const std::string& path, GenericVariable value, UpdateTraitType mode);
  void SetIntTrait(const std::string& path, Int64Variable value, UpdateTraitType mode);
  void SetDoubleTrait(const std::string& path, Float64Variable value, UpdateTraitType mode);
  void SetStringTrait(const std::string& path, StringVariable value, UpdateTraitType mode);
  void SetBoolTrait(const std::string& path, BoolVariable value, UpdateTraitType mode);
  void SetDateTimeTrait(const std::string& path, DateTimeVariable value, UpdateTraitType mode);
  // Like SetTrait, but it replaces a trait that another version has saved in another kind.
  void Declare(const std::string& path, GenericVariable value, UpdateTraitType mode);
  Event<const std::string&> OnTraitChanged;

  // These ask the overriders first.
  const GenericVariable* TryGetTrait(const std::string& path) const override;
  const GenericVariable& GetTrait(const std::string& path) const;  // throws TraitDoesNotExist
  template <class Variable>
  Variable GetTrait(const std::string& path) const {
    const GenericVariable& trait = GetTrait(path);
    if (const Variable* value = trait.As<Variable>()) return *value;
    throw GetInconsistentTraitType(path, trait.Type(), GenericVariable{Variable()}.Type());
  }
  void AddTraitOverrider(const ITraitsGetter& overrider) { traitsOverriders.push_back(&overrider); }
  void RemoveTraitOverrider(const ITraitsGetter& overrider) { std::erase(traitsOverriders, &overrider); }

  // What is stored.
  bool IsTraitExists(const std::string& path) const { return MapOf(path).Contains(path); }
  const TraitMap& GetUserTraits() const { return State.UserTraits; }
  const TraitMap& GetSystemTraits() const { return State.SystemTraits; }
  std::vector<backend::common::traits::Trait> Snapshot() const;  // all that have a value, the system's first

 private:
  TraitMap& MapOf(const std::string& path) const;
  void UpdateUserTraits();

  std::vector<const ITraitsGetter*> traitsOverriders;
};

// For a variable that has a value.
backend::common::traits::Trait VariableToTrait(const std::string& name, const GenericVariable& variable);

}  // namespace lumora
