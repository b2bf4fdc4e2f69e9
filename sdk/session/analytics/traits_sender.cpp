#include "sdk/session/analytics/traits_sender.h"

namespace lumora {

void TraitsSenderState::Describe(Fields& fields) {
  fields("LastTimeOfDispatch", LastTimeOfDispatch);
  fields("SentContext", SentTraits);
}

TraitsSender::TraitsSender(SdkRuntime& sdk, DeviceIdentity identity, const TraitsController& traits)
    : ControllerWithSave(sdk, {sdk.paths.User.SentTraits}), identity(std::move(identity)), traits(traits) {
  Load();
}

void TraitsSender::Initialize(backend::whirlo::TraitServiceClient given) {
  if (client) throw std::logic_error("TraitsSender already initialized.");
  client = std::move(given);
  checking = sdk.behaviour.ApplicationUpdate([this](float, DateTime now) { TrySendTraits(now); });
}

void TraitsSender::TrySendTraits(DateTime now) {
  // In both directions: a clock that was years ahead must not silence the device for years.
  if (sendingInProcess || std::chrono::abs(now - State.LastTimeOfDispatch) <= std::chrono::days(1)) return;
  if (const TraitMap batch = GetDifference(); !batch.Empty()) return SendBatch(batch, now, 1);
  State.LastTimeOfDispatch = now;
  Flush();
}

TraitMap TraitsSender::GetDifference() const {
  const Measured timer("TraitsSender.GetBatch()");
  TraitMap batch;
  for (const TraitMap* stored : {&traits.GetUserTraits(), &traits.GetSystemTraits()}) {
    for (const auto& [path, variable] : *stored) {
      const GenericVariable* sent = State.SentTraits.Find(path);
      if (variable.HasValue() && !(sent && *sent == variable)) batch[path] = variable;
    }
  }
  return batch;
}

void TraitsSender::SendBatch(const TraitMap& batch, DateTime createdAt, int attempt) {
  sendingInProcess = attempt <= MAX_SEND_ATTEMPTS;
  if (!sendingInProcess) return;

  backend::whirlo::ClientTraitData data{{identity.Type, identity.Id}};
  for (const auto& [path, variable] : batch) data.Contexts.push_back(VariableToTrait(path, variable));
  const auto retry = [=, this] { deferredCall.Call([=, this] { SendBatch(batch, createdAt, attempt + 1); }); };
  client->SendTraits(
      std::move(data),
      [=, this](const auto& answer) {
        if (answer.IsLeft()) return retry();
        State.LastTimeOfDispatch = createdAt;
        for (const auto& [path, variable] : batch) State.SentTraits[path] = variable;
        sendingInProcess = false;
        Flush();
      },
      [retry](std::exception_ptr) { retry(); });
}

}  // namespace lumora
