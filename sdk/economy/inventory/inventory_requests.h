#pragma once
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "backend/api/tallyhold.h"
#include "sdk/economy/inventory/qv_user_inventory.h"
#include "sdk/economy/queue/tallyhold_request.h"

namespace lumora {

class IPlayerProfile;
enum class StampState;

// A change that the game has asked for. It shows in the local inventory from the moment it is queued; one that cannot
// be made there is not queued.
//
// It is sent once the server has the profile that bears its stamp. A copy of the device's data may bear that, too, and
// await the same goods. But nobody copies the data of a game while he plays it. So goods rest while the game is out of
// sight, and then get a new stamp: the server takes the profile with that from one copy only.
//
// It is not idempotent: sent twice, it is made twice. So before it is sent, the queue's file tells what the server has
// of the goods that it changes. If its answer is lost, the next inventory of the server shows whether it was made. Only
// when another device may have changed the same goods meanwhile nobody can know; then the player keeps what he has: a
// gain is sent again, a mere price is not. So while others are known to have goods on their way, a gain takes three
// steps: into a bucket that nobody else changes, from there to where it belongs, and then that bucket is dropped.
struct InventoryChangeRequest : TallyholdQueueRequestBase {
  using BucketID = backend::tallyhold::BucketID;
  using Goods = std::vector<backend::tallyhold::ItemUnit>;
  // The claim of what comes back where two copies have met. If they meet again before it is sent, it is reckoned anew.
  static constexpr const char* GivenBack = "given back";
  static constexpr const char* BroughtBack = "brought back";  // to a server that had forgotten it; likewise
  static constexpr int MostFormer = 20;  // a server set back to before all of these counts the goods as paid

  std::string Claim;                             // that it belongs to; see QVInventory::Claim
  std::string Stamp;                             // of the profile with which it was saved; see IPlayerProfile
  std::vector<std::string> Former;               // earlier ones: a copy of the profile may know none but these
  std::shared_ptr<InventoryChangeRequest> Then;  // the next step

  void Describe(Fields& fields) override;
  bool IsSerializable() const final { return true; }
  std::string ProfileToFollow() const final { return Stamp; }
  bool IsAppliedLocally() const final { return true; }
  bool OnAddedToQueue(SdkRuntime& sdk) final;
  bool Renew(SdkRuntime& sdk) final;
  void NoteSending(SdkRuntime& sdk) final;
  void ForgetSending() final { before.reset(); }  // it is as if it still waited for that
  void Process(SdkRuntime& sdk, RequestOutcome outcome) final;
  std::shared_ptr<TallyholdQueueRequestBase> Rest() final;
  bool IsUnanswered() const final { return before && !IsCurrentRequest(); }
  bool WasMade(const backend::tallyhold::UserInventory& served) const final;
  bool MustFollow(const TallyholdQueueRequestBase& earlier, SdkRuntime& sdk) const final;
  bool GoesThrough(std::string_view bucket) const final;  // now, or in a later step
  StampState StateIn(IPlayerProfile& copy) const;         // what that tells of it, by the latest stamp that it knows
  void MeetOthers();                                      // they may have changed the same goods since it was sent
  void Replay(LocalInventoryController& local) const final {
    if (ApplyTo(local) && Then) Then->Replay(local);
  }

  // --- what each kind does
  using Deltas = std::map<std::pair<std::string, Guid>, int64_t>;  // by bucket and item; without one: the bucket
  virtual bool ApplyTo(LocalInventoryController& local) const = 0;
  virtual Deltas Changes() const = 0;
  virtual void Send(SdkRuntime& sdk, RequestOutcome outcome) = 0;
  virtual void GoByOwnBucket() {}  // if it brings goods
  // Asks for no more than is there, if it may.
  virtual void ForgiveLack(const backend::tallyhold::UserInventory& /*server*/) {}

 protected:
  void GoByOwnBucket(Goods& goods, BucketID& target);

 private:
  Deltas TellingChanges() const;  // that show whether it was made
  bool MayBeMistaken() const;     // for another device's gain

  std::optional<std::vector<int64_t>> before;  // it was sent: what the server had of the goods that tell
};

struct GrantItemsRequest : InventoryChangeRequest {
  static constexpr NameOf<GrantItemsRequest> FullName =
      "Korvo.QV.Mediator.Tallyhold.Inventory.GrantItemsRequest, QVSDK-Client";
  Goods Items;
  BucketID Bucket;

  void Describe(Fields& fields) override;
  bool ApplyTo(LocalInventoryController& local) const override;
  Deltas Changes() const override;
  void Send(SdkRuntime& sdk, RequestOutcome outcome) override;
  void GoByOwnBucket() override { InventoryChangeRequest::GoByOwnBucket(Items, Bucket); }
};

struct DisposeItemsRequest : InventoryChangeRequest {
  static constexpr NameOf<DisposeItemsRequest> FullName =
      "Korvo.QV.Mediator.Tallyhold.Inventory.DisposeItemsRequest, QVSDK-Client";
  Goods Items;
  BucketID Bucket;
  bool ForgivesLack = false;  // see QVInventory::Claim

  void Describe(Fields& fields) override;
  bool ApplyTo(LocalInventoryController& local) const override;
  Deltas Changes() const override;
  void Send(SdkRuntime& sdk, RequestOutcome outcome) override;
  void ForgiveLack(const backend::tallyhold::UserInventory& server) override { Items = PayableIn(server); }
  bool IsWorthRetrying(const std::exception_ptr& failure) const override;  // asks first what is there by now

 private:
  Goods PayableIn(const backend::tallyhold::UserInventory& inventory) const;
};

struct DropBucketRequest : InventoryChangeRequest {
  static constexpr NameOf<DropBucketRequest> FullName =
      "Korvo.QV.Mediator.Tallyhold.Inventory.DropBucketRequest, QVSDK-Client";
  BucketID BucketId;
  bool FromDetached = false;

  void Describe(Fields& fields) override;
  bool ApplyTo(LocalInventoryController& local) const override;
  Deltas Changes() const override;
  void Send(SdkRuntime& sdk, RequestOutcome outcome) override;
};

struct TradeRequest : InventoryChangeRequest {
  static constexpr NameOf<TradeRequest> FullName = "Korvo.QV.Mediator.Tallyhold.Inventory.TradeRequest, QVSDK-Client";
  Goods GrantItems, DisposeItems;
  BucketID ToBucket, FromBucket;

  void Describe(Fields& fields) override;
  bool ApplyTo(LocalInventoryController& local) const override;
  Deltas Changes() const override;
  void Send(SdkRuntime& sdk, RequestOutcome outcome) override;
  void GoByOwnBucket() override { InventoryChangeRequest::GoByOwnBucket(GrantItems, ToBucket); }
};

struct RetrieveInventoryRequest : FailFastRequest<QVUserInventory> {
  bool TellsInventory() const override { return true; }
  bool IsForceExecute() const override { return true; }
  void Process(SdkRuntime& sdk, RequestOutcome outcome) override;
};

}  // namespace lumora
