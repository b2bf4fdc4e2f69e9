#pragma once
#include <set>
#include <string>
#include <vector>

#include "backend/api/tallyhold.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/core/runtime/deferred_call.h"
#include "sdk/economy/queue/goods_log.h"
#include "sdk/economy/queue/tallyhold_request.h"

namespace lumora {

struct TallyholdState : BaseControllerState {
  static constexpr NameOf<TallyholdState> FullName = "Korvo.QV.Mediator.Tallyhold.TallyholdState, QVSDK-Client";
  TallyholdRequests RequestsQueue;  // only the serializable ones are written
  bool HasServerForgotten = false;  // what this device knows of its inventory; until it tells what it still has
  void Describe(Fields& fields);
};

// The outbox of the player's goods: all that they wait for, in its order and on the disk. Once started it sends one
// request at a time, and after a failure that may pass it tries again in 5, 10 and then every 30 seconds. What must
// wait lets those pass that can be made without it. It saves before it sends, so that a kill makes it neither forget a
// request nor repeat it.
class TallyholdQueue : public ControllerWithSaveRoutine<TallyholdState>, public ITallyholdQueue {
 public:
  enum class QueueState { Unstarted, ReadyForNext, ProcessingRequest, WaitingNextAttempt };
  using Request = std::shared_ptr<TallyholdQueueRequestBase>;

  void AddQueueRequest(Request request, bool isFirst = false);  // what follows may be paid with that one
  // The player's profile may count as received what waits here.
  struct Progress {
    std::function<bool(const std::string& stamp)> IsAwaited;  // by the server, whose profile bears it
    // Takes in what another device has saved. By that requests may go, and HasServerForgotten may be set.
    std::function<void(std::function<void(bool isAnother)> onAnswer, OnFail onFail)> CatchUp;
    std::function<void(const std::vector<std::string>& waiting)> NoteArrival;  // of all that it counts but these
  } progress;
  void GoOn();  // at once: the server may have the profile by now that a request waits for

  void StartProcessing();  // once the economy profile has come
  bool QueueStarted() const { return queueState != QueueState::Unstarted; }
  const TallyholdRequests& GetQueue() const final { return requests; }

 protected:
  explicit TallyholdQueue(SdkRuntime& sdk);

  std::vector<std::string> WaitingStamps() const;
  bool HasUnanswered() const;  // then an inventory of the server may be believed only once the profile is confirmed
  void NoteWhatWasMade(const backend::tallyhold::UserInventory& served);  // some were made, as that shows
  // A request has left without its effect, and perhaps others with it.
  virtual void OnRequestsDropped(bool wereAppliedLocally) = 0;
  // An inventory tells only together with the payments whether it holds the goods of a purchase.
  virtual void ProcessRetrieveFullUserProfile(std::function<void()> onSuccess, OnFail onFail) = 0;

 private:
  void ProcessNext();
  void LookUpUnanswered();
  void TryAgainLater(const std::exception_ptr& failure);
  Request Next() const;  // null while all must wait
  void ProcessQueueRequest(Request request);
  void Send(const Request& request);

  void RemovePreviousAndProcessNext(const Request& request);
  void Finish(const Request& request);
  bool HandleRequestException(std::exception_ptr failure, const Request& request);
  bool OnFailRetry(const Request& request, const std::exception_ptr& failure);
  void OnHandledFail(const Request& request, bool wasAppliedLocally);
  bool ModifyQueue(const TallyholdQueueRequestBase& failed);

  void LetWait(const Request& request, std::exception_ptr why);
  void LetBuyersGo();
  void MarkAsProcessed(TallyholdQueueRequestBase& request);
  void RemoveRequestFromQueue(const Request& request);

  TallyholdRequests& requests = State.RequestsQueue;
  QueueState queueState = QueueState::Unstarted;
  bool isInventoryUnknown = false;  // an answer is missing, and with it what has become of the goods
  bool mayGoOn = false;             // with the next update, for who asks may not be done yet, or may be about to quit
  static constexpr float SecondsOfPatience = 2;
  float patience = SecondsOfPatience;  // of buyers
  std::set<std::string> oldStamps;     // of what has waited while the game was out of sight; copies may bear them, too
  GoodsLog goodsLog;
  DeferredCall queueWaiter;
  TallyholdQueueModifierOnRequestFail queueModifierOnFail;
  Subscription updating, focusing;
};

// Where QVApi keeps the game's hook until there is a queue.
struct CustomQueueModifier {
  TallyholdQueueModifierOnRequestFail hook;
};

}  // namespace lumora
