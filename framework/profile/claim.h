#pragma once
#include <string>
#include <vector>

#include "base/guid.h"
#include "framework/contracts/services.h"
#include "sdk/economy/inventory/qv_inventory.h"

namespace lumora {

std::string ClaimName(std::string_view part, std::string_view name);  // as the economy's queue keeps it

// Progress and goods reach the server on two roads, and either may fail by itself. So whoever gives or takes goods for
// something that the profile counts does so while one of these lives, and saves the profile in the same frame:
//
//   const ClaimOf<GameFieldPlayerProfile> claim(level);
//   rewards->GetRewardsAndGain(...);
//
// The part of the profile answers Counts() with that name. Then everybody is paid once for one thing, on however many
// devices he has done it, and what he has paid for a tale that is given up comes back.
template <class Part>
struct ClaimOf : QVInventory::Claim {
  explicit ClaimOf(const std::string& name) : Claim(ClaimName(Part::FullName.text, name)) {}
};

// What the profile itself keeps for claims: whose changes of goods it has heard of, and names that no other part
// counts.
struct ClaimsPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<ClaimsPlayerProfile> FullName = "Zembla.PlayerProfile.ClaimsPlayerProfile";
  static constexpr size_t Most = 50;

  Guid Device;                           // of each install its own
  OrderedMap<std::string, int> Stamps;   // how many the devices have given, as far as this copy has heard
  OrderedMap<std::string, int> Arrived;  // up to which of them the server has the goods, too
  // The names of what no other part counts one by one, such as the gifts of each day. Old ones are forgotten: whoever
  // comes back with one after so long keeps what he has got for it.
  std::vector<std::string> Recent;

  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile& other) override;
  bool Counts(const std::string& name) const override;
  void Note(const std::string& name);
  std::string Stamp();
  static std::string StampOf(const std::string& device, int number) { return device + ' ' + std::to_string(number); }
  bool Bears(const std::string& stamp) const;
  bool NoteArrival();
  bool AwaitsOthers() const;
};

// For something that no other part counts, such as the gift of a day: it is noted with its making.
struct RecentClaim : ClaimOf<ClaimsPlayerProfile> {
  RecentClaim(IPlayerProfileManager& profiles, const std::string& name) : ClaimOf(name) {
    profiles.GetOrEmpty<ClaimsPlayerProfile>()->Note(name);
  }
};

}  // namespace lumora
