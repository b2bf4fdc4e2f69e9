#pragma once
#include <vector>

#include "engine/draw/drawable.h"

namespace lumora {

// The top of the template that shows a room while it is locked. It stands at the room's anchor.
struct GroupPlaceholder final : Component {
  Event<> OnPlaceholderRemoved;
  void Destroyed() override { OnPlaceholderRemoved.Fire(); }
};

}  // namespace lumora
