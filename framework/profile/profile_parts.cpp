#include "framework/profile/profile_parts.h"

#include "base/log.h"
#include "base/text.h"
#include "base/zembla_logger.h"
#include "sdk/core/json/json_extensions.h"
#include "sdk/session/profile/player_profile_serializer.h"

namespace lumora {
namespace {

const AdvancedPlayerProfileSerializer PartSerializer{};
using EntriesByKey = FieldTraits<OrderedMap<std::string, ProfileEntry>>;

Described* ObjectOf(const ProfileEntry& entry) { return entry.part.get(); }

}  // namespace

ProfileEntry ProfileEntry::New(const ClassInfo& info) {
  return {std::dynamic_pointer_cast<BasePlayerProfile>(std::shared_ptr(info.make())), &info};
}

ProfileEntry ProfileEntry::Read(const ClassInfo& info, const Json& json) {
  ProfileEntry entry = New(info);
  if (entry.part) PartSerializer.LoadFromJsonObject(*entry.part, json);
  return entry;
}

void ProfileEntry::Refill(const ProfileEntry& from) {
  if (part != from.part) info->layout().Copy(ObjectOf(*this), ObjectOf(from), {});
}

void ProfileEntry::RefillButForDeviceOnlyValues(const ProfileEntry& from) {
  ProfileEntry copy = New(*info);
  copy.Refill(from);
  PartSerializer.CopyDeviceOnlyValues(*part, *copy.part);
  Refill(copy);
}

bool ProfileEntry::HasSameContent(const ProfileEntry& other) const {
  return JsonExtensions::DeepEquals(PartSerializer.GetJson(*part).stored, PartSerializer.GetJson(*other.part).stored);
}

const ClassInfo* ProfileParts::ClassOf(const std::string& key) const {
  return classes ? classes->Find(Replace(key, " ", ".")) : nullptr;
}

ProfileEntry ProfileParts::AsPart(const std::string& key, const ProfileEntry& entry, const ClassInfo* info) const {
  if (entry.part) return entry;
  if (!info) info = ClassOf(key);
  if (!info || !entry.json.IsObject()) return {};
  try {
    return ProfileEntry::Read(*info, entry.json);
  } catch (const std::exception& error) {
    ZemblaLogger::LogError(
        "PlayerProfileEntitiesContainer: Can't cast original \"{0}\" to BasePlayerProfile with exception \"{1}\".",
        {key, log::TextOf(error)});
    return {};
  }
}

void ProfileParts::Put(const std::string& key, ProfileEntry entry) {
  ProfileEntry& own = entries[key];
  if (!own.part) {
    own = std::move(entry);
  } else if (!entry.part && entry.json.IsNull()) {
    own.RefillButForDeviceOnlyValues(ProfileEntry::New(*own.info));
  } else if (const ProfileEntry content = AsPart(key, entry, own.info); content.part) {
    own.Refill(content);
  }
}

bool ProfileParts::Counts(const std::string& claim) const {
  const size_t slash = claim.find('/');
  const std::string key = Replace(claim.substr(0, slash), ".", " ");
  const ProfileEntry* const entry = entries.Find(key);
  const ProfileEntry own = entry ? AsPart(key, *entry) : ProfileEntry();
  return own.part && own.part->Counts(claim.substr(slash + 1));
}

void FieldTraits<ProfileEntry>::Write(const ProfileEntry& field, JsonWriter& out) {
  field.part ? field.info->layout().Write(ObjectOf(field), out) : out.Value(field.json);
}

FieldContent FieldTraits<ProfileEntry>::Open(const ProfileEntry& field) {
  return field.part ? FieldContent::OfObject(field.info->layout(), ObjectOf(field))
                    : FieldTypeOf<Json>().Open(&field.json);
}

void FieldTraits<ProfileParts>::Read(ProfileParts& field, const Json& json, FieldReader&) {
  for (const auto& [key, value] : json.Members()) field.Put(key, {.json = value});
}

void FieldTraits<ProfileParts>::Write(const ProfileParts& field, JsonWriter& out) {
  EntriesByKey::Write(field.entries, out);
}

// Objects that modules hold are refilled. A part that the other lacks begins anew, if it is known here at all.
void FieldTraits<ProfileParts>::Copy(ProfileParts& to, const ProfileParts& from, const Copies&) {
  for (const auto& [key, entry] : std::exchange(to.entries, from.entries))
    if (entry.part || !from.entries.Contains(key))
      if (const ProfileEntry own = to.AsPart(key, entry); own.part) to.Put(key, std::exchange(to.entries[key], own));
}

FieldContent FieldTraits<ProfileParts>::Open(const ProfileParts& field) { return EntriesByKey::Open(field.entries); }

}  // namespace lumora
