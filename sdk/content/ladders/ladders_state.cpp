/*
 * Keeps the ladder results in a tree: ladder, then game event or none, then segment or none. Each
 * Describe names the fields to be saved, the GetOrCreate methods grow the tree on demand, and
 * GetCachedScores reads it without adding to it. Server answers enter through UpdateLocalCache,
 * and Top, Around and GetUserRank answer from what it stored.
 */
#include "sdk/content/ladders/ladders_state.h"

#include <algorithm>

#include "sdk/core/json/saved_types.h"

namespace lumora {

backend::ranksmith::UniqueLadderInstanceSelection LadderTable::Selection() const {
  backend::ranksmith::UniqueLadderInstanceSelection selection;
  selection.Id = {LadderId};
  if (GameEventId) selection.GameEvent = std::to_string(*GameEventId);
  if (SegmentId) selection.Segment = *SegmentId;
  return selection;
}

void FieldTraits<SharedLadderMeta>::Read(SharedLadderMeta& field, const Json& json, FieldReader&) {
  // Reading makes a new map instead of filling the old one, so copies that share the old map keep
  // their values.
  field = {std::make_shared<LadderMeta>(backend::FromJson<LadderMeta>(json.Write()))};
}
void FieldTraits<SharedLadderMeta>::Write(const SharedLadderMeta& field, JsonWriter& out) {
  out.Raw(backend::ToJson(*field.values));
}

void LadderInstanceState::Describe(Fields& fields) {
  fields("LocalScore", LocalScore);
  fields("LocalUser", LocalUser);
  fields("ScoresByRanks", ScoresByRanks);
}

void LadderInstanceState::SetScoreForLocalUser(uint64_t score) {
  LocalScore = score;
  // Only the score changes: the rank and the row in ScoresByRanks stay as last fetched.
  if (LocalUser) LocalUser->Score = score;
}

void LadderInstanceState::UpdateLocalCache(const LadderRanks& top) {
  ScoresByRanks = top.Others;
  // An answer without the player replaces the others but leaves the player's known rank and score
  // alone.
  if (!top.Me) return;
  LocalUser = top.Me;
  // This keeps a real score of 0 apart from no score: rank 0 with score 0 stores nothing, rank 3
  // with score 0 stores 0.
  LocalScore = top.Me->Rank_ > 0 ? std::optional(top.Me->Score) : std::nullopt;  // without a rank there is no score
}

const LadderRank* LadderInstanceState::GetUserRank(const Guid& user) const {
  // The player may be missing from the fetched rows, so their own entry is tried first.
  if (LocalUser && LocalUser->Id.User == user) return &*LocalUser;
  const auto found = std::ranges::find(ScoresByRanks, backend::shared::UserId{user}, &LadderRank::Id);
  return found == ScoresByRanks.end() ? nullptr : &*found;
}

LadderRanks LadderInstanceState::Top(int limit) const {
  const auto first = ScoresByRanks.begin();
  // With 3 rows a limit of 5 gives 3, and a limit of -1 gives none.
  return {LocalUser, {first, first + std::clamp<int64_t>(limit, 0, std::ssize(ScoresByRanks))}};
}

std::optional<LadderRanks> LadderInstanceState::Around(const Guid& user, int above, int below) const {
  const auto own = std::ranges::find(ScoresByRanks, backend::shared::UserId{user}, &LadderRank::Id);
  if (own == ScoresByRanks.end()) return std::nullopt;
  // Both counts are cut to the rows that exist, so no iterator leaves the vector. For a user at
  // index 3, above = 2 takes rows 1 and 2, and above = 9 takes rows 0 to 2.
  LadderRanks ranks{*own, {own - std::clamp<int64_t>(above, 0, own - ScoresByRanks.begin()), own}};
  const auto next = own + 1;
  ranks.Others.insert(ranks.Others.end(), next, next + std::clamp<int64_t>(below, 0, ScoresByRanks.end() - next));
  return ranks;
}

void LadderCachedData::Describe(Fields& fields) {
  fields("LockedSegment", LockedSegment);
  fields("ResultsAlreadyReceivedAfterEnd", ResultsAlreadyReceivedAfterEnd);
  fields("UserData", UserData);
  fields("NonSegmentLadder", NonSegmentLadder);
  fields("SegmentsLadders", SegmentsLadders);
}

const LadderInstanceState& LadderCachedData::GetCachedScores(const LadderSegment& segment) const {
  // One shared empty state lets the method return a reference without creating an entry.
  static const LadderInstanceState none;
  if (!segment) return NonSegmentLadder ? *NonSegmentLadder : none;
  const LadderInstanceState* found = SegmentsLadders.Find(*segment);
  return found ? *found : none;
}

LadderInstanceState& LadderCachedData::GetOrCreateLadderInstanceState(const LadderSegment& segment) {
  if (segment) return SegmentsLadders[*segment];
  return NonSegmentLadder ? *NonSegmentLadder : NonSegmentLadder.emplace();
}

std::vector<LadderSegment> LadderCachedData::GetExistedSegments() const {
  std::vector<LadderSegment> segments;
  for (const auto& [segment, state] : SegmentsLadders) segments.emplace_back(segment);
  if (NonSegmentLadder) segments.emplace_back();
  return segments;
}

void LadderSerializedData::Describe(Fields& fields) {
  fields("LadderId", LadderId);
  fields("ReferenceLadder", ReferenceLadder);
  fields("NoEventDrivenCachedData", NoEventDrivenCachedData);
  fields("EventDrivenCachedData", EventDrivenCachedData);
}

LadderCachedData& LadderSerializedData::GetOrCreateCachedData(std::optional<int64_t> gameEventId) {
  if (gameEventId) return EventDrivenCachedData[std::to_string(*gameEventId)];
  return NoEventDrivenCachedData ? *NoEventDrivenCachedData : NoEventDrivenCachedData.emplace();
}

void LaddersState::Describe(Fields& fields) {
  fields("Ladders", Ladders);
  fields("Owner", Owner);
}

void LaddersState::ForgetResults() {
  const auto forget = [](LadderCachedData& cached) {
    // Fields not named here fall back to their defaults, which drops the tables and the flag for
    // final results. UserData still points to the same map, so requests that share it go on seeing
    // later changes.
    cached = {.LockedSegment = cached.LockedSegment, .UserData = cached.UserData};
  };
  for (LadderSerializedData& ladder : Ladders) {
    if (ladder.NoEventDrivenCachedData) forget(*ladder.NoEventDrivenCachedData);
    for (auto& [event, cached] : ladder.EventDrivenCachedData) forget(cached);
  }
}

}  // namespace lumora
