/*
 * Turns the option into an address: an empty one starts a LocalBackend and takes its address,
 * "none" becomes empty, and other text is kept as it is.
 */
#include "game/back_ends/chosen_backend.h"

#include "backend/local/local_backend.h"
#include "engine/device/device.h"

namespace lumora {

ChosenBackend::ChosenBackend(const std::string& option) : address(option == "none" ? "" : option) {
  if (!option.empty()) return;
  const Device& device = Device::Current();
  local =
      std::make_unique<LocalBackend>(LocalBackend::Options{.folder = device.persistentData.parent_path() / "backend",
                                                           .content = device.shippedFiles / "backend",
                                                           .remembersCalls = false});
  address = local->Address();
}

// Defined here, where LocalBackend is complete, as the unique_ptr needs for deleting it.
ChosenBackend::~ChosenBackend() = default;

}  // namespace lumora
