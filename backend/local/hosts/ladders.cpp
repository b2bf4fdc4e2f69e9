// The host "ranksmith". A ladder has a table for each period, game event and segment, in which a player's best score
// counts; of equal scores the earlier one ranks higher.
#include <algorithm>

#include "backend/api/ranksmith_server.h"
#include "backend/local/hosts/host.h"

namespace lumora::backend::ranksmith {
namespace {

using Table = std::vector<Rank>;
using Selection = UniqueLadderInstanceSelection;
using Meta = wire::Map<std::string, wire::Text>;

// Counts the periods of the calendar in UTC; weeks begin on Monday.
int64_t PeriodNumber(ResetPeriod reset, DateTime time) {
  // For day / 7 to change on Mondays, day 0 of the tick count has to be a Monday.
  const int64_t day = TimeSpan(time.Ticks()) / std::chrono::days(1);
  if (reset == ResetPeriod::Daily) return day;
  if (reset == ResetPeriod::Weekly) return day / 7;
  // A reset that is none of the other three counts by months. Year * 12 + month runs on without a
  // gap over the new year: December 2029 is 24360 and January 2030 is 24361, so RoundKey finds the
  // previous period by subtracting 1.
  return reset == ResetPeriod::Yearly ? time.Split().year : time.Split().year * 12 + time.Split().month;
}

// What the keys of all segments' tables begin with.
std::string RoundKey(const LadderTemplate& ladder, const auto& instance, DateTime time) {
  const auto* unlimited = ladder.Duration.As<Duration::UnlimitedDuration>();
  // A ladder without a reset stays in period 0; its previous period is then -1, which is a table
  // apart.
  int64_t period = unlimited && unlimited->Value.Reset ? PeriodNumber(*unlimited->Value.Reset, time) : 0;
  if (instance.Period == PeriodSelection::PreviousPeriod) --period;
  // The segment has to stay the last part of the key, because LeaveOtherSegments finds the tables
  // of a round by this common beginning.
  return "ladder/" + instance.Id.Id.Text() + '/' + std::to_string(period) + '/' + ToJson(instance.GameEvent) + '/';
}

// The comparison is strict in both orders, so an equal score is not better and the entry keeps its
// earlier time.
bool IsBetter(const LadderTemplate& ladder, uint64_t score, uint64_t other) {
  return ladder.LadderOrder == OrderBy::DESC ? score > other : score < other;
}

// The pointer leads into the given table and is void once the table grows, shrinks or is sorted;
// it is null if the player has no entry.
Rank* RankOf(Table& table, const Guid& player) {
  const auto found = std::ranges::find(table, shared::UserId{player}, &Rank::Id);
  return found == table.end() ? nullptr : &*found;
}

// The first bucket that has room, in a ladder that has buckets.
std::optional<int32_t> FreeBucket(const LadderTemplate& ladder, const Table& table) {
  // Buckets fill from 0 upwards: with a count of 20, the 21st player gets bucket 1. A place that
  // becomes free in a lower bucket goes to the next newcomer. The count must be above 0, or the
  // search would not end.
  const auto* buckets = ladder.LadderType.As<LadderType::UniqueBucket>();
  if (!buckets) return std::nullopt;
  int32_t bucket = 0;
  while (std::ranges::count(table, bucket, &Rank::MaybeBucketId) >= buckets->Value.Count) ++bucket;
  return bucket;
}

// Answers with the names that the ladder does not declare.
std::vector<wire::Text> TakeMeta(const LadderTemplate& ladder, const Meta& meta, Rank& rank) {
  std::vector<wire::Text> rejected;
  for (const auto& [name, value] : meta) {
    // Declared names are merged into what the rank has already; names that are not sent keep their
    // old values.
    if (ladder.Data.Contains(name)) {
      rank.Meta[name] = value;
    } else {
      rejected.push_back(name);
    }
  }
  return rejected;
}

// Each call works on its own copy of a table, so a change lasts only if the table is put back into
// the journal. Tables are stored unsorted and unnumbered; Ranked puts them in order for the
// reading calls.
struct Scores : Hosted<ProtectedUserScoreServiceServer> {
  using Hosted::Hosted;

