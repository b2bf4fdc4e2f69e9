#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/api/ranksmith.h"
#include "sdk/core/persistence/controller_with_save.h"

// What the device remembers of the ladders: for each ladder and game event the player's data and segment, and for each
// segment the last table.
namespace lumora {

using LadderRank = backend::ranksmith::Rank;
using LadderMeta = OrderedMap<std::string, backend::wire::Text>;
using LadderSegment = std::optional<std::string>;

// Names one table.
struct LadderTable {
  Guid LadderId;
  std::optional<int64_t> GameEventId;
  LadderSegment SegmentId;

  bool operator==(const LadderTable&) const = default;
  backend::ranksmith::UniqueLadderInstanceSelection Selection() const;
};

// A player and some others.
struct LadderRanks {
  std::optional<LadderRank> Me;
  std::vector<LadderRank> Others;
};

// The player's own data. Copies share it: a score that still waits takes along what is set after it.
struct SharedLadderMeta {
  std::shared_ptr<LadderMeta> values = std::make_shared<LadderMeta>();
};
template <>
struct FieldTraits<SharedLadderMeta> {
  static void Read(SharedLadderMeta& field, const Json& json, FieldReader& reader);
  static void Write(const SharedLadderMeta& field, JsonWriter& out);
};

struct LadderInstanceState {
  std::optional<uint64_t> LocalScore;  // the last one known to be on the server
  std::optional<LadderRank> LocalUser;
  std::vector<LadderRank> ScoresByRanks;
  void Describe(Fields& fields);

  void SetScoreForLocalUser(uint64_t score);
  void UpdateLocalCache(const LadderRanks& top);
  const LadderRank* GetUserRank(const Guid& user) const;

  // Answers in place of the server.
  LadderRanks Top(int limit) const;
  std::optional<LadderRanks> Around(const Guid& user, int above, int below) const;  // none: not in the table
};

struct LadderCachedData {
  LadderSegment LockedSegment;  // chosen by the game, or the first that was computed
  bool ResultsAlreadyReceivedAfterEnd = false;
  SharedLadderMeta UserData;
  std::optional<LadderInstanceState> NonSegmentLadder;
  OrderedMap<std::string, LadderInstanceState> SegmentsLadders;
  void Describe(Fields& fields);

  const LadderInstanceState& GetCachedScores(const LadderSegment& segment) const;  // an empty one if there is none
  LadderInstanceState& GetOrCreateLadderInstanceState(const LadderSegment& segment);
  std::vector<LadderSegment> GetExistedSegments() const;
};

struct LadderSerializedData {
  Guid LadderId;
  std::optional<Guid> ReferenceLadder{};  // the bundled one whose definition a game event's ladder uses
  std::optional<LadderCachedData> NoEventDrivenCachedData{};
  OrderedMap<std::string, LadderCachedData> EventDrivenCachedData{};  // by the game event's id
  void Describe(Fields& fields);

  LadderCachedData& GetOrCreateCachedData(std::optional<int64_t> gameEventId);  // holds until the next is created
};

struct LaddersState {
  std::vector<LadderSerializedData> Ladders;
  Guid Owner;  // the player whose results they hold
  void Describe(Fields& fields);

  void ForgetResults();
};

}  // namespace lumora
