/*
 * Passes the calls of a game's ladder classes on to the shared LaddersController, and turns the
 * ranks it returns into string-map entries for QVLadder to type. The controller is looked up anew
 * in each call, so until the SDK is initialised getters give a default and setters do nothing.
 * Every query goes through Fetch, which drops answers meant for a ladder that has since been
 * destroyed.
 */
#include "sdk/content/ladders/qv_base_ladder.h"

#include <limits>

#include "sdk/content/ladders/ladders_controller.h"
#include "sdk/core/sdk_state_checker.h"

namespace lumora {
namespace {

// Null means that the SDK is not ready, so callers must test the result. Only Fetch passes a
// callback; the rest fall back quietly.
LaddersController* InitedLadders(const OnFail& onFail = {}) {
  return AfterInit<LaddersController>("get/set ladder data", onFail);
}

LadderValues LadderValuesOf(const LadderMeta& meta) { return {meta.begin(), meta.end()}; }

QVLadderUserData<LadderValues> LadderUserOf(const LadderRank& rank) {
  return {rank.Id.User, rank.Rank_, rank.Score, rank.CreatedAt, LadderValuesOf(rank.Meta)};
}

QVLadderUsers<LadderValues> LadderUsersOf(const LadderRanks& ranks) {
  QVLadderUsers<LadderValues> users;
  if (ranks.Me) users.Me = LadderUserOf(*ranks.Me);
  for (const LadderRank& other : ranks.Others) users.Others.push_back(LadderUserOf(other));
  return users;
}

}  // namespace

// This is the one place in the class that asks for the event ladder's state. Without the SDK the
// step is skipped and not repeated later, so construct event ladders after initialisation.
QVBaseLadder::QVBaseLadder(const Guid& ladderId, int64_t gameEventId, const Guid& referenceId)
    : LadderId(ladderId), gameEventId(gameEventId) {
  if (auto* ladders = InitedLadders()) ladders->CreateEventDrivenLeaderboardState(referenceId, ladderId);
}

// Empty without the SDK or without a definition; a definition that has no values gives an empty
// map instead.
std::optional<LadderValues> QVBaseLadder::MetaData() const {
  auto* ladders = InitedLadders();
  const auto* definition = ladders ? ladders->GetLeaderboard(LadderId) : nullptr;
  return definition ? std::optional(LadderValuesOf(definition->Meta)) : std::nullopt;
}

bool QVBaseLadder::HaveNotSentResults() const {
  auto* ladders = InitedLadders();
  return ladders && ladders->HaveNotSentScore(LadderId);
}

std::optional<int> QVBaseLadder::GetCapacity(const Guid& ladderId) {
  auto* ladders = InitedLadders();
  return ladders ? ladders->GetCapacity(ladderId) : std::nullopt;
}

std::optional<std::string> QVBaseLadder::CurrentSegment() const {
  auto* ladders = InitedLadders();
  return ladders ? ladders->GetCurrentSegment(LadderId, gameEventId) : std::nullopt;
}

// With Never as the start and a default DateTime as the end, an uninitialised ladder has no moment
// at which it is open.
DateTime QVBaseLadder::StartDate() const {
  auto* ladders = InitedLadders();
  return ladders ? ladders->GetStartDate(LadderId, gameEventId) : Never;
}

DateTime QVBaseLadder::EndDate() const {
  auto* ladders = InitedLadders();
  return ladders ? ladders->GetEndDate(LadderId, gameEventId) : DateTime();
}

bool QVBaseLadder::IsSendingResultsAvailable() const {
  auto* ladders = InitedLadders();
  return ladders && ladders->IsAvailable(LadderId, gameEventId, LaddersController::RequestType::UpdateResult);
}

bool QVBaseLadder::IsGettingResultsAvailable() const {
  auto* ladders = InitedLadders();
  return ladders && ladders->IsAvailable(LadderId, gameEventId, LaddersController::RequestType::GetResult);
}

// The member gameEventId is not filled in here: an event ladder has to pass it as eventId, or none
// is sent.
void QVBaseLadder::UpdateScore(uint64_t score, EventId eventId) const {
  if (auto* ladders = InitedLadders()) ladders->SendScore(LadderId, score, eventId);
}

void QVBaseLadder::SetSegment(const std::string& segment, EventId eventId) const {
  if (auto* ladders = InitedLadders()) ladders->SetSegment(LadderId, segment, eventId);
}

void QVBaseLadder::SetUserData(const LadderValues& all, EventId eventId) const {
  if (auto* ladders = InitedLadders()) ladders->SetUserData(LadderId, all, eventId);
}

void QVBaseLadder::SetUserData(const std::string& key, const std::string& value, EventId eventId) const {
  if (auto* ladders = InitedLadders()) ladders->SetUserData(LadderId, key, value, eventId);
}

void QVBaseLadder::Fetch(Query query, const Guid& user, int limit, EventId eventId,
                         std::function<void(const Users&)> onSuccess, OnFail onFail) const {
  // The callback made by QVLadder::Typed holds a bare pointer to the ladder and calls its virtual
  // MapToUserData. The weak pointer expires with the ladder's alive member, so a late answer stops
  // here before that pointer is used.
  const auto answer = [ladder = std::weak_ptr(alive), onSuccess](const LadderRanks& ranks) {
    if (!ladder.expired()) SafeCallback::Call(onSuccess, LadderUsersOf(ranks));
  };
  const OnFail fail = [ladder = std::weak_ptr(alive), onFail](std::exception_ptr error) {
    if (!ladder.expired()) SafeCallback::Call(onFail, error);
  };
  auto* ladders = InitedLadders(fail);
  if (!ladders || !SdkStateChecker::CheckLogInComplete("get ladder data", fail)) return;

  using enum LaddersController::Side;
  switch (query) {
    case Query::Rank:
      return ladders->FetchRank(LadderId, eventId, user, answer, fail);
    case Query::All:
      // The caller's limit is ignored, as FetchAll passes 0, and the largest int stands for the
      // whole table. The flag puts the player first among equal scores, which Top leaves off.
      return ladders->FetchTop(LadderId, eventId, std::numeric_limits<int>::max(), true, answer, fail);
    case Query::Top:
      return ladders->FetchTop(LadderId, eventId, limit, false, answer, fail);
    case Query::Nearby:
      return ladders->FetchNearby(LadderId, eventId, user, limit, answer, fail);
    case Query::Above:
      return ladders->FetchBeside(LadderId, eventId, user, Above, limit, answer, fail);
    case Query::Below:
      return ladders->FetchBeside(LadderId, eventId, user, Below, limit, answer, fail);
  }
}

std::optional<QVBaseLadder::Users> QVBaseLadder::CachedScores(EventId eventId) const {
  auto* ladders = InitedLadders();
  if (!ladders) return std::nullopt;
  // With no stored top the result is present but holds no entries, which keeps nullopt for the
  // uninitialised SDK alone.
  return LadderUsersOf(ladders->GetLocalLadderScores(LadderId, eventId).value_or(LadderRanks()));
}

}  // namespace lumora
