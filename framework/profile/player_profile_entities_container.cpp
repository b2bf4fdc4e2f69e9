#include "framework/profile/player_profile_entities_container.h"

#include "base/log.h"
#include "base/text.h"
#include "base/zembla_logger.h"

namespace lumora {
namespace {

std::shared_ptr<BasePlayerProfile> Make(const ClassInfo& info) {
  std::shared_ptr<Described> made = info.make();
  return std::dynamic_pointer_cast<BasePlayerProfile>(made);
}

std::shared_ptr<BasePlayerProfile> Read(const ClassInfo& info, const Json& json) {
  auto part = Make(info);
  FieldReader reader;
  reader.ignoresUnknownKeys = true;
  if (part) info.layout().Read(static_cast<Described*>(part.get()), json, reader);
  return part;
}

}  // namespace

void FieldTraits<ProfileEntry>::Write(const ProfileEntry& field, JsonWriter& out) {
  if (field.part) {
    field.info->layout().Write(static_cast<const Described*>(field.part.get()), out);
  } else {
    out.Value(field.json);
  }
}

std::string PlayerProfileEntitiesContainer::GetKey(const ClassInfo& part) { return Replace(part.fullName, ".", " "); }

std::shared_ptr<BasePlayerProfile> PlayerProfileEntitiesContainer::Get(const ClassInfo& part) {
  const std::string key = GetKey(part);
  if (ProfileEntry* const entry = PlayerProfileEntities.Find(key)) {
    if (entry->part || entry->json.IsNull()) return entry->part;
    try {
      entry->part = Read(part, entry->json);
      entry->info = &part;
      entry->json = {};
      return entry->part;
    } catch (const JsonError&) {
      log::Error("Parse key error. expectedKey: " + key);
      if (keepAside) keepAside(key, entry->json);
    }
  }
  return (PlayerProfileEntities[key] = {Make(part), &part, {}}).part;
}

void PlayerProfileEntitiesContainer::Set(const ClassInfo& info, std::shared_ptr<BasePlayerProfile> part) {
  PlayerProfileEntities[GetKey(info)] = {std::move(part), &info, {}};
}

std::shared_ptr<BasePlayerProfile> PlayerProfileEntitiesContainer::PartOf(const std::string& key,
                                                                          const ProfileEntry& entry) const {
  if (entry.part) return entry.part;
  const ClassInfo* const info = classes ? classes->Find(Replace(key, " ", ".")) : nullptr;
  if (!info || !entry.json.IsObject()) return nullptr;
  try {
    return Read(*info, entry.json);
  } catch (const JsonError& error) {
    ZemblaLogger::LogError(
        "PlayerProfileEntitiesContainer: Can't cast original \"{0}\" to BasePlayerProfile with exception \"{1}\".",
        {key, log::TextOf(error)});
    return nullptr;
  }
}

bool PlayerProfileEntitiesContainer::Merge(IPlayerProfile& profile) {
  auto* const other = dynamic_cast<PlayerProfileEntitiesContainer*>(&profile);
  if (!other) {
    ZemblaLogger::LogError("Invalid player profile");
    return false;
  }
  const auto cannotCast = [](const char* whose, const std::string& key) {
    ZemblaLogger::LogError(std::string("PlayerProfileEntitiesContainer: Merge. Can't cast ") + whose + " \"" + key +
                           "\" to BasePlayerProfile.");
  };
  bool changed = false;
  for (const auto& [key, theirs] : other->PlayerProfileEntities) {
    ProfileEntry* const ours = PlayerProfileEntities.Find(key);
    if (!ours) {
      PlayerProfileEntities[key] = theirs;
      continue;
    }
    const auto part = PartOf(key, *ours);
    if (!part) {
      cannotCast("original", key);
      continue;
    }
    if (!ours->part) *ours = {part, classes->Find(Replace(key, " ", ".")), {}};
    const auto otherPart = PartOf(key, theirs);
    if (!otherPart) {
      cannotCast("other", key);
      continue;
    }
    try {
      changed |= part->Merge(*otherPart);
    } catch (const std::exception& error) {
      ZemblaLogger::LogError("PlayerProfileEntitiesContainer: Merge function of \"{0}\" throws an exception: \"{1}\".",
                             {key, log::TextOf(error)});
    }
  }
  return changed;
}

}  // namespace lumora
