#include "framework/profile/player_profile_entities_container.h"

#include "base/log.h"
#include "base/text.h"
#include "base/zembla_logger.h"
#include "sdk/core/json/json_extensions.h"

namespace lumora {
namespace {

bool CannotCast(const std::string& whose, const std::string& key) {
  ZemblaLogger::LogError("PlayerProfileEntitiesContainer: Merge. Can't cast " + whose + " \"" + key +
                         "\" to BasePlayerProfile.");
  return false;
}

// `known` is the part of the last known remote.
bool MergePart(ProfileEntry& ours, const ProfileEntry& theirs, const ProfileEntry& known, bool isSuccessor) {
  const bool wasFilled = !known.IsAsNewlyMade();
  if (theirs.IsAsNewlyMade() && !(wasFilled && isSuccessor)) return false;
  const bool isUntouched = ours.HasSameContent(known) && (isSuccessor || !wasFilled);
  if (!isUntouched) return ours.part->Merge(*theirs.part);
  if (ours.HasSameContent(theirs)) return false;
  ours.RefillButForDeviceOnlyValues(theirs);
  return true;
}

}  // namespace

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
  bool changed = false;
  for (const auto& [key, theirs] : other->PlayerProfileEntities.entries) {
    try {
      changed |= MergeEntry(key, theirs, history);
    } catch (const std::exception& error) {
      ZemblaLogger::LogError("PlayerProfileEntitiesContainer: Merge function of \"{0}\" throws an exception: \"{1}\".",
                             {key, log::TextOf(error)});
    }
  }
  return changed;
}

bool PlayerProfileEntitiesContainer::MergeEntry(const std::string& key, const ProfileEntry& theirs,
                                                const History& history) {
  ProfileParts& parts = PlayerProfileEntities;
  ProfileEntry* const ours = parts.entries.Find(key);
  if (!ours) {
    parts.entries[key] = theirs;
    return false;
  }
  const auto& lastKnown = dynamic_cast<PlayerProfileEntitiesContainer&>(history.lastKnownRemote).PlayerProfileEntities;
  const ProfileEntry* const remembered = lastKnown.entries.Find(key);
  ProfileEntry own = parts.AsPart(key, *ours);
  if (!own.part) {
    // One that this version only carries along must not be sent over what a newer one has made of it.
    if (!history.isOtherItsSuccessor || !remembered || !JsonExtensions::DeepEquals(ours->json, remembered->json))
      return CannotCast("original", key);
    *ours = theirs;
    return false;
  }
  *ours = own;
  const ProfileEntry other = parts.AsPart(key, theirs, own.info);
  if (!other.part) return CannotCast("other", key);

  const ProfileEntry known = remembered ? parts.AsPart(key, *remembered, own.info) : ProfileEntry();
  return MergePart(own, other, known.part ? known : ProfileEntry::New(*own.info), history.isOtherItsSuccessor);
}

}  // namespace lumora
