#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/guid.h"
#include "base/ordered_map.h"
#include "engine/objects/describe.h"

namespace lumora {

// What a copy of the profile tells of a change of goods that was stamped.
enum class StampState {
  Unheard,  // it does not bear the stamp
  Awaited,  // the goods are on their way, and are still to be sent by who has stamped it
  Settled   // they have arrived, are not due, or wait elsewhere under another stamp
};

// The game's player profile, as the SDK saves it: its described fields.
class IPlayerProfile : public Described {
 public:
  // What is known of the past of two copies, for a three-way merge.
  struct History {
    IPlayerProfile& past;      // what both come from
    bool isOtherItsSuccessor;  // false for the profile of an earlier identity
  };

  virtual std::shared_ptr<IPlayerProfile> New() const = 0;  // of the same class, for a player who has just begun
  virtual bool Merge(IPlayerProfile& other) = 0;            // takes in another copy; true when this one changed
  virtual bool MergeKnowing(IPlayerProfile& other, const History&) { return Merge(other); }  // the one the SDK calls
  // False for a game that goes on with what it has read: once it is played, other copies wait for its next start.
  virtual bool ChangesInPlay() const { return true; }

  // --- Changes of the player's goods may belong to what the profile counts (QVInventory::Claim).
  // Stamps this copy, for a change that is queued at once: what does not wait there counts as arrived. What comes of
  // this copy bears the stamp, too, and no other copy does: so the one that the backend holds tells whether this
  // device's own doing has got there.
  virtual std::string Stamp() { return {}; }
  virtual std::string Renew(const std::string& /*stamp*/) { return {}; }  // a new one, for what waits under this one
  virtual StampState StateOf(const std::string& /*stamp*/) { return StampState::Awaited; }
  // Whether this copy bears all stamps of the other, and awaits nothing that has arrived there.
  virtual bool BearsAllOf(IPlayerProfile& /*other*/) { return true; }
  // Of all that this device has stamped only this waits here. True when that is new.
  virtual bool NoteArrival(const std::vector<std::string>& /*waiting*/) { return false; }
  virtual bool AwaitsOthers() { return false; }  // another device may be sending goods just now
  // Whether a change of which the other copy has not heard is still to be made when this one takes its place.
  virtual bool IsDue(const std::string& /*claim*/, IPlayerProfile& /*other*/) { return true; }
  // What has been paid for things that may be given up, by their claims: how many of each item. Where one copy takes
  // the place of another, the player pays the difference or gets it back.
  using Payments = OrderedMap<std::string, OrderedMap<Guid, int>>;
  virtual Payments Costs() { return {}; }
  using Copies = std::vector<std::shared_ptr<IPlayerProfile>>;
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
