#include "engine/objects/alive.h"

#include <stdexcept>
#include <string>

#include "base/type_name.h"

namespace lumora {

void Alive::Release(Life& life) {
  if (life.references.fetch_sub(1, std::memory_order_acq_rel) == 1) delete &life;
}

Alive::~Alive() {
  MarkDestroyed();
  Release(life);
}

void Alive::ThrowEmpty(const std::type_info& pointer, bool destroyed) {
  std::string name = TypeName(pointer);  // of a pointer, since the class itself may be only declared
  name.pop_back();
  throw std::logic_error("a reference to " + name + " was used, but " +
                         (destroyed ? "what it refers to is destroyed" : "it refers to nothing"));
}

}  // namespace lumora
