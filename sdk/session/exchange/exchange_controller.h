#pragma once
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "backend/api/coffer.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/core/runtime/deferred_call.h"

namespace lumora {

// Names one value that a player has left for another.
struct ExchangeIdentifier {
  Guid Author, Target;
  std::string Key, Group;
};

// A put has an id and a value; a delete has ids.
struct ExchangeQueueRequest {
  enum class Kind { Put, Delete } type{};
  std::optional<backend::coffer::ExchangeId> id;
  std::optional<backend::coffer::ExchangeValue> value;
  std::optional<std::vector<backend::coffer::ExchangeId>> ids;

  std::function<void()> onSuccess;  // not saved
  OnFail onFail;
  void Describe(Fields& fields);
};

struct ExchangeControllerState {
  std::vector<ExchangeQueueRequest> ExchangesQueue;
  void Describe(Fields& fields);
};

// Leaves small maps of texts for other players. Changes wait in a saved queue and go out one at a time. The caller
// hears of the first outcome only; when that is a failure of the network, the change still arrives later.
class ExchangeController : public ControllerWithSaveRoutine<ExchangeControllerState> {
 public:
  using Values = OrderedMap<std::string, backend::wire::Text>;

  ExchangeController(SdkRuntime& sdk, backend::coffer::ExchangeServiceClient client);
  void StartExchangeQueue();

  void PutToExchange(const ExchangeIdentifier& id, Values data, std::function<void()> onSuccess, OnFail onFail);
  void DeleteExchange(const std::vector<ExchangeIdentifier>& ids, std::function<void()> onSuccess, OnFail onFail);
  // At once, past the queue.
  void GetExchange(Guid target, const std::string& group,
                   std::function<void(std::vector<backend::coffer::IdentifiedExchangeValue>)> onSuccess, OnFail onFail);

 private:
  backend::coffer::ExchangeScope Scope() const;
  backend::coffer::ExchangeId GetExchangeId(const ExchangeIdentifier& id) const;
  void Enqueue(ExchangeQueueRequest request);
  void TrySend();
  void Finish(std::exception_ptr failure);

  const backend::coffer::ExchangeServiceClient client;
  DeferredCall deferredCall{sdk};
  bool queueStarted = false, isSending = false;
};

}  // namespace lumora
