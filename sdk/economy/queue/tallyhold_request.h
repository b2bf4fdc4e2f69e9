#pragma once
#include <exception>
#include <functional>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/objects/describe.h"

namespace lumora {

namespace backend::tallyhold {
struct UserInventory;
}
class LocalInventoryController;
class SdkRuntime;

// How a request tells the queue what became of one attempt: it calls one of the two, once. Each keeps the request
// alive, so a callback that holds a copy of this may also hold the request's `this`.
struct RequestOutcome {
  std::function<void()> Succeed;                 // the request leaves the queue, and the next one is sent
  std::function<bool(std::exception_ptr)> Fail;  // true when the request stays, to be sent again
};

// One entry of the economy's queue. A kind of request is one class beside the controller that it works with, which it
// takes from the SDK; one that is saved also has a FullName, a Describe() and a line in saved_requests.cpp.
class TallyholdQueueRequestBase : public Described {
 public:
  static const ClassTable& SavedClasses();
  void Describe(Fields& fields) override;

  // --- what kind it is
  virtual bool IsSerializable() const { return false; }  // outlives the program
  virtual bool IsForceExecute() const { return false; }  // goes ahead of the others, and cuts a wait short
  virtual bool IsFailFast() const { return false; }      // waits neither for the queue's start nor for another attempt
  // It is sent once the server has the player's profile that bears this stamp, such as the one that counts a won level.
  virtual std::string ProfileToFollow() const { return {}; }
  // Its answer tells all goods that the player has, as after a purchase.
  virtual bool TellsInventory() const { return false; }
  // Whether a failure may pass: those of the transport, and the service's common one.
  virtual bool IsWorthRetrying(const std::exception_ptr& failure) const;

  // --- when it is sent: the lowest turn first, in the order of the queue, but never before one that it must follow
  enum Turns { Urgent, Early, InOrder, Last };  // and above: what may be tried for ever
  virtual int Turn() const { return !IsForceExecute() ? InOrder : unprocessed ? Urgent : Early; }
  virtual bool MustFollow(const TallyholdQueueRequestBase& /*earlier*/, SdkRuntime&) const { return false; }
  // It changes what is in the bucket. So it neither passes the drop of that, nor is passed by it.
  virtual bool GoesThrough(std::string_view /*bucket*/) const { return false; }

  // --- its life
  virtual bool OnAddedToQueue(SdkRuntime&) { return true; }  // false keeps it out
  // Gets a new stamp, for copies of the device's data may bear the old one, too. False while the server has not heard
  // of that.
  virtual bool Renew(SdkRuntime&) { return false; }
  // It cannot be sent for now: the queue has not started, or others have failed or take long. True: it has dealt with
  // its caller, and is no longer never-processed.
  virtual bool OnMustWait(SdkRuntime&) { return false; }
  virtual void Failure(std::exception_ptr) {}  // in place of that for a fail-fast one, which is turned away
  virtual void NoteSending(SdkRuntime&) {}     // in the queue's file, which is written before it is sent
  virtual void ForgetSending() {}              // for it has not been
  virtual void Process(SdkRuntime& sdk, RequestOutcome outcome) = 0;
  // Once it has succeeded this takes its place.
  virtual std::shared_ptr<TallyholdQueueRequestBase> Rest() { return nullptr; }

  // --- when its answer was lost
  virtual bool IsUnanswered() const { return false; }  // the server must be asked what it has, before anything is sent
  virtual bool WasMade(const backend::tallyhold::UserInventory& /*served*/) const { return false; }  // as that shows

  // --- what the player sees of it while it waits
  virtual void Replay(LocalInventoryController&) const {}  // on an inventory that is being rebuilt
  // Whether the game counts on its effect. When a request fails for good the queue rebuilds the local inventory; after
  // such a one it always tells the game.
  virtual bool IsAppliedLocally() const { return false; }

  // --- the queue's marks
  bool IsNeverProcessed() const { return unprocessed; }  // no attempt has failed yet
  void SetAsUnprocessed(bool is) { unprocessed = is; }
  bool IsCurrentRequest() const { return isCurrentRequest; }
  void SetAsProcessing(bool is) { isCurrentRequest = is; }
  bool HasArrived() const { return hasArrived; }
  void SetAsArrived() { hasArrived = true; }

 protected:
  bool unprocessed = false;

 private:
  bool isCurrentRequest = false, hasArrived = false;
};

// A request whose caller waits for a result, and hears of its first failure.
template <class Result>
class FailFastRequest : public TallyholdQueueRequestBase {
 public:
  std::function<void(Result)> OnSuccess;
  std::function<void(std::exception_ptr)> OnFail;

  bool IsFailFast() const final { return true; }
  void Failure(std::exception_ptr failure) final {
    if (OnFail) OnFail(failure);
  }

 protected:
  // Tells the queue, then the caller.
  std::function<void(std::exception_ptr)> Failing(const RequestOutcome& outcome) {
    return [this, outcome](std::exception_ptr failure) {
      outcome.Fail(failure);
      Failure(failure);
    };
  }
};

using TallyholdRequests = std::vector<std::shared_ptr<TallyholdQueueRequestBase>>;

// Decides what becomes of the waiting requests when one has failed for good; true when it changed the list.
using TallyholdQueueModifierOnRequestFail =
    std::function<bool(const TallyholdQueueRequestBase& failed, TallyholdRequests& queue)>;

class ITallyholdQueue {
 public:
  virtual const TallyholdRequests& GetQueue() const = 0;  // the live list, in its order

 protected:
  ~ITallyholdQueue() = default;
};

}  // namespace lumora
