#include "sdk/session/profile/player_profile_data_controller.h"

#include <utility>

#include "backend/wire/codec.h"
#include "sdk/core/json/json_extensions.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/profile/coffer_records_converter.h"

namespace lumora {
namespace {

template <class Work>
decltype(auto) TimedStep(std::string_view label, Work work) {
  const Measured timer(label);
  return work();
}

}  // namespace

PlayerProfileDataController::PlayerProfileDataController(SdkRuntime& sdk, std::shared_ptr<IPlayerProfile> profile,
                                                         CofferClients client, backend::IAuthenticator& authenticator,
                                                         std::unique_ptr<IPlayerProfileSerializer> serializer)
    : BaseController(sdk),
      playerProfile(std::move(profile)),
      client(std::move(client)),
      authenticator(authenticator),
      profileSerializer(std::move(serializer)),
      storage(sdk),
      hasBegunAlone(storage.HasLocal() && !KnowsRemoteProfile()),
      deferredCallForLoadingRemotePlayerProfile(sdk),
      turnedBack(sdk, false, {0, 1, 5, 30}) {
  if (playerProfile) {
    InitialLoad();
  } else if (!storage.HasRemote()) {
    storage.SetRemote({});
  }
  storage.OnRemoteWritten.On([this] { OnBackendKnown.Fire(); }).Forever();
  updating = sdk.behaviour.ApplicationUpdate([this](float deltaTime, DateTime) {
    if ((secondsToRetry -= deltaTime) <= 0) ProcessWantedSave();
  });
  focusing = sdk.behaviour.FocusChanged.On([this](bool hasFocus) {
    if (!hasFocus) SaveUnsaved();
  });
}

void PlayerProfileDataController::InitialLoad() {
  if (!storage.HasLocal() || !FillProfile()) {
    storage.Forget();
    storage.SetLocal(TimedStep("playerProfile.New().GetJson(out State.LocalIgnore)",
                               [&] { return profileSerializer->GetJson(*playerProfile->New()); }));
    FillProfile();
  }
  const LocalPlayerProfileDataState& local = storage.Local();
  if (!storage.HasRemote()) {
    storage.SetRemote(TimedStep("playerProfile.GetDefaultJson()", [&] { return RemoteState(nullptr, 0); }));
  } else if (local.Number < storage.Remote().LocalNumber) {
    // An older copy, such as a stale backup, holds nothing new: it is as if the backend had moved on from it.
    RemotePlayerProfileDataState older = RemoteState(local.Local, 0, local.Number);
    older.TakenIn.clear();
    storage.SetRemote(std::move(older));
    storage.WriteNow();
  }
}

void PlayerProfileDataController::Accompany(Goods playersGoods) {
  goods = std::move(playersGoods);
  if (playerProfile && !storage.Waiting().empty()) TakeInWaiting();
}

// If it is lost on the way, the login brings it again.
void PlayerProfileDataController::TakeInWaiting() {
  try {
    const auto answer = backend::FromJson<Answer>(storage.Waiting());
    if (answer.Coffer.Id.Owner.Value == sdk.LocalUserId()) TakeIn(answer);
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError("PlayerProfileDataController:: The waiting profile does not fit: {0}", {error.what()});
  }
  if (goods->HasUnsaved()) {
    SaveLocally(SaveType::Local);
  } else {
    storage.SetLocal(profileSerializer->GetJson(*playerProfile));
  }
  storage.MarkWaitingTakenIn();
  storage.WriteNow();  // no other thread may write yet
}

bool PlayerProfileDataController::FillProfile() try {
  const LocalPlayerProfileDataState& local = storage.Local();
  Json plain = TimedStep("PlayerProfileExtensions.ConvertToDefaultJsonObject(localProfile)",
                         [&] { return profileSerializer->ConvertToDefaultJsonObject(*local.Local); });
  TimedStep("localProfile.DeepImpose(State.LocalIgnore)",
            [&] { profileSerializer->ImposeIgnored(plain, *local.LocalIgnore); });
  TimedStep("playerProfile.LoadFromJsonObject(playerProfile, localProfile)",
            [&] { profileSerializer->LoadFromJsonObject(*playerProfile, plain); });
  return true;
} catch (const std::exception& error) {
  QVDebug::AppFlow.LogError("PlayerProfileDataController:: The saved profile does not fit: {0}", {error.what()});
  return false;
}

std::shared_ptr<IPlayerProfile> PlayerProfileDataController::GetProfileFromJson(const Json& stored) {
  return playerProfile ? profileSerializer->Parse(*playerProfile, stored) : nullptr;
}

void PlayerProfileDataController::SavePlayerProfile(bool saveToServer) {
  if (playerProfile) needProcessSaveOnNextFrame = saveToServer ? SaveType::LocalAndRemote : SaveType::Local;
}

bool PlayerProfileDataController::SaveUnsaved() {
  ProcessWantedSave();
  return storage.WriteNow() && needProcessSaveOnNextFrame == SaveType::None;
}

void PlayerProfileDataController::ProcessWantedSave() {
  const SaveType type = std::exchange(needProcessSaveOnNextFrame, SaveType::None);
  if (type != SaveType::None && SaveLocally(type) && type == SaveType::LocalAndRemote && remoteProfileIsLoaded)
    CreateAndSendUpdate(storage.Local());
}

std::string PlayerProfileDataController::Stamp() {
  std::string stamp = playerProfile ? playerProfile->Stamp() : "";
  if (!stamp.empty()) SavePlayerProfile(true);
  return stamp;
}

bool PlayerProfileDataController::Awaits(const std::string& stamp) {
  if (!playerProfile) return true;
  if (IsBehind() || !storage.IsRemoteOnDisk()) return false;
  if (const int64_t number = storage.RemoteNumber(); std::exchange(askedNumber, number) != number)
    askedProfile = PastProfile(storage.Remote().ToJson());
  return askedProfile->StateOf(stamp) == StampState::Awaited;
}

void PlayerProfileDataController::NoteArrivalOfGoods(const std::vector<std::string>& waiting) {
  if (playerProfile && playerProfile->NoteArrival(waiting)) SavePlayerProfile(true);
}

bool PlayerProfileDataController::SaveWanted() {
  ProcessWantedSave();
  return needProcessSaveOnNextFrame == SaveType::None;
}

// The only way from the profile into the storage, and so to the disk and the backend. When it fails, a save of that
// type stays wanted.
bool PlayerProfileDataController::SaveLocally(SaveType type) {
  ProfileJson json = profileSerializer->GetJson(*playerProfile);
  if (!goods || !goods->HasUnsaved()) {
    storage.SetLocal(std::move(json));
    storage.WriteInBackground();
  } else if (!storage.SaveLocal(std::move(json), goods->SaveTogetherWith)) {
    needProcessSaveOnNextFrame = std::max(needProcessSaveOnNextFrame, type);
    secondsToRetry = SavingController::SecondsBetweenFailedWrites;
    OnSaveFailed.Fire(UnsavedGoods());
    return false;
  }
  secondsToRetry = 0;
  return true;
}

std::exception_ptr PlayerProfileDataController::UnsavedGoods() {
  return std::make_exception_ptr(std::runtime_error("The profile waits for goods that cannot be written."));
}

void PlayerProfileDataController::CreateAndSendUpdate(LocalPlayerProfileDataState toSave) {
  if (savingInProcess) {
    profileForSaving = std::move(toSave);
    return;
  }
  if (!storage.Waiting().empty()) return OnSaveCompleted.Fire();      // the backend has moved on
  if (goods && goods->AreForgotten()) return OnSaveCompleted.Fire();  // they are to come back with the progress
  hasFailed = false;
  const auto changes = std::make_shared<const Json>(ChangesIn(*toSave.Local));
  if (changes->Members().empty()) return OnSaveCompleted.Fire();

  savingInProcess = true;
  const int64_t version = storage.Remote().LastKnownRemoteSaveVersion;
  storage.AddUnanswered({version, toSave.Number, changes});
  client.Update.Update(
      UpdateFor(*changes, OwnCofferId(), version),
      [this, toSave, version](const auto& answer) {
        if (answer.IsLeft()) return FailUpdate(std::make_exception_ptr(GenericFailureException(answer.GetLeft())));
        savingInProcess = false;
        turnedBack.Reset();
        if (storage.Remote().LastKnownRemoteSaveVersion == version)  // else a load has told of it, or of more
          storage.SetRemote(RemoteState(toSave.Local, answer.GetRight().Version, toSave.Number));
        storage.WriteInBackground();
        auto waiting = std::exchange(profileForSaving, std::nullopt);
        waiting ? CreateAndSendUpdate(std::move(*waiting)) : OnSaveCompleted.Fire();
      },
      [this](std::exception_ptr failure) { FailUpdate(failure); });
}

void PlayerProfileDataController::FailUpdate(std::exception_ptr failure) {
  savingInProcess = false;
  hasFailed = true;
  profileForSaving.reset();
  if (WasRefused(failure)) storage.ForgetLastUnanswered();
  const auto* refusal = FailureAs<GenericFailureException>(failure);
  if (refusal && refusal->FailureCode == backend::shared::GenericFailureCode::VersionDiverge) {
    remoteProfileIsLoaded = false;
    turnedBack.Call([this] { LoadRemotePlayerProfile({}, {}); });
  }
  OnSaveFailed.Fire(failure);
}

// The records that the backend does not have like this.
Json PlayerProfileDataController::ChangesIn(const Json& stored) const {
  Json changes = Json::Object();
  for (const auto& [name, value] : stored.Members()) {
    const SharedJson* known = storage.Remote().LastKnownRemoteSave.Find(name);
    if (!known || !JsonExtensions::DeepEquals(**known, value)) changes.Members().push_back({name, value});
  }
  return changes;
}

backend::coffer::UpdateRequest PlayerProfileDataController::UpdateFor(const Json& changes,
                                                                      backend::coffer::CofferId target,
                                                                      int64_t version) {
  backend::coffer::UpdateRequest request{.Target = std::move(target), .ExpectedVersion = {version}};
  for (const auto& [name, value] : changes.Members())
    request.Operations.push_back(
        backend::coffer::CofferOperation::SetRecord{{CofferRecordsConverter::JsonToCofferRecord(name, value)}});
  return request;
}

// The records, if there are any, laid over those of a new profile.
RemotePlayerProfileDataState PlayerProfileDataController::RemoteState(const SharedJson& stored, int64_t version,
                                                                      int64_t localNumber) {
  RemotePlayerProfileDataState state{.LastKnownRemoteSaveVersion = version,
                                     .Owner = version ? sdk.LocalUserId() : Guid(),
                                     .LocalNumber = localNumber,
                                     .TakenIn = storage.Remote().TakenIn};
  state.Impose(std::make_shared<const Json>(profileSerializer->GetDefaultJson(*playerProfile)));
  if (stored) state.Impose(stored);
  return state;
}

// Like those of the backend, they are laid over a new profile, which may have records that a used one has not.
Json PlayerProfileDataController::OwnRecords() {
  return RemoteState(std::make_shared<Json>(profileSerializer->GetJson(*playerProfile).stored), 0).ToJson();
}

backend::coffer::CofferId PlayerProfileDataController::OwnCofferId() const {
  return {{sdk.LocalUserId()}, {sdk.Settings().AppId()}};
}

backend::coffer::CofferQuery PlayerProfileDataController::OwnQuery() const {
  return {.Tags = backend::coffer::TagQuery::Tagged{{CofferRecordsConverter::DataTag}}, .Id = OwnCofferId()};
}

}  // namespace lumora
