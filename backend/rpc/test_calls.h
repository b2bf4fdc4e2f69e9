#pragma once
#include <gtest/gtest.h>

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/rpc/main_thread.h"
#include "backend/rpc/server/server_context.h"
#include "backend/rpc/transport_exception.h"
#include "backend/rpc/web_socket/web_socket_transport.h"
#include "backend/wire/generated.h"

// What the tests of transports and servers share.
namespace lumora::backend {

// A service as small as possible: it adds numbers, tells who calls, or fails.
class CounterService : public IServiceDispatcher {
 public:
  std::string Dispatch(const ICallContext& context, std::string_view method, std::string_view data) override {
    if (method == "add") {
      int32_t sum = 0;
      for (const int32_t number : FromJson<std::vector<int32_t>>(data)) sum += number;
      return ToJson(sum);
    }
    if (method == "caller") {
      const auto* known = dynamic_cast<const ServerContext*>(&context);
      return ToJson(std::vector<std::string>{known && known->System.Auth ? known->System.Auth->ToValue() : "nobody"});
    }
    throw DispatcherException("No " + std::string(method));
  }
  std::string_view GetSupportedService() const override { return "CounterService"; }
  std::vector<std::string_view> GetSupportedMethods() const override { return {"add", "caller"}; }
};

// Hears the outcome of one call.
template <class T>
struct Outcome {
  std::optional<T> result;
  std::exception_ptr error;
  int ended = 0;

  operator ClientTransportCallback() {
    return ClientTransportCallback(
        OnSuccess<T>([this](T value) { result = std::move(value); }),
        [this](std::exception_ptr problem) { error = std::move(problem); }, [this] { ++ended; });
  }
  bool Wait(MainThreadQueue& queue) {
    return queue.RunUntil([this] { return ended > 0; }) && ended == 1 && result.has_value() != (error != nullptr);
  }
  // The error as the type it should have; null for another one.
  template <class E>
  std::optional<E> Error() const {
    try {
      if (error) std::rethrow_exception(error);
    } catch (const E& problem) {
      if (typeid(problem) == typeid(E)) return problem;
    } catch (...) {
    }
    return std::nullopt;
  }
};

// For sockets whose requests never time out.
struct StoppedTimer : ITimer {
  void Start() override {}
  void Stop() override {}
};

using Numbers = std::vector<int32_t>;
inline wire::Box Boxed(Numbers numbers) {
  return {wire::TypeOf<Numbers>(), std::make_shared<Numbers>(std::move(numbers))};
}

}  // namespace lumora::backend
