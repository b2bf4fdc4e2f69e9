#include "framework/profile/player_profile_entities_container.h"

#include "base/log.h"
#include "base/text.h"
#include "base/zembla_logger.h"
#include "framework/profile/claim.h"
#include "framework/profile/profile_merge.h"

namespace lumora {
std::shared_ptr<IPlayerProfile> PlayerProfileEntitiesContainer::New() const {
  auto made = std::make_shared<PlayerProfileEntitiesContainer>();
  made->FindPartsAmong(PlayerProfileEntities.classes);
  return made;
}

std::string PlayerProfileEntitiesContainer::GetKey(const ClassInfo& part) { return Replace(part.fullName, ".", " "); }

std::shared_ptr<BasePlayerProfile> PlayerProfileEntitiesContainer::Get(const ClassInfo& part) {
  const std::string key = GetKey(part);
  if (ProfileEntry* const entry = PlayerProfileEntities.entries.Find(key)) {
    if (entry->part || entry->json.IsNull()) return entry->part;
    try {
      return (*entry = ProfileEntry::Read(part, entry->json)).part;
    } catch (const std::exception&) {
      log::Error("Parse key error. expectedKey: " + key);
      if (keepAside) keepAside(key, entry->json);
    }
  }
  return (PlayerProfileEntities.entries[key] = ProfileEntry::New(part)).part;
}

void PlayerProfileEntitiesContainer::Set(const ClassInfo& info, std::shared_ptr<BasePlayerProfile> part) {
  PlayerProfileEntities.entries[GetKey(info)] = {std::move(part), &info};
}

bool PlayerProfileEntitiesContainer::MergeKnowing(IPlayerProfile& profile, const History& history) {
  const auto* const other = dynamic_cast<PlayerProfileEntitiesContainer*>(&profile);
  if (!other) {
    ZemblaLogger::LogError("Invalid player profile");
    return false;
  }
  const auto& past = dynamic_cast<const PlayerProfileEntitiesContainer&>(history.past);
  const ProfileParts nothing;
  ProfileMerge merge(PlayerProfileEntities, other->PlayerProfileEntities,
                     history.isOtherItsSuccessor ? past.PlayerProfileEntities : nothing);
  merge.isTheirsAGuests = !history.isOtherItsSuccessor;
  merge.keepAside = keepAside;
  const bool hasChanged = merge.Run();
  wasBehind |= history.isOtherItsSuccessor && merge.AreTheirsFurther();
  return hasChanged;
}

bool PlayerProfileEntitiesContainer::HasClaims() const {
  return PlayerProfileEntities.entries.Contains(GetKey(ClassInfo::Of<ClaimsPlayerProfile>()));
}
ClaimsPlayerProfile& PlayerProfileEntitiesContainer::Claims() {
  if (!Get<ClaimsPlayerProfile>()) Set(ClassInfo::Of<ClaimsPlayerProfile>(), std::make_shared<ClaimsPlayerProfile>());
  return *Get<ClaimsPlayerProfile>();
}
std::string PlayerProfileEntitiesContainer::Stamp() { return Claims().Stamp(); }
std::string PlayerProfileEntitiesContainer::Renew(const std::string& stamp) { return Claims().Renew(stamp); }
StampState PlayerProfileEntitiesContainer::StateOf(const std::string& stamp) { return Claims().StateOf(stamp); }
bool PlayerProfileEntitiesContainer::BearsAllOf(IPlayerProfile& other) {
  return Claims().BearsAllOf(dynamic_cast<PlayerProfileEntitiesContainer&>(other).Claims());
}

bool PlayerProfileEntitiesContainer::NoteArrival(const std::vector<std::string>& waiting) {
  return HasClaims() && Claims().NoteArrival(waiting);
}
bool PlayerProfileEntitiesContainer::AwaitsOthers() { return HasClaims() && Claims().AwaitsOthers(); }

bool PlayerProfileEntitiesContainer::IsDue(const std::string& claim, IPlayerProfile& other) {
  const ClassInfo* const part = PlayerProfileEntities.ClassOf(claim.substr(0, claim.find('/')));
  if (!part) return true;
  const auto& theirs = dynamic_cast<PlayerProfileEntitiesContainer&>(other).PlayerProfileEntities;
  if (theirs.Counts(claim)) return false;  // another device has done the same
  return ProfileEntry::New(*part).part->Line() == ProfileLine::Own || PlayerProfileEntities.Counts(claim);
}

auto PlayerProfileEntitiesContainer::Costs() -> Payments {
  Payments all;
  for (const auto& [key, entry] : PlayerProfileEntities.entries) {
    const ClassInfo* const part = PlayerProfileEntities.ClassOf(key);
    const auto own = part ? Get(*part) : nullptr;
    if (!own) continue;
    for (const auto& [claim, cost] : own->Costs()) all[ClaimName(part->fullName, claim)] = cost;
  }
  return all;
}

}  // namespace lumora
