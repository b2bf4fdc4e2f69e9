#pragma once
#include <stdexcept>
#include <string>

#include "base/ordered_map.h"
#include "sdk/core/generic_variable.h"

// Traits are what the backend knows of a player, to choose offers, experiments and flows by: typed values at paths such
// as "Progress.MissionsCompleted". Paths that begin with "$" are the SDK's own.
namespace lumora {

using TraitMap = OrderedMap<std::string, GenericVariable>;

enum class UpdateTraitType : uint8_t {
  CreateIfNotExists,
  CreateOrOverride,
  OverrideIfExists,
  OverrideIfExistsEvenIfLocked
};

struct TraitDoesNotExist : std::runtime_error {
  explicit TraitDoesNotExist(const std::string& path) : runtime_error("Trait value \"" + path + "\" not existed") {}
};
struct GetInconsistentTraitType : std::invalid_argument {
  GetInconsistentTraitType(const std::string& path, VariableType actual, VariableType wanted);
};
struct SetInconsistentTraitType : std::invalid_argument {
  SetInconsistentTraitType(const std::string& path, VariableType actual, VariableType wanted);
};

class ITraitsGetter {
 public:
  virtual ~ITraitsGetter() = default;
  virtual const GenericVariable* TryGetTrait(const std::string& path) const = 0;  // holds until the next change
};

enum class DeviceIdType;

// How analytics name this installation.
struct DeviceIdentity {
  DeviceIdentity(std::string id, DeviceIdType type);
  std::string Id, Type;  // the type as "DID", "RUID" ...
};

}  // namespace lumora
