#pragma once

namespace lumora {

// Base of every abstract interface.
struct Interface {
  virtual ~Interface() = default;
};

}  // namespace lumora
