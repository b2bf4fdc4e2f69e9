#include "sdk/session/analytics/traits_controller.h"

#include "backend/api/common_traits.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/analytics/system_traits.h"

namespace lumora {
namespace {

namespace wire_traits = backend::common::traits;

std::string TraitTypeClash(const std::string& path, VariableType actual, const char* verb, VariableType wanted) {
  return "Trait value \"" + path + "\" have a " + VariableTypeUtils::ClassName(actual) + " type. But trying to " +
         verb + ' ' + VariableTypeUtils::ClassName(wanted);
}

template <class Branch, class Record, class Variable>
wire_traits::Trait WireTraitOf(const std::string& name, const GenericVariable& variable) {
  Record record;
  record.Name = name;
  record.Value = variable.As<Variable>()->value();
  return Branch{std::move(record)};
}

}  // namespace

GetInconsistentTraitType::GetInconsistentTraitType(const std::string& path, VariableType actual, VariableType wanted)
    : invalid_argument(TraitTypeClash(path, actual, "get", wanted)) {}
SetInconsistentTraitType::SetInconsistentTraitType(const std::string& path, VariableType actual, VariableType wanted)
    : invalid_argument(TraitTypeClash(path, actual, "set", wanted)) {}

DeviceIdentity::DeviceIdentity(std::string id, DeviceIdType type) : Id(std::move(id)) {
  constexpr const char* names[] = {"NONE", "AAID", "AVID", "GAID", "ZAID", "DID", "RUID", "CUSTOM"};
  Type = names[static_cast<size_t>(type) < std::size(names) ? static_cast<size_t>(type) : 0];
}

void TraitsControllerState::Describe(Fields& fields) {
  fields("LastCustomContextVersion", LastUserTraitsVersion);
  fields("Custom", UserTraits);
  fields("System", SystemTraits);
  BaseControllerState::Describe(fields);
}

TraitsController::TraitsController(SdkRuntime& sdk, const std::string& deviceId)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.Traits}) {
  Load();
  if (State.LastUserTraitsVersion != sdk.Settings().Traits.Version) UpdateUserTraits();
  const Measured timer("UpdateSystemTraits()");
  sdk.dispatcher.RunInMainThreadAndWaitForCallback([&] { UpdateSystemTraits(sdk, *this, deviceId); });
}

void TraitsController::UpdateUserTraits() {
  const Measured timer("UpdateUserTraits()");
  TraitMap declared = sdk.Settings().Traits.GetUserTraits();
  for (auto& [path, variable] : declared)
    if (const GenericVariable* stored = State.UserTraits.Find(path)) variable.SetValue(*stored);
  State.UserTraits = std::move(declared);
  State.LastUserTraitsVersion = sdk.Settings().Traits.Version;
  Save();
}

TraitMap& TraitsController::MapOf(const std::string& path) const {
  return const_cast<TraitMap&>(path.starts_with('$') ? State.SystemTraits : State.UserTraits);
}

void TraitsController::SetTrait(const std::string& path, GenericVariable value, UpdateTraitType mode) {
  if (const GenericVariable* stored = MapOf(path).Find(path)) {
    if (mode == UpdateTraitType::CreateIfNotExists || *stored == value) return;
    if (stored->Type() != value.Type()) throw SetInconsistentTraitType(path, stored->Type(), value.Type());
  } else if (mode >= UpdateTraitType::OverrideIfExists) {
    throw TraitDoesNotExist(path);
  }
  MapOf(path)[path] = std::move(value);
  Save();
  OnTraitChanged.Fire(path);
}

void TraitsController::Declare(const std::string& path, GenericVariable value, UpdateTraitType mode) {
  TraitMap& traits = MapOf(path);
  if (const GenericVariable* stored = traits.Find(path); stored && stored->Type() != value.Type()) traits.Remove(path);
  SetTrait(path, std::move(value), mode);
}

void TraitsController::SetIntTrait(const std::string& path, Int64Variable value, UpdateTraitType mode) {
  SetTrait(path, {value}, mode);
}
void TraitsController::SetDoubleTrait(const std::string& path, Float64Variable value, UpdateTraitType mode) {
  SetTrait(path, {value}, mode);
}
void TraitsController::SetStringTrait(const std::string& path, StringVariable value, UpdateTraitType mode) {
  SetTrait(path, {std::move(value)}, mode);
}
void TraitsController::SetBoolTrait(const std::string& path, BoolVariable value, UpdateTraitType mode) {
  SetTrait(path, {value}, mode);
}
void TraitsController::SetDateTimeTrait(const std::string& path, DateTimeVariable value, UpdateTraitType mode) {
  SetTrait(path, {value}, mode);
}

const GenericVariable* TraitsController::TryGetTrait(const std::string& path) const {
  for (const ITraitsGetter* overrider : traitsOverriders)
    if (const GenericVariable* found = overrider->TryGetTrait(path)) return found;
  return MapOf(path).Find(path);
}

const GenericVariable& TraitsController::GetTrait(const std::string& path) const {
  const GenericVariable* found = TryGetTrait(path);
  return found ? *found : throw TraitDoesNotExist(path);
}

std::vector<wire_traits::Trait> TraitsController::Snapshot() const {
  std::vector<wire_traits::Trait> all;
  for (const TraitMap* traits : {&State.SystemTraits, &State.UserTraits})
    for (const auto& [path, variable] : *traits)
      if (variable.HasValue()) all.push_back(VariableToTrait(path, variable));
  return all;
}

wire_traits::Trait VariableToTrait(const std::string& name, const GenericVariable& variable) {
  using namespace wire_traits;
  switch (variable.Type()) {
    case VariableType::Int:
      return WireTraitOf<Trait::tl, TraitLongStruct, Int64Variable>(name, variable);
    case VariableType::Double:
      return WireTraitOf<Trait::td, TraitDoubleStruct, Float64Variable>(name, variable);
    case VariableType::String:
      return WireTraitOf<Trait::ts, TraitStringStruct, StringVariable>(name, variable);
    case VariableType::Boolean:
      return WireTraitOf<Trait::tb, TraitBooleanStruct, BoolVariable>(name, variable);
    default:
      return WireTraitOf<Trait::tt, TraitDatetimeStruct, DateTimeVariable>(name, variable);
  }
}

}  // namespace lumora
