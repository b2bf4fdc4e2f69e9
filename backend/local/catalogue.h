#pragma once
#include <filesystem>
#include <vector>

#include "backend/api/ranksmith.h"
#include "backend/api/skirmo.h"
#include "backend/api/tallyhold.h"

namespace lumora::backend {

// What the game's makers have set up for all players; content/README.md tells the files.
struct Catalogue {
  // Throws std::runtime_error for the first mistake: "content/backend/items.json:3:20: error: ...".
  explicit Catalogue(const std::filesystem::path& folder);

  // Things are known by their own GUID, whichever app an id names. Null for an unknown one.
  const tallyhold::MultiStorePackage* Package(const Guid& id) const;
  const tallyhold::CouponTemplate* CouponTemplate(const Guid& id) const;
  const ranksmith::LadderTemplate* Ladder(const Guid& id) const;
  const skirmo::MatchConfig* Match(const Guid& id) const;
  bool Knows(const std::vector<tallyhold::ItemUnit>& goods) const;  // every item, and no amount is below 0

  OrderedMap<Guid, std::string> itemNames;
  tallyhold::AppPackages packages;
  std::vector<tallyhold::MassCoupon> massCoupons;
  std::vector<tallyhold::CouponTemplate> couponTemplates;
  std::vector<ranksmith::LadderTemplate> ladders;
  std::vector<skirmo::MatchConfig> matches;
};

}  // namespace lumora::backend
