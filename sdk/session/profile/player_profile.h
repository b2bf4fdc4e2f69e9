#pragma once
#include <memory>
#include <string>

#include "base/guid.h"
#include "base/ordered_map.h"
#include "engine/objects/describe.h"

namespace lumora {

// The game's player profile, as the SDK saves it: its described fields.
class IPlayerProfile : public Described {
 public:
  // What is known of the past of two copies.
  struct History {
    IPlayerProfile& lastKnownRemote;  // what the backend held when this device last saw it
    bool isOtherItsSuccessor;         // false for the profile of an earlier identity
  };

  virtual std::shared_ptr<IPlayerProfile> New() const = 0;  // of the same class, for a player who has just begun
  virtual bool Merge(IPlayerProfile& other) = 0;            // takes in another copy; true when this one changed
  virtual bool MergeKnowing(IPlayerProfile& other, const History&) { return Merge(other); }  // the one the SDK calls
  // False for a game that goes on with what it has read: once it is played, other copies wait for its next start.
  virtual bool ChangesInPlay() const { return true; }

  // --- Changes of the player's goods may belong to what the profile counts (QVInventory::Claim). Asked once this copy
  // has taken in another one:
  // whether such a change is still to be made, though it has waited on this device meanwhile;
  virtual bool IsDue(const std::string& /*claim*/, IPlayerProfile& /*other*/, const History&) { return true; }
  // what the other one has paid for things that no longer count. It comes back, by claims of its own.
  using Payments = OrderedMap<std::string, OrderedMap<Guid, int>>;  // how many of each item
  virtual Payments PaidInVain(IPlayerProfile& /*other*/) { return {}; }
};

// The base of a profile that its default constructor makes new.
template <class Self>
struct PlayerProfileOf : IPlayerProfile {
  std::shared_ptr<IPlayerProfile> New() const override { return std::make_shared<Self>(); }
};

// Where the fields of a profile go, at any depth. A field's marks count in their order:
//
//   fields("Volume", Volume, {CofferDontSave});
//   fields("Chests", Chests, {CofferExpandRecursive, CofferExpandArray(50)});
//
// What is expanded gets records of its own, which are sent only when they change. The backend never forgets a record,
// so expand only what does not shrink, and only maps without a dot in their keys.
inline constexpr FieldMark CofferDontSave{FieldMark::DontSave};  // stays on this device
inline constexpr FieldMark CofferPublic{FieldMark::Public};      // other players may read it
inline constexpr FieldMark CofferExpand{FieldMark::Expand};
inline constexpr FieldMark CofferExpandDictionary{FieldMark::ExpandDictionary};  // a record for each entry
inline constexpr FieldMark CofferExpandRecursive{FieldMark::ExpandRecursive};    // one for each value at or below it
inline constexpr FieldMark CofferStopExpand{FieldMark::StopExpand};              // ends that
constexpr FieldMark CofferExpandArray(int sliceSize) { return {FieldMark::ExpandArray, sliceSize}; }

}  // namespace lumora
