#pragma once
#include <stdexcept>

#include "base/guid.h"

namespace lumora {

struct LadderNotExistsException : std::runtime_error {
  explicit LadderNotExistsException(const Guid& ladderId)
      : runtime_error("Cannot find leaderboard with id \"" + ladderId.Text() + "\"!") {}
};

// The game event is unknown, not the player's, not yet there, or over.
struct LadderNotAvailableException : std::runtime_error {
  using runtime_error::runtime_error;
};

struct IncorrectLadderSetupException : std::runtime_error {
  IncorrectLadderSetupException() : runtime_error("Cannot apply null or empty segment") {}
};

}  // namespace lumora
