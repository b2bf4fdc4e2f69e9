#include "framework/profile/claim.h"

#include <algorithm>

#include "engine/objects/value_fields.h"
#include "framework/profile/merge_lists.h"

namespace lumora {

void ClaimsPlayerProfile::Describe(Fields& fields) {
  fields("Latest", Latest);
  fields("Recent", Recent);
}

std::string ClaimName(std::string_view part, std::string_view name) {
  std::string claim(part);
  return claim.append("/").append(name);
}

bool ClaimsPlayerProfile::Merge(const BasePlayerProfile& other) {
  return MergeLists(Recent, dynamic_cast<const ClaimsPlayerProfile&>(other).Recent);
}

bool ClaimsPlayerProfile::Counts(const std::string& name) const {
  return std::ranges::find(Recent, name) != Recent.end();
}

void ClaimsPlayerProfile::Note(const std::string& name) {
  if (!Counts(name)) Recent.push_back(name);
  if (Recent.size() > Most) Recent.erase(Recent.begin(), Recent.end() - Most);
}

}  // namespace lumora
