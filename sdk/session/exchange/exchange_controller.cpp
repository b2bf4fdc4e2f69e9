#include "sdk/session/exchange/exchange_controller.h"

#include "backend/rpc/client_transport.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/settings/settings.h"

namespace lumora {

template <>
inline constexpr std::string_view EnumNames<ExchangeQueueRequest::Kind>[] = {"put", "delete"};

void ExchangeQueueRequest::Describe(Fields& fields) {
  fields("type", type);
  fields("id", id);
  fields("value", value);
  fields("ids", ids);
}

void ExchangeControllerState::Describe(Fields& fields) { fields("ExchangesQueue", ExchangesQueue); }

ExchangeController::ExchangeController(SdkRuntime& sdk, backend::coffer::ExchangeServiceClient client)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.ExchangesQueue}), client(std::move(client)) {
  Load({.logError = false});
  std::erase_if(State.ExchangesQueue, [](const ExchangeQueueRequest& request) {
    return request.type == ExchangeQueueRequest::Kind::Put ? !request.id || !request.value : !request.ids;
  });
}

void ExchangeController::StartExchangeQueue() {
  if (queueStarted) return QVDebug::AppFlow.LogError("ExchangeController:: Queue already started.");
  queueStarted = true;
  TrySend();
}

backend::coffer::ExchangeScope ExchangeController::Scope() const {
  return backend::coffer::ExchangeScope::SpecificApp{{sdk.Settings().AppId()}};
}

backend::coffer::ExchangeId ExchangeController::GetExchangeId(const ExchangeIdentifier& id) const {
  return {.Author = {id.Author}, .Scope = Scope(), .Id = {id.Key}, .Target = {id.Target}, .ContextId = {id.Group}};
}

void ExchangeController::PutToExchange(const ExchangeIdentifier& id, Values data, std::function<void()> onSuccess,
                                       OnFail onFail) {
  Enqueue({.type = ExchangeQueueRequest::Kind::Put,
           .id = GetExchangeId(id),
           .value = backend::coffer::ExchangeValue{std::move(data)},
           .onSuccess = std::move(onSuccess),
           .onFail = std::move(onFail)});
}

void ExchangeController::DeleteExchange(const std::vector<ExchangeIdentifier>& ids, std::function<void()> onSuccess,
                                        OnFail onFail) {
  if (ids.empty()) return SafeCallback::Call(onSuccess);
  std::vector<backend::coffer::ExchangeId> all;
  for (const ExchangeIdentifier& id : ids) all.push_back(GetExchangeId(id));
  Enqueue({.type = ExchangeQueueRequest::Kind::Delete,
           .ids = std::move(all),
           .onSuccess = std::move(onSuccess),
           .onFail = std::move(onFail)});
}

void ExchangeController::GetExchange(
    Guid target, const std::string& group,
    std::function<void(std::vector<backend::coffer::IdentifiedExchangeValue>)> onSuccess, OnFail onFail) {
  client.GetValues(
      {target}, Scope(), {group},
      [onSuccess, onFail](const auto& answer) {
        if (answer.IsRight()) return SafeCallback::Call(onSuccess, answer.GetRight());
        SafeCallback::Call(onFail, std::make_exception_ptr(GenericFailureException(answer.GetLeft())));
      },
      onFail, {}, &TransportFactory::TransportContextJwtFailOnAuth);
}

void ExchangeController::Enqueue(ExchangeQueueRequest request) {
  State.ExchangesQueue.push_back(std::move(request));
  Save();
  TrySend();
}

void ExchangeController::TrySend() {
  if (!queueStarted || isSending || State.ExchangesQueue.empty()) return;
  isSending = true;
  const auto answered = [this](const auto& answer) {
    Finish(answer.IsRight() ? nullptr : std::make_exception_ptr(GenericFailureException(answer.GetLeft())));
  };
  // Also for a token that cannot be had just now: only the service's own refusal drops a request.
  const auto failed = [this](std::exception_ptr error) {
    ExchangeQueueRequest& head = State.ExchangesQueue.front();
    head.onSuccess = nullptr;
    SafeCallback::Call(std::exchange(head.onFail, nullptr), error);
    deferredCall.Call([this] {
      isSending = false;
      TrySend();
    });
  };
  const ExchangeQueueRequest& head = State.ExchangesQueue.front();
  const auto* context = &TransportFactory::TransportContextJwtFailOnAuth;
  if (head.type == ExchangeQueueRequest::Kind::Put)
    client.SetValue(*head.id, *head.value, answered, failed, {}, context);
  else
    client.DestroyValues(*head.ids, answered, failed, {}, context);
}

void ExchangeController::Finish(std::exception_ptr failure) {
  deferredCall.Reset();
  const ExchangeQueueRequest done = std::move(State.ExchangesQueue.front());
  State.ExchangesQueue.erase(State.ExchangesQueue.begin());
  Save();
  failure ? SafeCallback::Call(done.onFail, failure) : SafeCallback::Call(done.onSuccess);
  isSending = false;
  TrySend();
}

}  // namespace lumora
