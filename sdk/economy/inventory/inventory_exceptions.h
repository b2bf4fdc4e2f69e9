#pragma once
#include <stdexcept>
#include <string>

namespace lumora {

// The server refuses a change of the inventory for good.
struct InventoryException : std::runtime_error {
  using runtime_error::runtime_error;
};

struct UnknownBucketException : InventoryException {
  explicit UnknownBucketException(const std::string& bucket)
      : InventoryException("Can't find bucket \"" + bucket + "\".") {}
};

namespace Inventory {

struct UnknownItemsException : InventoryException {
  UnknownItemsException() : InventoryException("Unknown items failure.") {}
};

struct NotEnoughItemsException : InventoryException {
  NotEnoughItemsException() : InventoryException("Not enough items.") {}
};

}  // namespace Inventory

}  // namespace lumora
