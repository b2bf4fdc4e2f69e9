#pragma once
#include <string>
#include <vector>

#include "base/interface.h"

namespace lumora {

struct AvailableNpcModel;

// Where a map scene keeps what is not in the player's profile.
struct IStorageService : Interface {
  virtual void SaveCurrentNpcs(const std::string& storyID, const std::vector<AvailableNpcModel>& npcs) = 0;
};

}  // namespace lumora
