#include "sdk/session/profile/player_profile_data_controller.h"

#include <utility>

#include "backend/wire/codec.h"
#include "sdk/core/json/json_extensions.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/core/sdk_exceptions.h"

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
    : ControllerWithSaveRoutine(sdk, {.DataPath = sdk.paths.User.SaveControllerState,
                                      .BackupPath = sdk.paths.User.SaveControllerStateBackup}),
      playerProfile(std::move(profile)),
      client(std::move(client)),
      authenticator(authenticator),
      profileSerializer(std::move(serializer)),
      knownRemote(sdk, {sdk.paths.User.RemotePlayerProfileState}),
      unanswered(sdk, {sdk.paths.User.UnansweredUpdates}),
      waiting(sdk, {sdk.paths.User.WaitingPlayerProfile}),
      deferredCallForLoadingRemotePlayerProfile(sdk),
      turnedBack(sdk, false, {0, 1, 5, 30}),
      savingAgain(sdk, true, {1, 5, 10}) {
  Load();
  hasBegunAlone = State.Local && !KnowsRemoteProfile();
  if (playerProfile) InitialLoad();
  updating = sdk.behaviour.ApplicationUpdate([this](float, DateTime) { CreateAndSendUpdate(); });
  focusing = sdk.behaviour.FocusChanged.On([this](bool hasFocus) {
    if (!hasFocus) CreateAndSendUpdate();
  });
  quitting = sdk.behaviour.ApplicationQuit.On([this] { CreateAndSendUpdate(); });
}

void PlayerProfileDataController::InitialLoad() {
  if (!State.Local || !State.LocalIgnore || !FillProfile()) {
    persistenceManager.KeepAside();
    ProfileJson json = TimedStep("playerProfile.New().GetJson(out State.LocalIgnore)",
                                 [&] { return profileSerializer->GetJson(*playerProfile->New()); });
    State = {std::make_shared<const Json>(std::move(json.stored)),
             std::make_shared<const Json>(std::move(json.ignored))};
    knownRemote.Change() = {};
    FillProfile();
    Save();
  }
  if (knownRemote.Get().LastKnownRemoteSave.Empty())
    SetRemote(TimedStep("playerProfile.GetDefaultJson()", [&] { return RemoteState(nullptr); }));
}

void PlayerProfileDataController::Accompany(Goods playersGoods) {
  goods = std::move(playersGoods);
  if (playerProfile && HasWaiting()) TakeInWaiting();
}

// If it is lost on the way, the login brings it again.
void PlayerProfileDataController::TakeInWaiting() {
  try {
    const auto answer = backend::FromJson<Answer>(waiting.Get().Answer);
    if (answer.Coffer.Id.Owner.Value == sdk.LocalUserId()) TakeIn(answer);
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError("PlayerProfileDataController:: The waiting profile does not fit: {0}", {error.what()});
  }
  ForgetWaiting();
}

void PlayerProfileDataController::ForgetWaiting() {
  if (HasWaiting()) waiting.Change().Answer.clear();
}

bool PlayerProfileDataController::FillProfile() try {
  Json plain = TimedStep("PlayerProfileExtensions.ConvertToDefaultJsonObject(localProfile)",
                         [&] { return profileSerializer->ConvertToDefaultJsonObject(*State.Local); });
  TimedStep("localProfile.DeepImpose(State.LocalIgnore)",
            [&] { profileSerializer->ImposeIgnored(plain, *State.LocalIgnore); });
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

void PlayerProfileDataController::SavePlayerProfile() {
  if (playerProfile) hasNews = mustSend = true;
}

bool PlayerProfileDataController::IsInStep() const {
  return !IsBehind() && !SavingInProcess() && (!playerProfile || Unsent().Members().empty());
}

std::string PlayerProfileDataController::Stamp() {
  std::string stamp = playerProfile ? playerProfile->Stamp() : "";
  if (!stamp.empty()) SavePlayerProfile();
  return stamp;
}

bool PlayerProfileDataController::Awaits(const std::string& stamp) {
  if (!playerProfile) return true;
  if (IsBehind()) return false;
  if (!askedProfile) askedProfile = PastProfile(knownRemote.Get().ToJson());
  return askedProfile->StateOf(stamp) == StampState::Awaited;
}

void PlayerProfileDataController::NoteArrivalOfGoods(const std::vector<std::string>& waiting) {
  if (playerProfile && playerProfile->NoteArrival(waiting)) SavePlayerProfile();
}

// The only way from the profile into the state, and so to the disk and the backend.
void PlayerProfileDataController::ActionBeforeSave() {
  if (!hasNews) return;
  ProfileJson json = profileSerializer->GetJson(*playerProfile);  // if that throws, nothing is saved that belongs to it
  hasNews = false;
  if (JsonExtensions::DeepEquals(json.stored, *State.Local) &&
      JsonExtensions::DeepEquals(json.ignored, *State.LocalIgnore))
    return;
  State = {std::make_shared<const Json>(std::move(json.stored)), std::make_shared<const Json>(std::move(json.ignored))};
  Save();
}

void PlayerProfileDataController::SetRemote(RemotePlayerProfileDataState state) {
  knownRemote.Change() = std::move(state);
  askedProfile.reset();
}

void PlayerProfileDataController::CreateAndSendUpdate() {
  if (!mustSend || savingInProcess || IsBehind() || MustKeepStill()) return;
  ActionBeforeSave();
  mustSend = false;
  if (Unsent().Members().empty()) return OnSaveCompleted.Fire();

  savingInProcess = true;
  const auto succeed = [this] {
    savingInProcess = false;
    turnedBack.Reset();
    savingAgain.Reset();
    OnBackendKnown.Fire();
    if (!mustSend) OnSaveCompleted.Fire();
  };
  Send({}, succeed, [this](std::exception_ptr failure) { FailUpdate(failure); });
}

void PlayerProfileDataController::FailUpdate(std::exception_ptr failure) {
  savingInProcess = false;
  const auto* refusal = FailureAs<GenericFailureException>(failure);
  if (refusal && refusal->FailureCode == backend::shared::GenericFailureCode::VersionDiverge) {
    remoteProfileIsLoaded = false;
    turnedBack.Call([this] { LoadRemotePlayerProfile({}, {}); });
  }
  savingAgain.Call([this] { SavePlayerProfile(); });
  OnSaveFailed.Fire(failure);
}

// The records that the backend does not have like this.
Json PlayerProfileDataController::Unsent() const {
  Json changes = Json::Object();
  for (const auto& [name, value] : State.Local->Members()) {
    const SharedJson* known = knownRemote.Get().LastKnownRemoteSave.Find(name);
    if (!known || !JsonExtensions::DeepEquals(**known, value)) changes.Members().push_back({name, value});
  }
  return changes;
}

// The records, if there are any, laid over those of a new profile.
RemotePlayerProfileDataState PlayerProfileDataController::RemoteState(const SharedJson& stored, int64_t version,
                                                                      Guid owner) {
  RemotePlayerProfileDataState state{
      .LastKnownRemoteSaveVersion = version, .Owner = version ? owner : Guid(), .TakenIn = knownRemote.Get().TakenIn};
  state.Impose(std::make_shared<const Json>(profileSerializer->GetDefaultJson(*playerProfile)));
  if (stored) state.Impose(stored);
  return state;
}

// Like those of the backend, they are laid over a new profile, which may have records that a used one has not.
Json PlayerProfileDataController::OwnRecords() {
  return RemoteState(std::make_shared<Json>(profileSerializer->GetJson(*playerProfile).stored)).ToJson();
}

}  // namespace lumora
