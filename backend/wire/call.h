// What generated service clients need: they turn a method into one Send of a transport (backend/rpc has those).
#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "backend/wire/type.h"

namespace lumora::backend {

// Options of one call; each transport knows its own kind. They are read before Send returns.
struct IClientTransportContext {
  virtual ~IClientTransportContext() = default;
};

template <class T>
using OnSuccess = std::function<void(T)>;
using OnFailure = std::function<void(std::exception_ptr)>;
using OnAny = std::function<void()>;

namespace wire {

// How the result of a call is made, handed to the caller's handler, and dropped; one constant table for each type.
struct ResultType {
  const Type* type;
  const Life* life;
  void* (*keep)(void* onSuccess);  // moves the handler to the heap; null when there is none
  void (*deliver)(const void* onSuccess, void* value);
  void (*drop)(void* onSuccess);
};

template <class T>
inline constexpr ResultType resultOf{TypeOf<T>(), &lifeOf<T>,
                                     [](void* handler) -> void* {
                                       auto& onSuccess = *static_cast<OnSuccess<T>*>(handler);
                                       return onSuccess ? new OnSuccess<T>(std::move(onSuccess)) : nullptr;
                                     },
                                     [](const void* handler, void* value) {
                                       (*static_cast<const OnSuccess<T>*>(handler))(std::move(*static_cast<T*>(value)));
                                     },
                                     [](void* handler) { delete static_cast<OnSuccess<T>*>(handler); }};

// A value together with its type. Empty when there is none, as the request of a method without arguments.
struct Box {
  Box() = default;
  Box(const Type* type, std::shared_ptr<void> value) : type(type), value(std::move(value)) {}
  Box(const Type* type, void* value, void (*free)(void*));
  template <class R>
  explicit Box(R* record) : Box(&R::wireType, record, lifeOf<R>.free) {}

  explicit operator bool() const { return type; }
  std::string ToJson() const;

  const Type* type = nullptr;
  std::shared_ptr<void> value;
};

}  // namespace wire

// Who wants to hear about a call. The transport calls exactly one of Success and Failure; onAny runs after either.
class ClientTransportCallback {
 public:
  template <class T>
  ClientTransportCallback(OnSuccess<T> success, OnFailure failure = {}, OnAny any = {})
      : ClientTransportCallback(wire::resultOf<T>, &success, failure, any) {}
  ClientTransportCallback(const wire::ResultType& result, void* success, OnFailure& failure, OnAny& any);

  // Reads an answer into the result type; throws when it cannot be read. Runs on any thread.
  wire::Box Unmarshal(std::string_view json) const;

  void Success(const wire::Box& answer) const;
  void Failure(std::exception_ptr error) const;

 private:
  const wire::ResultType* result;
  std::shared_ptr<void> onSuccess;
  OnFailure onFailure;
  OnAny onAny;
};

// The road to one backend host.
class IClientTransport {
 public:
  virtual ~IClientTransport() = default;

  // Returns at once; the outcome reaches the callback. A request without value has no body.
  virtual void Send(std::string_view service, std::string_view method, wire::Box request,
                    ClientTransportCallback callback, const IClientTransportContext* context) = 0;
};

// Base of every generated client.
class ServiceClient {
 public:
  explicit ServiceClient(std::shared_ptr<IClientTransport> transport = nullptr) : Transport(std::move(transport)) {}

  // Replaces the transport by a plain HTTP one, which waits for each answer if blocking. The time-out is in seconds.
  void SetHTTPTransport(const std::string& endpoint, bool blocking = false, int timeout = 60);

  // A call without a transport throws and runs no handler.
  std::shared_ptr<IClientTransport> Transport;

 protected:
  // Takes the handlers out of their places.
  void Send(const char* service, const char* method, const wire::Box& request, const wire::ResultType& result,
            void* onSuccess, OnFailure& onFailure, OnAny& onAny, const IClientTransportContext* context) const;
};

}  // namespace lumora::backend
