#pragma once
#include <memory>
#include <string>

#include "base/ordered_map.h"
#include "framework/contracts/services.h"

namespace lumora {

// One part of the profile: the object, or the JSON that it was loaded as until somebody reads it.
struct ProfileEntry {
  std::shared_ptr<BasePlayerProfile> part;
  const ClassInfo* info = nullptr;  // of the part
  Json json;

  static ProfileEntry New(const ClassInfo& info);
  static ProfileEntry Read(const ClassInfo& info, const Json& json);  // throws for what does not fit

  // These need the object. It stays the same one, and takes the fields of another of its class.
  void Refill(const ProfileEntry& from);
  void RefillButForDeviceOnlyValues(const ProfileEntry& from);
  // Device-only values do not count.
  bool HasSameContent(const ProfileEntry& other) const;
};

// All parts, by their keys. When it is read or copied into, the objects that modules hold stay, and are refilled.
struct ProfileParts {
  OrderedMap<std::string, ProfileEntry> entries;
  const ClassTable* classes = nullptr;  // the parts among them are found by their names

  const ClassInfo* ClassOf(const std::string& key) const;  // null for one that this version does not know
  // The entry with an object, which is a new one for JSON; with none when it has no class or does not fit it.
  ProfileEntry AsPart(const std::string& key, const ProfileEntry& entry, const ClassInfo* info = nullptr) const;
  void Put(const std::string& key, ProfileEntry entry);
  bool Counts(const std::string& claim) const;  // by the part that it names
};

template <>
struct FieldTraits<ProfileEntry> {
  static void Read(ProfileEntry& field, const Json& json, FieldReader&) { field = {.json = json}; }
  static void Write(const ProfileEntry& field, JsonWriter& out);
  static FieldContent Open(const ProfileEntry& field);
};

template <>
struct FieldTraits<ProfileParts> {
  static void Read(ProfileParts& field, const Json& json, FieldReader&);
  static void Write(const ProfileParts& field, JsonWriter& out);
  static void Copy(ProfileParts& to, const ProfileParts& from, const Copies&);
  static FieldContent Open(const ProfileParts& field);
};

}  // namespace lumora
