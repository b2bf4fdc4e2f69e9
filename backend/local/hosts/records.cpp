// The records of the host "coffer": one coffer for each player. That of an identity which has become part of another
// is locked, and offered to that one as `previous` until it is merged.
#include <algorithm>

#include "backend/api/coffer_server.h"
#include "backend/local/hosts/host.h"

namespace lumora::backend::coffer {
namespace {

std::string CofferKey(const CofferId& id) { return PlayerKey(id.Owner.Value, "records"); }

// One that does not exist yet is empty, and has version 0.
Coffer CofferOf(HostState& state, const CofferId& id) {
  Coffer coffer = state.journal.Get<Coffer>(CofferKey(id));
  coffer.Id = id;
  const Guid current = state.Current(id.Owner.Value);
  if (current != id.Owner.Value) coffer.Locked = CofferLock{{.Owner = {current}, .App = id.App}};
  return coffer;
}

bool IsCallers(HostState& state, const ICallContext& call, const CofferId& id) {
  return state.Current(id.Owner.Value) == Who(call).player;
}
shared::GenericFailure NotYourCoffer() { return Refusal(Code::AccessDenied, "These are another player's records."); }

bool HasTags(const CofferRecord& record, const TagQuery& query) {
  if (const auto* tag = query.As<TagQuery::Tagged>()) return std::ranges::count(record.Tags, tag->Value) > 0;
  const auto& all = query.As<TagQuery::QueryAnd>()->Value.Queries;
  return std::ranges::all_of(all, [&](const TagQuery& part) { return HasTags(record, part); });
}

FilteredCoffer Filtered(const Coffer& coffer, const auto& query, bool isPublicOnly) {
  FilteredCoffer filtered{.Locked = coffer.Locked, .Version = coffer.Version, .Id = coffer.Id};
  for (const auto& [id, record] : coffer.Records) {
    if (isPublicOnly && !record.IsPublic) continue;
    if (query.Tags && !HasTags(record, *query.Tags)) continue;
    if (query.Range && (record.Updated < query.Range->From || query.Range->To < record.Updated)) continue;
    filtered.Records[id] = record;
  }
  return filtered;
}

struct Queries : Hosted<CofferQueryServiceServer> {
  using Hosted::Hosted;

  Answer<FilteredCofferResponse> FetchFiltered(const ICallContext& call, CofferQuery query) override {
    if (!IsCallers(state, call, query.Id)) return NotYourCoffer();
    FilteredCofferResponse response{.Coffer = Filtered(CofferOf(state, query.Id), query, false)};
    if (response.Coffer.Locked) return response;
    for (const auto& link : journal.Get<signet::PrivateIdentity>(PlayerKey(Who(call).player, "identity")).History) {
      const CofferId former{.Owner = link.Primary[0], .App = query.Id.App};
      if (journal.Text(CofferKey(former))) response.Previous.push_back(Filtered(CofferOf(state, former), query, false));
    }
    if (journal.Text(CofferKey(query.Id)) || !response.Previous.empty()) return response;
    return Refusal(Code::EntityNotFound, "The player has no records yet.");
  }

  Answer<std::vector<FilteredCoffer>> FetchFilteredPublic(const ICallContext&, CofferPublicQuery query) override {
    std::vector<FilteredCoffer> coffers;
    for (const CofferId& id : query.Ids) {
      FilteredCoffer coffer = Filtered(CofferOf(state, id), query, true);
      if (!coffer.Records.Empty()) coffers.push_back(std::move(coffer));
    }
    return coffers;
  }
};

struct Updates : Hosted<CofferUpdateServiceServer> {
  using Hosted::Hosted;

  Answer<CofferVersion> Update(const ICallContext& call, UpdateRequest request) override {
    return Apply(call, request).Map([](const Coffer& coffer) { return coffer.Version; });
  }

  // The game has merged the sources already: the update holds the result.
  Answer<Coffer> Merge(const ICallContext& call, std::vector<CofferId> sources, CofferId destination,
                       UpdateRequest update) override {
    if (destination.Owner != update.Target.Owner) return Refusal(Code::AssertionFailed, "Two destinations.");
    for (const CofferId& source : sources) {
      if (!IsCallers(state, call, source) || source.Owner == destination.Owner) return NotYourCoffer();
    }
    auto merged = Apply(call, update);
    if (merged.IsLeft()) return merged;
    for (const CofferId& source : sources) journal.Erase(CofferKey(source));
    return merged;
  }

 private:
  Either<shared::GenericFailure, Coffer> Apply(const ICallContext& call, const UpdateRequest& request) {
    if (!IsCallers(state, call, request.Target)) return NotYourCoffer();
    Coffer coffer = CofferOf(state, request.Target);
    if (coffer.Locked || coffer.Version.Version != request.ExpectedVersion.Version) {
      return Refusal(Code::VersionDiverge, "The records have changed meanwhile.");
    }
    for (const CofferOperation& operation : request.Operations) {
      if (const auto* set = operation.As<CofferOperation::SetRecord>()) {
        const IdentifiedCofferRecord& record = set->Value.Record;
        coffer.Records[record.Id] = {state.Now(), record.Values, record.IsPublic, record.Tags};
      } else {
        coffer.Records.Remove(operation.As<CofferOperation::RemoveRecord>()->Value.Id);
      }
    }
    ++coffer.Version.Version;
    journal.Put(CofferKey(coffer.Id), coffer);
    return coffer;
  }
};

}  // namespace

void AddRecords(Dispatcher& host, HostState& state) { AddServices<Queries, Updates>(host, state); }

}  // namespace lumora::backend::coffer
