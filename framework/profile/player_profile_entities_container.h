#pragma once
#include <functional>
#include <memory>
#include <string>

#include "base/ordered_map.h"
#include "framework/contracts/services.h"
#include "sdk/core/qv_api.h"

namespace lumora {

class ClassTable;

// One part of the profile as it lies in the map: the part, or the JSON that it was loaded as until somebody reads it.
struct ProfileEntry {
  std::shared_ptr<BasePlayerProfile> part;
  const ClassInfo* info = nullptr;  // of the part
  Json json;
};
template <>
struct FieldTraits<ProfileEntry> {
  static void Read(ProfileEntry& field, const Json& json, FieldReader&) { field = {nullptr, nullptr, json}; }
  static void Write(const ProfileEntry& field, JsonWriter& out);
};

// The saved state of the player: one part for each module that has something to keep.
class PlayerProfileEntitiesContainer : public IPlayerProfile {
 public:
  // Gets the JSON of a part that cannot be read, before a fresh part takes its place.
  std::function<void(const std::string& key, const Json& unreadable)> keepAside;
  const ClassTable* classes = nullptr;  // the parts among them are found by their names

  void Describe(Fields& fields) override {
    fields("PlayerProfileEntities", PlayerProfileEntities, Marks::ExpandDictionary);
  }

  // The full class name with blanks in place of the dots.
  static std::string GetKey(const ClassInfo& part);
  // Makes a new part when there is none; null only for an entry that is stored as null.
  std::shared_ptr<BasePlayerProfile> Get(const ClassInfo& part);
  template <class T>
  std::shared_ptr<T> Get() {
    return std::static_pointer_cast<T>(Get(ClassInfo::Of<T>()));
  }
  void Set(const ClassInfo& info, std::shared_ptr<BasePlayerProfile> part);  // in the place of whatever is stored

  // Part by part, by the rule of each. Parts that only the other profile has are taken over without counting as a
  // change.
  bool Merge(IPlayerProfile& other) override;

 private:
  std::shared_ptr<BasePlayerProfile> PartOf(const std::string& key, const ProfileEntry& entry) const;

  OrderedMap<std::string, ProfileEntry> PlayerProfileEntities;
};

}  // namespace lumora
