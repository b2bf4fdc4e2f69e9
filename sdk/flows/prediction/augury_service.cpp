/*
 * Carries the three conversations with the prediction service. AuguryPredictor asks once and
 * reports any failure as an empty answer. AugurysDownloaderController first checks the stamp of
 * the remote list and fetches the list only if it is newer, with a limited number of retries.
 * AuguryLearnQueueController keeps its requests in saved state and sends the front one until it is
 * settled, then goes on to the next. The downloader and the queue each use a flag to keep a single
 * exchange under way and a deferred call to space out retries.
 */
#include "sdk/flows/prediction/augury_service.h"

#include "backend/rpc/client_transport.h"
#include "backend/rpc/transport_exception.h"
#include "backend/wire/codec.h"
#include "backend/wire/unread.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"

namespace lumora {
namespace {

using UnreadProblems = OrderedMap<std::string, backend::wire::Unread>;

// A list that had to leave a problem out bears no stamp, so that it is fetched again: a newer app may read it.
std::optional<augury::AvailableAuguryProblems> ReadProblems(UnreadProblems members) try {
  augury::AvailableAuguryProblems list{.UpdatedAt = backend::FromJson<DateTime>(members["updatedAt"].Json)};
  for (const auto& problem : backend::FromJson<std::vector<backend::wire::Unread>>(members["all"].Json)) {
    // This inner try confines a failure to one problem; one outside it, as in reading the stamp,
    // gives up the whole list.
    try {
      list.All.push_back(backend::FromJson<augury::AuguryClientProblem>(problem.Json));
    } catch (const std::exception& error) {
      QVDebug::Augury.LogError("AugurysDownloaderController:: A problem is left out. {0}", {error.what()});
      // The controller saves this empty stamp, so the next check finds any real stamp newer and
      // downloads again. It also makes the controller keep all saved problem states, among them
      // that of the problem left out here.
      list.UpdatedAt = {};
    }
  }
  return list;
} catch (const std::exception& error) {
  QVDebug::Augury.LogError("AugurysDownloaderController:: The list of problems cannot be read. {0}", {error.what()});
  return std::nullopt;
}

}  // namespace

void AuguryPredictor::Predict(const augury::AuguryInternalID& id, const augury::PredictInputs* inputs,
                              OnAnswer onAnswer) {
  // In the next frame: a flow may ask again after each failure, without end.
  const auto fail = [this, onAnswer] { sdk.dispatcher.Dispatch([onAnswer] { onAnswer(std::nullopt); }); };
  // No inputs and a failed request take the same path, so the caller has one case to handle.
  if (!inputs) return fail();
  client.Predict(
      id, *inputs, [=](const auto& answer) { answer.IsRight() ? onAnswer(answer.GetRight().Outputs) : fail(); },
      [fail](std::exception_ptr) { fail(); }, {}, &TransportFactory::TransportContextJwtFailOnAuth);
}

void AugurysDownloaderController::StartDownload(DateTime heldStamp, OnList onSuccess) {
  // The flag stays set through the check, the download and the waits between retries, and is
  // cleared wherever the run ends.
  if (std::exchange(downloadIsProcessing, true)) return;
  deferredCall.Reset();
  InternalCheck(heldStamp, std::move(onSuccess), 0);
}

void AugurysDownloaderController::InternalCheck(DateTime heldStamp, OnList onSuccess, int attempt) {
  const auto answered = [=, this](const auto& answer) {
    deferredCall.Reset();
    // Equal stamps mean that the held list is current, and the run ends here. So does a failure
    // that the service itself answers with: only failures of the transport are retried.
    downloadIsProcessing = answer.IsRight() && heldStamp.ToUtc() < answer.GetRight().UpdatedAt.ToUtc();
    // The download counts its attempts from 0 again, whatever the check has used up.
    if (downloadIsProcessing) InternalDownload(onSuccess, 0);
  };
  client.Check(answered, RetryOrGiveUp(attempt, [=, this] { InternalCheck(heldStamp, onSuccess, attempt + 1); }));
}

void AugurysDownloaderController::InternalDownload(OnList onSuccess, int attempt) {
  // The generated call would refuse the whole list for one problem.
  using Answer = backend::Either<backend::shared::GenericFailure, UnreadProblems>;
  const backend::OnSuccess<Answer> answered = [=, this](const Answer& answer) {
    // Cleared before onSuccess runs, so the callback may start another download.
    downloadIsProcessing = false;
    if (const auto list = answer.IsRight() ? ReadProblems(answer.GetRight()) : std::nullopt) onSuccess(*list);
  };
  const OnFail failed = RetryOrGiveUp(attempt, [=, this] { InternalDownload(onSuccess, attempt + 1); });
  client.Transport->Send("AuguryProblemService", "availableProblems", {}, {answered, failed}, nullptr);
}

OnFail AugurysDownloaderController::RetryOrGiveUp(int attempt, std::function<void()> retry) {
  return [=, this](std::exception_ptr error) {
    // Attempts 0, 1 and 2 are each followed by a retry and attempt 3 is not, which makes four
    // sends at most. A marshalling failure ends the run at once.
    downloadIsProcessing = attempt < MAX_ATTEMPTS && !FailureAs<backend::TransportMarshallingException>(error);
    if (downloadIsProcessing) deferredCall.Call(retry);
  };
}

void LearnRequest::Describe(Fields& fields) {
  fields("Id", Id);
  fields("Inputs", Inputs);
  fields("Outputs", Outputs);
  fields("Learn", Learn);
}

void AuguryLearnQueue::Describe(Fields& fields) { fields("Requests", Requests); }

AuguryLearnQueueController::AuguryLearnQueueController(SdkRuntime& sdk, augury::AuguryProblemServiceClient client)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.AuguryLearnQueue}), client(std::move(client)) {
  // Restores requests left from an earlier run. They wait until StartLearnQueue is called.
  Load();
}

