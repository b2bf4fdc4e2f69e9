/*
 * Holds the models' fallback comparison, which throws, and the hash of their values, where "a" and
 * "b" hash as "a_b".
 */
#include "story/map/map_models.h"

#include <stdexcept>

#include "base/random.h"
#include "base/text.h"

namespace lumora {

bool ISerializableModel::IsEqual(const ISerializableModel&) const {
  throw std::logic_error("Models of this kind cannot be compared");
}

int ISerializableModel::HashOf(const std::vector<std::string>& values) { return SeedTextHash(Join(values, "_")); }

}  // namespace lumora
