#pragma once
#include <functional>
#include <optional>
#include <vector>

#include "backend/api/augury.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/core/runtime/deferred_call.h"

// The three who talk to the prediction service.
namespace lumora {

namespace augury = backend::augury;

class AuguryPredictor : public BaseController {
 public:
  AuguryPredictor(SdkRuntime& sdk, augury::AuguryProblemServiceClient client)
      : BaseController(sdk), client(std::move(client)) {}

  // Asks once; without inputs it fails. It answers after it has returned, with nothing for any kind of failure.
  using OnAnswer = std::function<void(std::optional<std::vector<augury::PredictOutput>>)>;
  void Predict(const augury::AuguryInternalID& id, const augury::PredictInputs* inputs, OnAnswer onAnswer);

 private:
  const augury::AuguryProblemServiceClient client;
};

// Fetches the list of problems, if the service has a newer one.
class AugurysDownloaderController : public BaseController {
 public:
  static constexpr int MAX_ATTEMPTS = 3;  // retries of each request, after failures of the transport
  using OnList = std::function<void(const augury::AvailableAuguryProblems&)>;

  AugurysDownloaderController(SdkRuntime& sdk, augury::AuguryProblemServiceClient client)
      : BaseController(sdk), client(std::move(client)) {}

  // Does nothing while a download is under way. One that fails ends silently. A problem that cannot be read is
  // logged and left out.
  void StartDownload(DateTime heldStamp, OnList onSuccess);

 private:
  void InternalCheck(DateTime heldStamp, OnList onSuccess, int attempt);
  void InternalDownload(OnList onSuccess, int attempt);
  OnFail RetryOrGiveUp(int attempt, std::function<void()> retry);

  const augury::AuguryProblemServiceClient client;
  DeferredCall deferredCall{sdk};
  bool downloadIsProcessing = false;
};

struct LearnRequest {
  augury::AuguryInternalID Id;
  augury::PredictInputs Inputs;
  augury::PredictOutputs Outputs;
  augury::PredictLearn Learn;
  void Describe(Fields& fields);
};

struct AuguryLearnQueue {
  std::vector<LearnRequest> Requests;
  void Describe(Fields& fields);
};

// Tells the service how its predictions went: one at a time, in order, and again until it has heard.
class AuguryLearnQueueController : public ControllerWithSaveRoutine<AuguryLearnQueue> {
 public:
  AuguryLearnQueueController(SdkRuntime& sdk, augury::AuguryProblemServiceClient client);

  void StartLearnQueue();
  void Learn(LearnRequest request);

 private:
  void SendIfIdle();
  void SendRequest();
  void RemoveRequestAndSendNext();

  const augury::AuguryProblemServiceClient client;
  DeferredCall deferredCall{sdk};
  bool queueStarted = false, sendingIsProcessing = false;
};

}  // namespace lumora