void AuguryLearnQueueController::StartLearnQueue() {
  if (std::exchange(queueStarted, true))
    return QVDebug::Analytics.LogError("AuguryLearnQueueController:: Requests queue already started.");
  SendIfIdle();
}

void AuguryLearnQueueController::Learn(LearnRequest request) {
  // Added at the back, since the front one may be under way and is the one erased when its answer
  // comes. Before the queue is started, requests are only stored.
  State.Requests.push_back(std::move(request));
  Save();
  SendIfIdle();
}

void AuguryLearnQueueController::SendIfIdle() {
  // The exchange must come last: it claims the flag only when there is something to send. If it
  // ran for an empty queue, the flag would stay set and block every later request.
  if (queueStarted && !State.Requests.empty() && !std::exchange(sendingIsProcessing, true)) SendRequest();
}

void AuguryLearnQueueController::SendRequest() {
  // sendingIsProcessing stays set during the wait, so a call of Learn in the meantime cannot send
  // the same front request a second time.
  const auto retry = [this] { deferredCall.Call([this] { SendRequest(); }); };
  const auto answered = [this, retry](const auto& answer) {
    using enum backend::shared::GenericFailureCode;
    // These two refusals count as settled, so such a request does not hold up those behind it for
    // good. Any other failure code sends the same request again, without a limit.
    const bool isDone =
        answer.IsRight() || answer.GetLeft().Code == EntityNotFound || answer.GetLeft().Code == CodecFailed;
    isDone ? RemoveRequestAndSendNext() : retry();
  };
  const LearnRequest& head = State.Requests.front();
  client.Learn(head.Id, head.Inputs, head.Outputs, head.Learn, answered, [retry](std::exception_ptr) { retry(); });
}

void AuguryLearnQueueController::RemoveRequestAndSendNext() {
  deferredCall.Reset();
  // Released before SendIfIdle, which would otherwise take the queue for busy and stop after one
  // request.
  sendingIsProcessing = false;
  State.Requests.erase(State.Requests.begin());
  Save();
  SendIfIdle();
}

}  // namespace lumora
