#include <algorithm>
#include <utility>

#include "backend/rpc/client_transport.h"
#include "backend/rpc/transport_exception.h"
#include "backend/wire/codec.h"
#include "base/log.h"
#include "sdk/core/json/json_extensions.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/profile/coffer_records_converter.h"
#include "sdk/session/profile/player_profile_data_controller.h"

namespace lumora {
namespace {

SharedJson StoredIn(const CofferRecordsConverter::Records& records) {
  return std::make_shared<const Json>(CofferRecordsConverter::ToJson(records));
}

std::string LabelOf(const backend::coffer::FilteredCoffer& coffer) {
  return coffer.Id.Owner.Value.Text() + '/' + std::to_string(coffer.Version.Version);
}

void LogMergeFail(const std::exception& error) {
  QVDebug::AppFlow.LogError("PlayerProfileDataController:: Merge fail: " + log::TextOf(error));
}

}  // namespace

backend::coffer::CofferId PlayerProfileDataController::CofferIdOf(Guid player) const {
  return {{player}, {sdk.Settings().AppId()}};
}

void PlayerProfileDataController::LoadRemotePlayerProfile(std::function<void()> onSuccess, OnFail onFirstFail) {
  const Loading load{std::move(onSuccess), std::move(onFirstFail)};
  remoteProfileIsLoaded = false;
  if (!playerProfile) return CompleteLoad(load);

  Fetch(
      [this, load](const Fetched& answer) {
        if (answer.IsRight()) return OnFetched(answer.GetRight(), load);
        if (answer.GetLeft().Code == backend::shared::GenericFailureCode::EntityNotFound) {
          OnCofferFromServerLoadedButNotExistsYet();
          return CompleteLoad(load);
        }
        if (load.onFail) load.onFail(std::make_exception_ptr(GenericFailureException(answer.GetLeft())));
        LoadLater({load.onSuccess});
      },
      [this, load](std::exception_ptr failure) { FailLoad(failure, load); });
}

void PlayerProfileDataController::CatchUp(std::function<void(bool isAnother)> onAnswer, OnFail onFail) {
  if (!playerProfile) return onAnswer(false);
  if (HasWaiting()) return onAnswer(true);  // a buyer may be waiting
  Fetch(
      [=, this](const Fetched& answer) {
        if (!IsNews(answer.IsRight() ? answer.GetRight() : Answer())) return onAnswer(false);
        const auto once = std::make_shared<OnFail>(onFail);  // the load goes on after a failure
        LoadRemotePlayerProfile(
            [=] {
              if (std::exchange(*once, {})) onAnswer(true);
            },
            [=](std::exception_ptr failure) { SafeCallback::Call(std::exchange(*once, {}), failure); });
      },
      onFail, &TransportFactory::TransportContextJwtFailOnAuth);
}

// An answer that others have overtaken would make this device's own saves look like another one's, so it asks again.
void PlayerProfileDataController::Fetch(std::function<void(const Fetched&)> onAnswer, OnFail onFail,
                                        const backend::ClientTransportContext* context) {
  client.Query.FetchFiltered(
      {.Tags = backend::coffer::TagQuery::Tagged{{CofferRecordsConverter::DataTag}},
       .Id = CofferIdOf(sdk.LocalUserId())},
      [=, this, known = knownRemote.Get().Revision()](const Fetched& answer) {
        knownRemote.Get().Revision() == known ? onAnswer(answer) : Fetch(onAnswer, onFail, context);
      },
      onFail, {}, context);
}

void PlayerProfileDataController::OnFetched(const Answer& answer, const Loading& load) {
  if (answer.Coffer.Locked) {  // this identity has become part of another
    authenticator.InvalidateToken();
    return authenticator.GetOrActualizeCredentials(
        false,
        [this, load](const auto&) {
          turnedBack.Call([this, load] { LoadRemotePlayerProfile(load.onSuccess, load.onFail); });
        },
        {}, "coffer.Coffer.Locked != null");
  }
  NoteUnansweredUpdate(answer.Coffer);
  try {
    if (sdk.isLoginCompleted && !playerProfile->ChangesInPlay() && IsNews(answer)) {
      KeepForgottenGoods(Compare(answer.Coffer));
      waiting.Change().Answer = backend::ToJson(answer);
    } else {
      const bool isEdited = TakeIn(answer);
      ForgetWaiting();
      if (isEdited) OnProfileUpdated.Fire();
      if (!answer.Previous.empty()) return SendMerge(answer, load);
    }
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError("PlayerProfileDataController:: The remote profile does not fit: {0}", {error.what()});
    return FailLoad(std::current_exception(), load);
  }
  CompleteLoad(load);
}

// Another device has saved it, or an identity has become part of this one. Either may have changed the goods.
bool PlayerProfileDataController::IsNews(const Answer& answer) {
  const auto isTakenIn = [this](const auto& previous) { return IsTakenIn(previous); };
  return !IsAsLastKnown(answer.Coffer) || !std::ranges::all_of(answer.Previous, isTakenIn);
}

// An update that took effect, though its answer was lost, must not come back as if another device had sent it.
void PlayerProfileDataController::NoteUnansweredUpdate(const backend::coffer::FilteredCoffer& coffer) {
  RemotePlayerProfileDataState actual = StateOf(coffer);
  if (actual.Revision() == knownRemote.Get().Revision()) return;
  for (const UnansweredUpdatesState::Update& update : unanswered.Get().Updates) {
    RemotePlayerProfileDataState expected = knownRemote.Get();
    if (update.ExpectedVersion != expected.LastKnownRemoteSaveVersion) continue;
    expected.Impose(update.Records);
    if (!JsonExtensions::DeepEquals(expected.ToJson(), actual.ToJson())) continue;
    turnedBack.Reset();
    return SetRemote(std::move(actual));
  }
}

// Changes nothing when it throws.
bool PlayerProfileDataController::TakeIn(const Answer& answer) {
  const RemoteIs remote = Compare(answer.Coffer);
  KeepForgottenGoods(remote);
  bool isEdited = OnCofferFromServerLoaded(answer.Coffer, remote);
  isEdited |= MergePreviousCoffers(answer);
  hasNews = true;  // to be saved with the known remote one, or at the next start the player seems to have undone it
  if (remote != RemoteIs::AsKnown || !answer.Previous.empty()) TellGoodsOf(answer);
  return isEdited;
}

RemotePlayerProfileDataState PlayerProfileDataController::StateOf(const auto& coffer) {
  return RemoteState(StoredIn(coffer.Records), coffer.Version.Version, coffer.Id.Owner.Value);
}

std::shared_ptr<IPlayerProfile> PlayerProfileDataController::ProfileIn(const backend::coffer::FilteredCoffer& coffer) {
  return GetProfileFromJson(StateOf(coffer).ToJson());
}

// The version alone does not tell: after a backup the backend counts the same numbers anew. One that is locked has gone
// into another, and the goods with it.
bool PlayerProfileDataController::IsAsLastKnown(const backend::coffer::FilteredCoffer& coffer) {
  if (coffer.Locked) return false;
  const RemotePlayerProfileDataState &known = knownRemote.Get(), told = StateOf(coffer);
  return told.Revision() == known.Revision() && JsonExtensions::DeepEquals(told.ToJson(), known.ToJson());
}

// Throws for one that never fits.
auto PlayerProfileDataController::Compare(const backend::coffer::FilteredCoffer& coffer) -> RemoteIs {
  if (IsAsLastKnown(coffer)) return RemoteIs::AsKnown;
  const RemotePlayerProfileDataState& known = knownRemote.Get();
  const auto before = PastProfile(known.ToJson()), now = ProfileIn(coffer);
  if (known.Owner != sdk.LocalUserId()) return RemoteIs::Newer;
  const bool hasAll = now->BearsAllOf(*before), isAllKnown = before->BearsAllOf(*now);
  const bool isEarlier = hasAll && isAllKnown && coffer.Version.Version < known.LastKnownRemoteSaveVersion;
  if (hasAll && !isEarlier) return RemoteIs::Newer;
  return isAllKnown ? RemoteIs::Older : RemoteIs::Forked;
}

// What the profile and the backend's copy both come from. What only this device still knows is news to an older one.
Json PlayerProfileDataController::CommonPast(const backend::coffer::FilteredCoffer& coffer, RemoteIs remote) {
  if (remote == RemoteIs::Older) return StateOf(coffer).ToJson();
  return remote == RemoteIs::Forked ? RemoteState(nullptr).ToJson() : knownRemote.Get().ToJson();
}

// Changes nothing when it throws.
bool PlayerProfileDataController::OnCofferFromServerLoaded(const backend::coffer::FilteredCoffer& coffer,
                                                           RemoteIs remote) {
  if (remote == RemoteIs::AsKnown) return false;
  const Json past = CommonPast(coffer, remote);
  const bool isLocalUnchanged = JsonExtensions::DeepEquals(OwnRecords(), past);
  // The backend forgets no record: one that the player's coffer lacks cannot be read there, and counts as it was.
  Json records = knownRemote.Get().Owner == sdk.LocalUserId() ? past : Json::Object();
  const auto other = GetProfileFromJson(JsonExtensions::Impose(records, *StoredIn(coffer.Records)));
  if (isLocalUnchanged) profileSerializer->LoadFromServerProfile(*playerProfile, *other);
  const bool isEdited = isLocalUnchanged || MergeIntoProfile(*other, {*PastProfile(past), true});
  SetRemote(StateOf(coffer));
  return isEdited;
}

void PlayerProfileDataController::OnCofferFromServerLoadedButNotExistsYet() {
  KeepForgottenGoods(Compare({}));
  SetRemote(RemoteState(nullptr));
}

// Each once, however often the backend names it before it has heard of that.
bool PlayerProfileDataController::MergePreviousCoffers(const Answer& answer) {
  bool isEdited = false;
  for (const backend::coffer::FilteredCoffer& previous : answer.Previous) {
    if (IsTakenIn(previous)) continue;
    try {
      isEdited |= MergeIntoProfile(*ProfileIn(previous), {*playerProfile->New(), false});
    } catch (const std::exception& error) {
      LogMergeFail(error);
    }
    knownRemote.Change().TakenIn.push_back(LabelOf(previous));
  }
  return isEdited;
}

bool PlayerProfileDataController::IsTakenIn(const backend::coffer::FilteredCoffer& previous) const {
  return std::ranges::count(knownRemote.Get().TakenIn, LabelOf(previous)) > 0;
}

void PlayerProfileDataController::SendMerge(const Answer& answer, const Loading& load) {
  std::vector<backend::coffer::CofferId> sources;
  for (const backend::coffer::FilteredCoffer& previous : answer.Previous) sources.push_back(previous.Id);
  Send(
      std::move(sources), [this, load] { CompleteLoad(load); },
      [this, load](std::exception_ptr failure) { FailLoad(failure, load, load.onFail); });
}

void PlayerProfileDataController::Send(std::vector<backend::coffer::CofferId> sources, std::function<void()> onSuccess,
                                       OnFail onFail) {
  ActionBeforeSave();
  const RemotePlayerProfileDataState& known = knownRemote.Get();
  const auto changes = std::make_shared<const Json>(Unsent());
  // Whose version that is. A new token may have led to another identity since: then the backend refuses the update, and
  // nothing there is overwritten.
  const Guid owner = known.Owner.IsEmpty() ? sdk.LocalUserId() : known.Owner;
  backend::coffer::UpdateRequest request{.Target = CofferIdOf(owner),
                                         .ExpectedVersion = {known.LastKnownRemoteSaveVersion}};
  for (const auto& [name, value] : changes->Members())
    request.Operations.push_back(
        backend::coffer::CofferOperation::SetRecord{{CofferRecordsConverter::JsonToCofferRecord(name, value)}});

  unanswered.Change().Add({known.LastKnownRemoteSaveVersion, changes});
  const auto fail = [=, this](std::exception_ptr failure) {
    const auto isThis = [&](const auto& update) { return update.Records == changes; };
    if (WasRefused(failure)) std::erase_if(unanswered.Change().Updates, isThis);
    onFail(failure);
  };
  if (!sdk.SaveUnsaved())  // as without a connection, the call never goes out
    return fail(std::make_exception_ptr(backend::BadConnectionException("The disk refuses what is to be sent.")));

  const auto refuse = [fail](const backend::shared::GenericFailure& why) {
    fail(std::make_exception_ptr(GenericFailureException(why)));
  };
  const auto learn = [=, this, revision = known.Revision()](RemotePlayerProfileDataState state) {
    if (knownRemote.Get().Revision() == revision)
      SetRemote(std::move(state));  // else a load has told of it, or of more
    onSuccess();
  };
  const auto onUpdated = [=, this, sent = State.Local](const auto& answer) {
    answer.IsLeft() ? refuse(answer.GetLeft()) : learn(RemoteState(sent, answer.GetRight().Version, owner));
  };
  const auto onMerged = [=, this](const auto& answer) {
    answer.IsLeft() ? refuse(answer.GetLeft()) : learn(StateOf(answer.GetRight()));
  };
  sources.empty() ? client.Update.Update(request, onUpdated, fail)
                  : client.Update.Merge(std::move(sources), request.Target, request, onMerged, fail);
}

bool PlayerProfileDataController::MergeIntoProfile(IPlayerProfile& other, const IPlayerProfile::History& history) try {
  const Measured timer("PlayerProfile.Merge()");
  return playerProfile->MergeKnowing(other, history);
} catch (const std::exception& error) {
  LogMergeFail(error);
  return false;
}

// Before the backend's inventory takes the place of what this device still knows.
void PlayerProfileDataController::KeepForgottenGoods(RemoteIs remote) {
  if (goods && (remote == RemoteIs::Older || remote == RemoteIs::Forked)) goods->KeepForgotten();
}

void PlayerProfileDataController::TellGoodsOf(const Answer& answer) try {
  if (!goods) return;
  std::vector copies{ProfileIn(answer.Coffer)};
  for (const auto& previous : answer.Previous) copies.push_back(ProfileIn(previous));
  goods->MeetCopies(*playerProfile, copies);
} catch (const std::exception& error) {
  LogMergeFail(error);
}

std::shared_ptr<IPlayerProfile> PlayerProfileDataController::PastProfile(const Json& stored) try {
  return GetProfileFromJson(stored);
} catch (const std::exception&) {  // one that another version has left must not prevent the merge
  return playerProfile->New();
}

void PlayerProfileDataController::FailLoad(std::exception_ptr failure, const Loading& load, OnFail onNextFail) {
  if (load.onFail) load.onFail(failure);
  OnRemoteProfileLoadingFailed.Fire(failure);
  LoadLater({load.onSuccess, std::move(onNextFail)});
}

void PlayerProfileDataController::LoadLater(Loading load) {
  deferredCallForLoadingRemotePlayerProfile.Call(
      [this, load] { LoadRemotePlayerProfile(load.onSuccess, load.onFail); });
}

void PlayerProfileDataController::CompleteLoad(const Loading& load) {
  deferredCallForLoadingRemotePlayerProfile.Reset();
  remoteProfileIsLoaded = true;
  SavePlayerProfile();  // what the backend lacks
  const Guid before = std::exchange(player, sdk.LocalUserId());
  if (!before.IsEmpty() && before != player) OnIdentityReplaced.Fire();
  OnRemoteProfileIsLoaded.Fire();
  if (load.onSuccess) load.onSuccess();
}

}  // namespace lumora
