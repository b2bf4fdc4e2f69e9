#include "sdk/flows/prediction/augury_service.h"

#include "backend/rpc/client_transport.h"
#include "backend/rpc/transport_exception.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"

namespace lumora {

void AuguryPredictor::Predict(const augury::AuguryInternalID& id, const augury::PredictInputs* inputs,
                              OnAnswer onAnswer) {
  // In the next frame: a flow may ask again after each failure, without end.
  const auto fail = [this, onAnswer] { sdk.dispatcher.Dispatch([onAnswer] { onAnswer(std::nullopt); }); };
  if (!inputs) return fail();
  client.Predict(
      id, *inputs, [=](const auto& answer) { answer.IsRight() ? onAnswer(answer.GetRight().Outputs) : fail(); },
      [fail](std::exception_ptr) { fail(); }, {}, &TransportFactory::TransportContextJwtFailOnAuth);
}

void AugurysDownloaderController::StartDownload(DateTime heldStamp, OnList onSuccess) {
  if (std::exchange(downloadIsProcessing, true)) return;
  deferredCall.Reset();
  InternalCheck(heldStamp, std::move(onSuccess), 0);
}

void AugurysDownloaderController::InternalCheck(DateTime heldStamp, OnList onSuccess, int attempt) {
  const auto answered = [=, this](const auto& answer) {
    deferredCall.Reset();
    downloadIsProcessing = answer.IsRight() && heldStamp.ToUtc() < answer.GetRight().UpdatedAt.ToUtc();
    if (downloadIsProcessing) InternalDownload(onSuccess, 0);
  };
  client.Check(answered, RetryOrGiveUp(attempt, [=, this] { InternalCheck(heldStamp, onSuccess, attempt + 1); }));
}

void AugurysDownloaderController::InternalDownload(OnList onSuccess, int attempt) {
  const auto answered = [=, this](const auto& answer) {
    downloadIsProcessing = false;
    if (answer.IsRight()) onSuccess(answer.GetRight());
  };
  client.AvailableProblems(answered, RetryOrGiveUp(attempt, [=, this] { InternalDownload(onSuccess, attempt + 1); }));
}

OnFail AugurysDownloaderController::RetryOrGiveUp(int attempt, std::function<void()> retry) {
  return [=, this](std::exception_ptr error) {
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
  Load();
}

void AuguryLearnQueueController::StartLearnQueue() {
  if (std::exchange(queueStarted, true))
    return QVDebug::Analytics.LogError("AuguryLearnQueueController:: Requests queue already started.");
  SendIfIdle();
}

void AuguryLearnQueueController::Learn(LearnRequest request) {
  State.Requests.push_back(std::move(request));
  Save();
  SendIfIdle();
}

void AuguryLearnQueueController::SendIfIdle() {
  if (queueStarted && !State.Requests.empty() && !std::exchange(sendingIsProcessing, true)) SendRequest();
}

void AuguryLearnQueueController::SendRequest() {
  const auto retry = [this] { deferredCall.Call([this] { SendRequest(); }); };
  const auto answered = [this, retry](const auto& answer) {
    using enum backend::shared::GenericFailureCode;
    const bool isDone =
        answer.IsRight() || answer.GetLeft().Code == EntityNotFound || answer.GetLeft().Code == CodecFailed;
    isDone ? RemoveRequestAndSendNext() : retry();
  };
  const LearnRequest& head = State.Requests.front();
  client.Learn(head.Id, head.Inputs, head.Outputs, head.Learn, answered, [retry](std::exception_ptr) { retry(); });
}

void AuguryLearnQueueController::RemoveRequestAndSendNext() {
  deferredCall.Reset();
  sendingIsProcessing = false;
  State.Requests.erase(State.Requests.begin());
  Save();
  SendIfIdle();
}

}  // namespace lumora
