#include "sdk/economy/queue/tallyhold_queue.h"

#include <algorithm>

#include "engine/objects/world.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/queue/tallyhold_exceptions.h"

namespace lumora {
namespace {

bool IsUrgent(const TallyholdQueue::Request& request) { return request->Turn() == TallyholdQueueRequestBase::Urgent; }

bool DropsBucketOf(const TallyholdQueue::Request& request, const TallyholdQueue::Request& other) {
  const auto* const drop = dynamic_cast<const DropBucketRequest*>(request.get());
  return drop && other->GoesThrough(drop->BucketId.Bucket);
}

// What was queued after a spending may have been bought with it.
bool DefaultQueueModifierOnRequestFail(const TallyholdQueueRequestBase& failed, TallyholdRequests& queue) {
  const auto isChange = [](const auto* request) { return dynamic_cast<const InventoryChangeRequest*>(request); };
  if (!isChange(&failed) || dynamic_cast<const GrantItemsRequest*>(&failed)) return false;
  const auto* const move = dynamic_cast<const TradeRequest*>(&failed);
  if (move && IsPassageId(move->FromBucket.Bucket)) return false;  // another device has brought it home
  return std::erase_if(queue, [&](const auto& request) { return isChange(request.get()); }) > 0;
}

struct TallyholdQueueSerializer {
  static void Read(TallyholdRequests& requests, const Json& json, FieldReader& reader) {
    FieldTraits<TallyholdRequests>::Read(requests, json, reader);
    for (TallyholdQueue::Request& request : requests)
      if (request && request->HasArrived()) request = request->Rest();
    std::erase(requests, nullptr);
  }
  static void Write(const TallyholdRequests& requests, JsonWriter& out) {
    out.BeginList();
    for (const TallyholdQueue::Request& request : requests)
      if (request->IsSerializable()) FieldTraits<TallyholdQueue::Request>::Write(request, out);
    out.EndList();
  }
};

}  // namespace

void TallyholdState::Describe(Fields& fields) {
  fields.Converted<TallyholdQueueSerializer>("RequestsQueue", RequestsQueue);
  fields("HasServerForgotten", HasServerForgotten);
  BaseControllerState::Describe(fields);
}

TallyholdQueue::TallyholdQueue(SdkRuntime& sdk)
    : ControllerWithSaveRoutine(sdk, {.DataPath = sdk.paths.User.TallyholdQueue,
                                      .SerializeTypes = true,
                                      .BackupPath = sdk.paths.User.TallyholdQueueBackup}),
      goodsLog(sdk),
      queueWaiter(sdk, false, {5, 10, 30}) {
  Load();
  const Measured timer("LoadModifier()");
  queueModifierOnFail = sdk.Use<CustomQueueModifier>().hook;
  if (!queueModifierOnFail) queueModifierOnFail = DefaultQueueModifierOnRequestFail;
  updating = sdk.behaviour.ApplicationUpdate([this](float deltaTime, DateTime) {
    if (std::exchange(mayGoOn, false) && queueState == QueueState::ReadyForNext) ProcessNext();
    if (QueueStarted() && (patience -= deltaTime) <= 0) LetBuyersGo();
    goodsLog.Look(requests);
  });
  const auto onFocusChanged = [this](bool hasFocus) {
    if (!hasFocus) return;
    const std::vector<std::string> stamps = WaitingStamps();
    oldStamps = {stamps.begin(), stamps.end()};
    mayGoOn = true;
  };
  onFocusChanged(true);
  focusing = sdk.behaviour.FocusChanged.On(onFocusChanged);
}

void TallyholdQueue::GoOn() {
  mayGoOn = true;
  queueWaiter.ForceExecute();
}

// The only way in. What the profile has stamped and the queue does not hold counts as arrived: so a request gets its
// stamp here, and is in the list before anything else happens.
void TallyholdQueue::AddQueueRequest(Request request, bool isFirst) {
  if (!request->OnAddedToQueue(sdk)) return;
  request->SetAsUnprocessed(true);
  requests.insert(isFirst ? requests.begin() : requests.end(), request);
  if (request->IsSerializable()) Save();
  mayGoOn = true;
  patience = SecondsOfPatience;
  if (queueState == QueueState::Unstarted) LetWait(request, std::make_exception_ptr(UserDataNotSyncedException()));
  if (queueState == QueueState::WaitingNextAttempt && IsUrgent(request)) queueWaiter.ForceExecute();
}

void TallyholdQueue::StartProcessing() {
  if (QueueStarted()) return QVDebug::Tallyhold.LogError("TallyholdController:: Queue already started.");
  ProcessNext();
}

void TallyholdQueue::ProcessQueueRequest(Request request) {
  if (request->IsSerializable()) {
    request->NoteSending(sdk);
    Save();
    if (!sdk.SaveUnsaved()) {
      request->ForgetSending();
      return TryAgainLater(std::make_exception_ptr(std::runtime_error("The disk refuses what waits.")));
    }
  }
  queueState = QueueState::ProcessingRequest;
  if (!request->TellsInventory()) return Send(request);
  // If the server has come back from an older backup, this shows it, and sending would hide what is to be brought back.
  const auto goOn = [this, request](const auto&) {  // also without an answer, for a payment must not wait for that
    State.HasServerForgotten ? TryAgainLater(std::make_exception_ptr(UserDataNotSyncedException())) : Send(request);
  };
  progress.CatchUp(goOn, goOn);
}

void TallyholdQueue::Send(const Request& request) {
  request->SetAsProcessing(true);
  goodsLog.Look(requests);
  request->Process(sdk,
                   {.Succeed = [this, request] { RemovePreviousAndProcessNext(request); },
                    .Fail = [this, request](std::exception_ptr why) { return HandleRequestException(why, request); }});
}

void TallyholdQueue::LetWait(const Request& request, std::exception_ptr why) {
  if (request->IsFailFast()) {
    RemoveRequestFromQueue(request);
    request->Failure(why);
  } else if (request->OnMustWait(sdk)) {
    MarkAsProcessed(*request);
  }
}

// They wait for the answers to requests, but not long for what must be known before one is sent.
void TallyholdQueue::LetBuyersGo() {
  patience = SecondsOfPatience;
  if (std::ranges::any_of(requests, &TallyholdQueueRequestBase::IsCurrentRequest, &Request::operator*)) return;
  for (const Request& request : TallyholdRequests(requests))
    if (IsUrgent(request) && !request->IsFailFast()) LetWait(request, {});
}

void TallyholdQueue::ProcessNext() {
  queueState = QueueState::ReadyForNext;
  if (HasUnanswered()) return LookUpUnanswered();
  for (const Request& request : requests)
    if (sdk.world.HasFocus() && oldStamps.contains(request->ProfileToFollow()) && request->Renew(sdk)) Save();
  progress.NoteArrival(WaitingStamps());
  if (const Request next = Next()) ProcessQueueRequest(next);
}

std::vector<std::string> TallyholdQueue::WaitingStamps() const {
  std::vector<std::string> stamps;
  for (const Request& request : requests)
    if (const std::string stamp = request->ProfileToFollow(); !stamp.empty()) stamps.push_back(stamp);
  return stamps;
}

bool TallyholdQueue::HasUnanswered() const {
  return isInventoryUnknown ||
         std::ranges::any_of(requests, &TallyholdQueueRequestBase::IsUnanswered, &Request::operator*);
}

void TallyholdQueue::LookUpUnanswered() {
  queueState = QueueState::ProcessingRequest;
  const auto fail = [this](std::exception_ptr failure) {
    if (const Request next = Next(); next && next->IsFailFast()) LetWait(next, failure);  // it would fail, too
    TryAgainLater(failure);
  };
  ProcessRetrieveFullUserProfile([this] { ProcessNext(); }, fail);
}

void TallyholdQueue::NoteWhatWasMade(const backend::tallyhold::UserInventory& served) {
  for (const Request& request : TallyholdRequests(requests))
    if (request->IsUnanswered()) request->WasMade(served) ? Finish(request) : request->ForgetSending();
  isInventoryUnknown = false;
  Save();
}

TallyholdQueue::Request TallyholdQueue::Next() const {
  Request next;
  // Behind the first that must wait for its profile all do: a later price would take what that one needs.
  auto mayBeSent = [this, isNoneMissing = sdk.world.HasFocus()](const std::string& stamp) mutable {
    return stamp.empty() || (isNoneMissing = isNoneMissing && progress.IsAwaited(stamp));
  };
  for (Request& request : requests) {
    const auto holdsUp = [&](const Request& earlier) {
      return DropsBucketOf(earlier, request) || DropsBucketOf(request, earlier) || request->MustFollow(*earlier, sdk);
    };
    if ((!next || request->Turn() < next->Turn()) && mayBeSent(request->ProfileToFollow()) &&
        std::none_of(requests.data(), &request, holdsUp))
      next = request;
  }
  return next;
}

void TallyholdQueue::RemovePreviousAndProcessNext(const Request& request) {
  Finish(request);
  ProcessNext();
}

void TallyholdQueue::Finish(const Request& request) {
  queueWaiter.Reset();
  request->SetAsArrived();
  if (const Request rest = request->Rest()) std::ranges::replace(requests, request, rest);
  RemoveRequestFromQueue(request);
}

bool TallyholdQueue::HandleRequestException(std::exception_ptr failure, const Request& request) {
  const bool wasAppliedLocally = request->IsAppliedLocally();
  MarkAsProcessed(*request);  // this also saves what the failure has told
  request->SetAsProcessing(false);
  if (request->IsWorthRetrying(failure)) return OnFailRetry(request, failure);
  OnHandledFail(request, wasAppliedLocally);
  return false;
}

bool TallyholdQueue::OnFailRetry(const Request& request, const std::exception_ptr& failure) {
  if (request->IsFailFast()) RemoveRequestFromQueue(request);
  if (!WasRefused(failure)) isInventoryUnknown = true;
  const Request next = Next();
  !next || IsUrgent(next) ? ProcessNext() : TryAgainLater(failure);
  return !request->IsFailFast();
}

void TallyholdQueue::TryAgainLater(const std::exception_ptr& failure) {
  queueState = QueueState::WaitingNextAttempt;
  queueWaiter.Call([this] { ProcessNext(); });
  for (const Request& request : TallyholdRequests(requests))
    if (IsUrgent(request)) LetWait(request, failure);
}

void TallyholdQueue::OnHandledFail(const Request& request, bool wasAppliedLocally) {
  RemoveRequestFromQueue(request);
  const bool isModified = ModifyQueue(*request);
  if (isModified) Save();
  OnRequestsDropped(wasAppliedLocally || isModified);
  ProcessNext();
}

bool TallyholdQueue::ModifyQueue(const TallyholdQueueRequestBase& failed) {
  const TallyholdRequests before = requests;
  try {
    const bool isModified = queueModifierOnFail(failed, requests);
    std::erase(requests, nullptr);
    return isModified;
  } catch (const std::exception& error) {
    QVDebug::Tallyhold.LogError("TallyholdController:: Custom tallyhold queue modifier has an error! {0}",
                                {error.what()});
    requests = before;
    return false;
  }
}

void TallyholdQueue::MarkAsProcessed(TallyholdQueueRequestBase& request) {
  request.SetAsUnprocessed(false);
  if (request.IsSerializable()) Save();
}

void TallyholdQueue::RemoveRequestFromQueue(const Request& request) {
  std::erase(requests, request);
  if (request->IsSerializable()) Save();
}

}  // namespace lumora
