#include "sdk/session/profile/player_profile_storage.h"

#include <algorithm>

#include "sdk/core/json/json_extensions.h"
#include "sdk/core/persistence/controller_with_save.h"

namespace lumora {

void LocalPlayerProfileDataState::Describe(Fields& fields) {
  fields("Local", Local);
  fields("LocalIgnore", LocalIgnore);
  fields("Number", Number);
}

void RemotePlayerProfileDataState::Describe(Fields& fields) {
  fields("LastKnownRemoteSave", LastKnownRemoteSave);
  fields("LastKnownRemoteSaveVersion", LastKnownRemoteSaveVersion);
  fields("Owner", Owner);
  fields("LocalNumber", LocalNumber);
  fields("TakenIn", TakenIn);
}

void RemotePlayerProfileDataState::Impose(const SharedJson& stored) {
  for (const auto& [name, value] : stored->Members()) LastKnownRemoteSave[name] = SharedJson(stored, &value);
}

Json RemotePlayerProfileDataState::ToJson() const {
  Json stored = Json::Object();
  for (const auto& [name, value] : LastKnownRemoteSave) stored.Members().push_back({name, *value});
  return stored;
}

void UnansweredUpdatesState::Update::Describe(Fields& fields) {
  fields("ExpectedVersion", ExpectedVersion);
  fields("Number", Number);
  fields("Records", Records);
}

PlayerProfileStorage::PlayerProfileStorage(SdkRuntime& sdk)
    : localFile(sdk, {.DataPath = sdk.paths.User.SaveControllerState,
                      .BackupPath = sdk.paths.User.SaveControllerStateBackup}),
      remoteFile(sdk, {.DataPath = sdk.paths.User.RemotePlayerProfileState}),
      waitingFile(sdk, {.DataPath = sdk.paths.User.WaitingPlayerProfile}),
      unansweredFile(sdk, {.DataPath = sdk.paths.User.UnansweredUpdates}) {
  localFile.Load(local);
  localWrites.onDisk = local.Number;
  if (remoteFile.Load(remote)) remoteWrites.onDisk = remoteChanges = 1;
  isWaitingOnDisk = waitingFile.Load(waiting) && !waiting.Answer.empty();
  unansweredFile.Load(unanswered);
  // What was sent but never reached this disk is as if another device had sent it.
  if (std::erase_if(unanswered.Updates, [this](const Update& update) { return update.Number > local.Number; }) > 0)
    unansweredFile.Save(unanswered);
  updating = sdk.behaviour.ApplicationUpdate([this](float deltaTime, DateTime) {
    if ((secondsToRetry -= deltaTime) <= 0) WriteInBackground();
  });
}

void PlayerProfileStorage::Forget() {
  remoteFile.Delete();
  localFile.KeepAside();
  local = {};
  remote = {};
  localWrites.onDisk = remoteWrites.onDisk = remoteChanges = 0;
}

void PlayerProfileStorage::SetLocal(ProfileJson json) {
  if (!HasLocal() || !JsonExtensions::DeepEquals(json.stored, *local.Local) ||
      !JsonExtensions::DeepEquals(json.ignored, *local.LocalIgnore)) {
    local = {std::make_shared<const Json>(std::move(json.stored)),
             std::make_shared<const Json>(std::move(json.ignored)), local.Number + 1};
  }
  if (std::exchange(isRemoteAhead, false)) remote.LocalNumber = local.Number;
}

bool PlayerProfileStorage::SaveLocal(ProfileJson json, const std::function<bool(const PreparedState&)>& write) {
  const auto before = std::tuple(local, remote, isRemoteAhead);
  SetLocal(std::move(json));
  const auto prepared = localFile.Prepare(local);
  if (prepared && write(*prepared)) {
    NoteWrite(true, localWrites, local.Number);
    return true;
  }
  std::tie(local, remote, isRemoteAhead) = before;
  return false;
}

void PlayerProfileStorage::SetRemote(RemotePlayerProfileDataState state) {
  remote = std::move(state);
  ++remoteChanges;
}

void PlayerProfileStorage::SetRemoteAhead(RemotePlayerProfileDataState state) {
  SetRemote(std::move(state));
  isRemoteAhead = true;
}

void PlayerProfileStorage::AddTakenIn(std::string name) {
  remote.TakenIn.push_back(std::move(name));
  ++remoteChanges;
  isRemoteAhead = true;
}

// Before it is sent. Those that the backend can no longer have taken up make room, and then those behind the first:
// once it has taken that up, it refuses them.
void PlayerProfileStorage::AddUnanswered(Update update) {
  constexpr size_t Most = 10;
  auto& updates = unanswered.Updates;
  std::erase_if(updates, [&](const Update& old) { return old.ExpectedVersion != update.ExpectedVersion; });
  if (updates.size() == Most) updates.erase(updates.begin() + 1);
  updates.push_back(std::move(update));
  unansweredFile.Save(unanswered);
}

void PlayerProfileStorage::SetWaiting(std::string answer) {
  waiting.Answer = std::move(answer);
  isWaitingOnDisk = hasTakenInWaiting = false;
}

void PlayerProfileStorage::MarkWaitingTakenIn() {
  if (waiting.Answer.empty()) return;
  waiting.Answer.clear();
  isWaitingOnDisk = false;
  hasTakenInWaiting = true;
}

bool PlayerProfileStorage::IsRemoteDue() const {
  return remoteWrites.onDisk != remoteChanges && !isRemoteAhead && remote.LocalNumber <= localWrites.onDisk;
}

void PlayerProfileStorage::WriteInBackground() {
  const auto write = [this](PersistenceManager& file, const auto& state, Progress& progress, int64_t number) {
    if (std::exchange(progress.isWriting, true)) return;
    file.AsyncSave(state, [this, &progress, number](bool isSaved) {
      progress.isWriting = false;
      NoteWrite(isSaved, progress, number);
      if (isSaved) WriteInBackground();
    });
  };
  if (IsLocalDue()) write(localFile, local, localWrites, local.Number);
  if (IsRemoteDue()) write(remoteFile, remote, remoteWrites, remoteChanges);
  if (hasTakenInWaiting && !IsLocalDue() && !IsRemoteDue() && !isRemoteAhead) {
    waitingFile.Delete();
    hasTakenInWaiting = false;
  }
  if (!waiting.Answer.empty() && !isWaitingOnDisk) {
    isWaitingOnDisk = waitingFile.Save(waiting);
    if (!isWaitingOnDisk) secondsToRetry = SavingController::SecondsBetweenFailedWrites;
  }
}

bool PlayerProfileStorage::WriteNow() {
  if (IsLocalDue()) NoteWrite(localFile.Save(local), localWrites, local.Number);
  if (IsRemoteDue()) NoteWrite(remoteFile.Save(remote), remoteWrites, remoteChanges);
  return !IsLocalDue() && !IsRemoteDue();
}

void PlayerProfileStorage::NoteWrite(bool isSaved, Progress& progress, int64_t number) {
  if (isSaved) {
    progress.onDisk = std::max(progress.onDisk, number);
    if (&progress == &remoteWrites) OnRemoteWritten.Fire();
  } else {
    secondsToRetry = SavingController::SecondsBetweenFailedWrites;
  }
}

}  // namespace lumora
