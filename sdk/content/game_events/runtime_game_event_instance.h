#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "sdk/content/game_events/game_event_tree.h"
#include "sdk/content/participation_records.h"

namespace lumora {

struct CachedMutationData {
  std::string MutationId, SegmentId;
  void Describe(Fields& fields);
};

struct SerializedGameEventData : ParticipationRecord {
  std::optional<std::vector<lumora::CachedMutationData>> CachedMutationData;  // the segments at the player's entry
  bool Finished = false;
  uint32_t ListedVersion = 0;  // by the server's list
  DateTime ListedEnd;

  bool Hear(uint32_t listedVersion, DateTime listedEnd);  // true: that is new
  void Describe(Fields& fields);
};

struct GameEventControllerState {
  ParticipationRecords<SerializedGameEventData> Participations;
  void Describe(Fields& fields) { fields("Participations", Participations); }
};

// One version of a loaded game event: its tree, and the player's record in the saved state.
class RuntimeGameEventInstance {
 public:
  RuntimeGameEventInstance(std::shared_ptr<GameEventTree> tree, std::shared_ptr<SerializedGameEventData> record)
      : Tree(std::move(tree)), SerializedData(std::move(record)) {}

  const std::shared_ptr<GameEventTree> Tree;
  const std::shared_ptr<SerializedGameEventData> SerializedData;
  bool IsUpdated = false;  // this version came while the player took part, and the game has not been told

  // An event that lacks its content or a setting is logged, once, and left out of everything for as long as it does.
  bool IsSound() const;
  bool RunsByDuration() const { return SerializedData->TakesPart() && Tree->UseDuration(); }
  // That of a newer version counts as soon as the server lists it: the version itself may be long on its way, or never
  // come.
  DateTime EndDate() const;
  DateTime EndTime() const;  // for this player, in UTC

  // Chooses the segments of the event's mutations the first time, and keeps to them ever after. True when it has
  // chosen.
  bool ApplyMutations();

 private:
  bool mutationsApplied = false;
  mutable bool hasComplained = false;
};
using SharedGameEvent = std::shared_ptr<RuntimeGameEventInstance>;
using LoadedGameEvents = OrderedMap<int64_t, SharedGameEvent>;

}  // namespace lumora
