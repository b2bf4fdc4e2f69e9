#pragma once
#include <string>

#include "backend/api/tallyhold.h"
#include "sdk/economy/store/qv_store.h"

namespace lumora {

class Fields;

struct LocalizedPackage : QVLocalizedPackage {
  void Describe(Fields& fields);
};

// One package: what the backend says about it, and what the device's store does.
struct PackageContainer {
  std::string StoreSpecificId;
  backend::tallyhold::MultiStorePackage Package;
  lumora::LocalizedPackage LocalizedPackage;
  bool IsAvailableToPurchase = true;

  QVPackage ToApiPackage() const;
  void Describe(Fields& fields);
};

using PackageMap = OrderedMap<std::string, PackageContainer>;  // by the text of the package's GUID

}  // namespace lumora
