#pragma once
#include <functional>
#include <memory>
#include <optional>

#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/core/runtime/deferred_call.h"
#include "sdk/session/clients/coffer_clients.h"
#include "sdk/session/profile/player_profile_serializer.h"
#include "sdk/session/profile/player_profile_states.h"

namespace lumora {

namespace backend {
class IAuthenticator;
struct ClientTransportContext;
}  // namespace backend

class IPlayerProfileConverter {
 public:
  virtual ~IPlayerProfileConverter() = default;
  // A new profile of the game's class; null for a game without one. Throws for what does not fit.
  virtual std::shared_ptr<IPlayerProfile> GetProfileFromJson(const Json& stored) = 0;
};

// Keeps the game's profile, its copy on the device and the backend's records in step, by a three-way merge. The last
// known state of the backend tells which side has changed: one alone wins, and when both have, the profile merges them.
// If the game is played already, and its profile does not change in play, that waits for the next start; until then
// nothing is sent. Each update names the version that it changes, and the backend refuses it if that is no longer the
// latest (optimistic locking).
class PlayerProfileDataController : public ControllerWithSaveRoutine<LocalPlayerProfileDataState>,
                                    public IPlayerProfileConverter {
 public:
  // Fills the profile from the device. Without a profile, loads end at once and saves do nothing.
  PlayerProfileDataController(SdkRuntime& sdk, std::shared_ptr<IPlayerProfile> playerProfile, CofferClients client,
                              backend::IAuthenticator& authenticator,
                              std::unique_ptr<IPlayerProfileSerializer> profileSerializer);

  // What the profile counts as received or paid.
  struct Goods {
    std::function<void(IPlayerProfile& profile, const IPlayerProfile::Copies& backends)> MeetCopies;
    std::function<void()> KeepForgotten;  // the backend has come back from an older backup
  };
  void Accompany(Goods playersGoods);  // before the first frame; takes in a copy that waits
  // Nothing is sent meanwhile: the backend has forgotten goods that are to come back with the progress, or a link is
  // made, which may change who the player is.
  std::function<bool()> MustKeepStill = [] { return false; };

  // The device keeps it together with all else that changes in this frame. The backend gets it in the next frame at the
  // latest, or when the focus is lost or the program quits before; while a load or another save is under way it waits.
  // What fails is sent again and again.
  void SavePlayerProfile();
  // Tries again and again until it is in step with the backend. Both callbacks may be empty.
  void LoadRemotePlayerProfile(std::function<void()> onSuccess, OnFail onFirstFail);

  const std::shared_ptr<IPlayerProfile>& PlayerProfile() const { return playerProfile; }
  std::shared_ptr<IPlayerProfile> GetProfileFromJson(const Json& stored) override;
  bool IsInStep() const;  // the backend has all of the profile, and this device all that it has
  bool SavingInProcess() const { return savingInProcess || (mustSend && !IsBehind()); }
  bool RemoteProfileIsLoaded() const { return remoteProfileIsLoaded; }
  bool HasWaiting() const { return !waiting.Get().Answer.empty(); }  // what the next start takes in from the backend
  bool KnowsRemoteProfile() const { return knownRemote.Get().LastKnownRemoteSaveVersion > 0; }
  bool HasBegunAlone() const { return hasBegunAlone; }  // on a saved profile, without knowing the remote one
  std::string Stamp();                                  // the profile, for a change of goods; then it is saved
  bool Awaits(const std::string& stamp);                // the backend, whose profile bears it: its goods may be sent
  // Asks the backend once whether it has another than this device last knew, and if so loads that before it answers.
  void CatchUp(std::function<void(bool isAnother)> onAnswer, OnFail onFail);
  // Nothing is left to do for any change of goods that this device has stamped, but for these.
  void NoteArrivalOfGoods(const std::vector<std::string>& waiting);

  Event<> OnProfileUpdated;         // by what came from the backend
  Event<> OnRemoteProfileIsLoaded;  // just before a load's onSuccess
  Event<> OnBackendKnown;           // it has taken up a save
  Event<> OnSaveCompleted;          // there is nothing more to send
  Event<> OnIdentityReplaced;       // the loaded profile is another player's than before
  Event<std::exception_ptr> OnRemoteProfileLoadingFailed, OnSaveFailed;

 private:
  struct Loading {
    std::function<void()> onSuccess;
    OnFail onFail;
  };
  // The backend's copy, beside the one that this device last knew there.
  enum class RemoteIs {
    AsKnown,
    Newer,  // than that
    Older,  // the backend has come back from a backup
    Forked  // likewise, and another device has added to that
  };

  bool IsBehind() const { return !remoteProfileIsLoaded || HasWaiting(); }

  // --- player_profile_data_controller.cpp: the device, and saving
  void InitialLoad();
  void TakeInWaiting();
  void ForgetWaiting();
  bool FillProfile();
  void ActionBeforeSave() override;
  void SetRemote(RemotePlayerProfileDataState state);
  void CreateAndSendUpdate();
  void FailUpdate(std::exception_ptr failure);
  Json Unsent() const;
  RemotePlayerProfileDataState RemoteState(const SharedJson& stored, int64_t version = 0, Guid owner = {});
  Json OwnRecords();

  // --- player_profile_loading.cpp: the backend's copy
  using Answer = backend::coffer::FilteredCofferResponse;
  using Fetched = backend::Either<backend::shared::GenericFailure, Answer>;
  backend::coffer::CofferId CofferIdOf(Guid player) const;
  void Fetch(std::function<void(const Fetched&)> onAnswer, OnFail onFail,
             const backend::ClientTransportContext* context = nullptr);
  void OnFetched(const Answer& answer, const Loading& load);
  bool IsNews(const Answer& answer);
  void NoteUnansweredUpdate(const backend::coffer::FilteredCoffer& coffer);
  // These tell whether the profile has changed.
  bool TakeIn(const Answer& answer);
  bool OnCofferFromServerLoaded(const backend::coffer::FilteredCoffer& coffer, RemoteIs remote);
  void OnCofferFromServerLoadedButNotExistsYet();
  bool MergePreviousCoffers(const Answer& answer);
  bool IsTakenIn(const backend::coffer::FilteredCoffer& previous) const;
  void SendMerge(const Answer& answer, const Loading& load);
  // All that the backend lacks. The sources, if there are any, become part of this coffer.
  void Send(std::vector<backend::coffer::CofferId> sources, std::function<void()> onSuccess, OnFail onFail);
  bool MergeIntoProfile(IPlayerProfile& other, const IPlayerProfile::History& history);
  RemotePlayerProfileDataState StateOf(const auto& coffer);
  std::shared_ptr<IPlayerProfile> ProfileIn(const backend::coffer::FilteredCoffer& coffer);
  bool IsAsLastKnown(const backend::coffer::FilteredCoffer& coffer);
  RemoteIs Compare(const backend::coffer::FilteredCoffer& coffer);
  Json CommonPast(const backend::coffer::FilteredCoffer& coffer, RemoteIs remote);
  void KeepForgottenGoods(RemoteIs remote);
  void TellGoodsOf(const Answer& answer);
  std::shared_ptr<IPlayerProfile> PastProfile(const Json& stored);
  void FailLoad(std::exception_ptr failure, const Loading& load, OnFail onNextFail = {});
  void LoadLater(Loading load);
  void CompleteLoad(const Loading& load);

  const std::shared_ptr<IPlayerProfile> playerProfile;
  const CofferClients client;
  backend::IAuthenticator& authenticator;
  const std::unique_ptr<IPlayerProfileSerializer> profileSerializer;
  StateStorage<RemotePlayerProfileDataState> knownRemote;
  StateStorage<UnansweredUpdatesState> unanswered;
  StateStorage<WaitingPlayerProfileState> waiting;
  bool hasBegunAlone = false;
  DeferredCall deferredCallForLoadingRemotePlayerProfile;
  DeferredCall turnedBack;   // by answers that only a new load can mend: at once, then later and later
  DeferredCall savingAgain;  // what has failed: at the latest when the connection is back

  bool hasNews = false;   // the profile, for the state; until that takes them in
  bool mustSend = false;  // what the backend may lack; until that begins
  bool savingInProcess = false, remoteProfileIsLoaded = false;
  Guid player;                                   // whose profile was loaded last
  std::shared_ptr<IPlayerProfile> askedProfile;  // the last known remote one, for all goods that wait
  std::optional<Goods> goods;
  Subscription updating, focusing, quitting;
};

}  // namespace lumora
