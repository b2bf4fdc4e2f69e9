#pragma once
#include <functional>
#include <memory>
#include <string>

#include "framework/profile/profile_parts.h"
#include "sdk/whole/qv_api.h"

namespace lumora {

struct ClaimsPlayerProfile;

// The saved state of the player: one part for each module that has something to keep. A part that was read or made
// stays the same object, whatever is loaded or merged afterwards.
class PlayerProfileEntitiesContainer : public IPlayerProfile {
 public:
  // Gets the JSON of a part that cannot be read, before a fresh part takes its place.
  std::function<void(const std::string& key, const Json& unreadable)> keepAside;
  void FindPartsAmong(const ClassTable* classes) { PlayerProfileEntities.classes = classes; }

  void Describe(Fields& fields) override {
    fields("PlayerProfileEntities", PlayerProfileEntities, {CofferExpandDictionary});
  }
  std::shared_ptr<IPlayerProfile> New() const override;

  // The full class name with blanks in place of the dots.
  static std::string GetKey(const ClassInfo& part);
  // Makes a new part when there is none; null only for an entry that is stored as null.
  std::shared_ptr<BasePlayerProfile> Get(const ClassInfo& part);
  template <class T>
  std::shared_ptr<T> Get() {
    return std::static_pointer_cast<T>(Get(ClassInfo::Of<T>()));
  }
  void Set(const ClassInfo& info, std::shared_ptr<BasePlayerProfile> part);  // in the place of whatever is stored

  // By the rules of BasePlayerProfile. A part that only the other profile has is taken over without counting as a
  // change. One that is as newly made counts as absent, unless the last known remote holds it filled: then the player
  // has emptied it.
  bool MergeKnowing(IPlayerProfile& other, const History& history) override;
  bool Merge(IPlayerProfile& other) override { return MergeKnowing(other, {*New(), false}); }
  bool WasBehind() const { return wasBehind; }           // this run has taken in a copy that was further
  bool ChangesInPlay() const override { return false; }  // an open map and its missions hold parts of it

  std::string Stamp() override;
  std::string Renew(const std::string& stamp) override;
  StampState StateOf(const std::string& stamp) override;
  bool BearsAllOf(IPlayerProfile& other) override;
  bool NoteArrival(const std::vector<std::string>& waiting) override;
  bool AwaitsOthers() override;
  bool IsDue(const std::string& claim, IPlayerProfile& other) override;  // by what the parts count
  Payments Costs() override;

 private:
  bool HasClaims() const;
  ClaimsPlayerProfile& Claims();

  ProfileParts PlayerProfileEntities;
  bool wasBehind = false;
};

}  // namespace lumora
