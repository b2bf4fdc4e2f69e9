#pragma once
#include <optional>

#include "backend/api/whirlo.h"
#include "sdk/core/runtime/deferred_call.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {

struct TraitsSenderState {
  DateTime LastTimeOfDispatch;
  TraitMap SentTraits;  // as the backend has last acknowledged them
  void Describe(Fields& fields);
};

// Once a day, tells the backend the traits that it does not know yet.
class TraitsSender : public ControllerWithSave<TraitsSenderState> {
 public:
  static constexpr int MAX_SEND_ATTEMPTS = 3;  // of one batch; then a fresh one is made

  TraitsSender(SdkRuntime& sdk, DeviceIdentity identity, const TraitsController& traits);
  void Initialize(backend::whirlo::TraitServiceClient client);  // once; begins the sending

 private:
  void TrySendTraits(DateTime now);
  TraitMap GetDifference() const;
  void SendBatch(const TraitMap& batch, DateTime createdAt, int attempt);

  const DeviceIdentity identity;
  const TraitsController& traits;
  DeferredCall deferredCall{sdk, true, {60}};
  std::optional<backend::whirlo::TraitServiceClient> client;
  bool sendingInProcess = false;
  Subscription checking;
};

}  // namespace lumora
