#pragma once
#include <string>
#include <vector>

#include "framework/contracts/services.h"
#include "sdk/economy/inventory/qv_inventory.h"

namespace lumora {

std::string ClaimName(std::string_view part, std::string_view name);  // as the economy's queue keeps it

// Progress and goods reach the server on two roads, and either may fail by itself. So whoever gives or takes goods for
// something that the profile counts does so while one of these lives, and notes it there in the same frame:
//
//   const ClaimOf<GameFieldPlayerProfile> claim(level);
//   rewards->GetRewardsAndGain(...);
//
// A frame is saved as a whole, so no kill parts the two. Never wait while it lives: whatever anybody gives or takes
// meanwhile belongs to it.
//
// The name is an idempotency key, with which the part of the profile answers Counts(): everybody is paid once for one
// thing, on however many devices he has done it, and what he has paid for a tale that is given up comes back.
template <class Part>
struct ClaimOf : QVInventory::Claim {
  explicit ClaimOf(const std::string& name, Lack lack = Lack::RefusesAll)
      : Claim(ClaimName(Part::FullName.text, name), lack) {}
};

// What the profile itself keeps for claims: whose changes of goods it has heard of, which of them are still on their
// way, and names that no other part counts.
//
// Each run of the game stamps in a name of its own. So no two copies of a device's data give the same stamp, wherever
// they go on: on the device itself, on another one, or years later from a backup. How many stamps of each run a copy
// has heard of is its version vector.
struct ClaimsPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<ClaimsPlayerProfile> FullName = "Zembla.PlayerProfile.ClaimsPlayerProfile";
  static constexpr int Most = 50;

  OrderedMap<std::string, int> Stamps;  // how many each run has given, as far as this copy has heard; old ones go
  std::vector<std::string> Awaited;     // those whose goods have not arrived yet
  std::vector<std::string> Own;         // those of them that wait on this device
  // The number of each run's latest stamp whose goods have arrived; earlier ones may still be awaited. Older versions
  // of the game keep this, but not what is awaited. The oldest stamped in the device's name.
  OrderedMap<std::string, int> Arrived;
  // The names of what no other part counts one by one, such as the gifts of each day. Old ones are forgotten: whoever
  // comes back with one after so long keeps what he has got for it.
  std::vector<std::string> Recent;

  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile& other) override;
  bool Counts(const std::string& name) const override;
  void Note(const std::string& name);
  std::string NextOf(const std::string& name) const;  // "name", then "name 2" ...

  // --- see IPlayerProfile
  std::string Stamp();
  std::string Renew(const std::string& stamp);
  StampState StateOf(const std::string& stamp) const;
  bool BearsAllOf(const ClaimsPlayerProfile& other) const;
  bool NoteArrival(const std::vector<std::string>& waiting);
  bool AwaitsOthers() const;

 private:
  int LatestRun() const;
  void BeginRun();
  void Settle(const std::string& stamp);

  std::string run;
};

// For something that no other part counts, such as the prize of a season: it is noted with its making.
struct RecentClaim : ClaimOf<ClaimsPlayerProfile> {
  RecentClaim(IPlayerProfileManager& profiles, const std::string& name) : ClaimOf(name) {
    profiles.GetOrEmpty<ClaimsPlayerProfile>()->Note(name);
  }
};

// Likewise, for what comes again under the same name: the second time is "name 2". So devices that have not heard of
// each other name the same time alike.
struct RepeatedClaim : RecentClaim {
  RepeatedClaim(IPlayerProfileManager& profiles, const std::string& name)
      : RecentClaim(profiles, profiles.GetOrEmpty<ClaimsPlayerProfile>()->NextOf(name)) {}
};

}  // namespace lumora