  // A score that comes late counts for the period and the event in which it was made.
  Answer<UpdateScoreResponse> UpdateScore(const ICallContext& call, UpdateScoreRequest request) override {
    const LadderTemplate* ladder = catalogue.Ladder(request.Instance.Id.Id);
    if (!ladder) return Refusal(Code::EntityNotFound, "There is no such ladder.");
    if (ladder->Duration.As<Duration::EventDrivenDuration>() && !request.Instance.GameEvent) {
      return Refusal(Code::AssertionFailed, "The score names no game event.");
    }
    // The end is compared with the time of the score, not with the clock, so a score made during
    // the event is taken even when it arrives after the end.
    if (request.EventDrivenData && request.EventDrivenData->End.ToUtc() < request.Timestamp.ToUtc()) {
      return Refusal(Code::ConditionNotMet, "The game event was over.");
    }
    const Guid& player = Who(call).player;
    // A time ahead of the server's clock is cut to now, as it could otherwise open a table of a
    // period that has not begun. An earlier time stays as it is and picks its own period.
    const DateTime made = std::min(request.Timestamp.ToUtc(), state.Now());
    const std::string round = RoundKey(*ladder, request.Instance, made), key = round + ToJson(request.Instance.Segment);
    // The switch happens with any accepted score, even one that is worse than the player had in
    // the segment that he leaves.
    if (ladder->Segmentation.RemoveAtSwitch) LeaveOtherSegments(player, round, key);

    Table table = journal.Get<Table>(key);
    // A newcomer enters with this score, so the comparison below changes nothing for him. The
    // bucket is chosen before he is in the table and stays his, whatever he scores later. Rank 0
    // is a placeholder until Ranked numbers the copy that is read.
    if (!RankOf(table, player)) table.push_back({0, request.Score, {player}, {}, made, FreeBucket(*ladder, table)});
    // Looked up anew, since push_back may have moved the entries.
    Rank& rank = *RankOf(table, player);
    if (IsBetter(*ladder, request.Score, rank.Score)) {
      rank.Score = request.Score;
      rank.CreatedAt = made;
    }
    // TakeMeta writes into the table through rank, so the answer has to be made before the table
    // is put back. Meta is taken even if the score was no better.
    const UpdateScoreResponse response{TakeMeta(*ladder, request.Meta, rank), rank.MaybeBucketId};
    journal.Put(key, table);
    return response;
  }

  Answer<UpdateMetaResponse> UpdateMeta(const ICallContext& call, Selection instance, Meta meta) override {
    const LadderTemplate* ladder = catalogue.Ladder(instance.Id.Id);
    if (!ladder) return NoRank();
    const std::string key = TableKey(*ladder, instance);
    Table table = journal.Get<Table>(key);
    Rank* rank = RankOf(table, Who(call).player);
    if (!rank) return NoRank();
    const UpdateMetaResponse response{TakeMeta(*ladder, meta, *rank)};
    journal.Put(key, table);
    return response;
  }

  // With no neighbours asked for, Around leaves just the player himself; its failure passes
  // through Map.
  Answer<Rank> FetchRank(const ICallContext&, Selection instance, shared::UserId user) override {
    return Around(instance, user, 0, 0).Map([](const RankWithOthers& ranks) { return ranks.Me; });
  }
  Answer<RankWithOthers> FetchNearby(const ICallContext&, Selection instance, shared::UserId user,
                                     int32_t count) override {
    return Around(instance, user, count, count);
  }
  Answer<RankWithOthers> FetchAboveRank(const ICallContext&, Selection instance, Rank rank, int32_t count) override {
    return Around(instance, rank.Id, count, 0);
  }
  Answer<RankWithOthers> FetchBelowRank(const ICallContext&, Selection instance, Rank rank, int32_t count) override {
    return Around(instance, rank.Id, 0, count);
  }

