#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/guid.h"
#include "sdk/core/persistence/persistence_manager.h"
#include "sdk/session/profile/player_profile_serializer.h"

namespace lumora {

// A value that is never changed again, so that states and the workers that write them can share it.
using SharedJson = std::shared_ptr<const Json>;
template <>
struct FieldTraits<SharedJson> {
  static void Read(SharedJson& field, const Json& json, FieldReader&) { field = std::make_shared<const Json>(json); }
  static void Write(const SharedJson& field, JsonWriter& out) { field ? out.Value(*field) : out.Null(); }
  static bool IsNull(const SharedJson& field) { return !field; }
};

// The profile on this device.
struct LocalPlayerProfileDataState {
  SharedJson Local, LocalIgnore;
  int64_t Number = 0;  // grows with every change
  void Describe(Fields& fields);
};

// The profile on the backend, as this device last saw or wrote it.
struct RemotePlayerProfileDataState {
  OrderedMap<std::string, SharedJson> LastKnownRemoteSave;
  int64_t LastKnownRemoteSaveVersion = 0;  // 0: the backend has none
  Guid Owner;                              // each identity counts its versions by itself
  int64_t LocalNumber = 0;                 // of the first local state that holds all this
  // Records of earlier identities that are in the profile, though the backend still keeps them apart.
  std::vector<std::string> TakenIn;

  void Impose(const SharedJson& stored);  // its records replace those of their names
  Json ToJson() const;
  void Describe(Fields& fields);
};

// Updates that were sent and may have taken effect, though no answer came: the records that each was to change.
struct UnansweredUpdatesState {
  struct Update {
    int64_t ExpectedVersion = 0;
    int64_t Number = 0;  // of the local state that it brings
    SharedJson Records;
    void Describe(Fields& fields);
  };
  std::vector<Update> Updates;
  void Describe(Fields& fields) { fields("Updates", Updates); }
};

// What the backend said while the game was played. The profile takes it in at the next start.
struct WaitingPlayerProfileState {
  std::string Answer;
  void Describe(Fields& fields) { fields("Answer", Answer); }
};

// Keeps these in their files. Whatever sets the local state apart from the last known remote is taken for the player's
// doing, so the file of the latter is never ahead of the former. What cannot be written is tried again now and then.
class PlayerProfileStorage {
 public:
  explicit PlayerProfileStorage(SdkRuntime& sdk);  // reads the files

  const LocalPlayerProfileDataState& Local() const { return local; }
  const RemotePlayerProfileDataState& Remote() const { return remote; }
  bool HasLocal() const { return local.Local && local.LocalIgnore; }
  bool HasRemote() const { return remoteChanges > 0; }
  int64_t RemoteNumber() const { return remoteChanges; }  // another one after each change
  bool IsRemoteOnDisk() const { return remoteWrites.onDisk == remoteChanges; }
  Event<> OnRemoteWritten;

  void Forget();  // both; a local file stays under another name
  void SetLocal(ProfileJson json);
  // At once, through `write`; when that fails everything stays as it was.
  bool SaveLocal(ProfileJson json, const std::function<bool(const PreparedState&)>& write);
  void SetRemote(RemotePlayerProfileDataState state);  // with its LocalNumber
  // For one that the profile has only just taken in: it is not written before the next SetLocal.
  void SetRemoteAhead(RemotePlayerProfileDataState state);

  void AddTakenIn(std::string name);  // written with the next SetLocal, too

  using Update = UnansweredUpdatesState::Update;
  const std::vector<Update>& Unanswered() const { return unanswered.Updates; }
  void AddUnanswered(Update update);
  void ForgetLastUnanswered() { unanswered.Updates.pop_back(); }

  const std::string& Waiting() const { return waiting.Answer; }
  bool IsWaitingOnDisk() const { return isWaitingOnDisk; }
  void SetWaiting(std::string answer);
  void MarkWaitingTakenIn();  // its file stays until all that the profile has taken from it is written

  void WriteInBackground();
  bool WriteNow();  // false when something stays unwritten

 private:
  struct Progress {
    int64_t onDisk = 0;  // the number of the change
    bool isWriting = false;
  };

  bool IsLocalDue() const { return localWrites.onDisk != local.Number; }
  bool IsRemoteDue() const;
  void NoteWrite(bool isSaved, Progress& progress, int64_t number);

  PersistenceManager localFile, remoteFile, waitingFile, unansweredFile;
  LocalPlayerProfileDataState local;
  RemotePlayerProfileDataState remote;
  WaitingPlayerProfileState waiting;
  UnansweredUpdatesState unanswered;
  Progress localWrites, remoteWrites;
  int64_t remoteChanges = 0;
  bool isRemoteAhead = false, isWaitingOnDisk = false, hasTakenInWaiting = false;
  float secondsToRetry = 0;
  Subscription updating;
};

}  // namespace lumora