  // A caller without a score has rank 0.
  Answer<RankWithTop> FetchTop(const ICallContext& call, Selection instance, int32_t count) override {
    // Ranked answers an unknown ladder with an empty table, so only this check tells it from a
    // ladder without scores.
    if (!catalogue.Ladder(instance.Id.Id)) return NoRank();
    Table table = Ranked(instance, Who(call).player);
    const Rank* own = RankOf(table, Who(call).player);
    // Copied before the resize, which may cut off the entry that own points to.
    const Rank me = own ? *own : Rank{.Id = {Who(call).player}, .CreatedAt = state.Now()};
    // A negative count gives no ranks, and one beyond the table gives the whole table.
    table.resize(std::clamp<int64_t>(count, 0, std::ssize(table)));
    return RankWithTop{me, table};
  }

 private:
  static shared::GenericFailure NoRank() { return Refusal(Code::EntityNotFound, "There is no such ladder or rank."); }

  // Reading goes by the server's clock, whereas UpdateScore goes by the time of the score.
  std::string TableKey(const LadderTemplate& ladder, const Selection& instance) {
    return RoundKey(ladder, instance, state.Now()) + ToJson(instance.Segment);
  }

  void LeaveOtherSegments(const Guid& player, const std::string& round, const std::string& kept) {
    for (const std::string& key : journal.Keys(round)) {
      Table table = journal.Get<Table>(key);
      if (key != kept) std::erase_if(table, [&](const Rank& rank) { return rank.Id.User == player; });
      journal.Put(key, table);
    }
  }

  // The player's bucket, in order and numbered.
  Table Ranked(const Selection& instance, const Guid& player) {
    const LadderTemplate* ladder = catalogue.Ladder(instance.Id.Id);
    if (!ladder) return {};
    Table table = journal.Get<Table>(TableKey(*ladder, instance));
    const Rank* own = RankOf(table, player);
    // The bucket asked for comes first, then the player's own; a player who has none sees bucket
    // 0.
    const int32_t bucket = instance.MaybeBucketId.value_or(own ? own->MaybeBucketId.value_or(0) : 0);
    // Ranks without a bucket pass for the chosen one, so a ladder without buckets keeps its whole
    // table.
    std::erase_if(table, [&](const Rank& rank) { return rank.MaybeBucketId.value_or(bucket) != bucket; });
    std::ranges::stable_sort(table, [&](const Rank& a, const Rank& b) {
      return a.Score == b.Score ? a.CreatedAt < b.CreatedAt : IsBetter(*ladder, a.Score, b.Score);
    });
    // Numbered after the other buckets are gone, so each bucket has its own rank 1.
    for (size_t i = 0; i < table.size(); ++i) table[i].Rank_ = i + 1;
    return table;
  }

  Either<shared::GenericFailure, RankWithOthers> Around(const Selection& instance, const shared::UserId& user,
                                                        int32_t above, int32_t below) {
    Table table = Ranked(instance, user.User);
    const Rank* own = RankOf(table, user.User);
    if (!own) return NoRank();
    RankWithOthers ranks{.Me = *own};
    for (const Rank& other : table) {
      // Negative for better ranks, positive for worse ones. For the player at rank 3 with above 1
      // and below 0, rank 2 has -1 and is taken, while rank 4 has 1 and is not.
      const int64_t distance = &other - own;
      if (distance != 0 && -distance <= above && distance <= below) ranks.Others.push_back(other);
    }
    return ranks;
  }
};

}  // namespace

void AddLadders(Dispatcher& host, HostState& state) { AddServices<Scores>(host, state); }

}  // namespace lumora::backend::ranksmith
