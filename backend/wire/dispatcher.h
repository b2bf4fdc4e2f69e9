// What generated servers and push handlers need: they answer calls that arrive as a method's name and JSON text.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "backend/wire/codec.h"

namespace lumora::backend {

// Who called, as far as the server or socket that received the call knows; each has its own kind.
struct ICallContext {
  virtual ~ICallContext() = default;
};

struct DispatcherException : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// The receiving side of one service or push channel.
class IServiceDispatcher {
 public:
  virtual ~IServiceDispatcher() = default;

  // Answers with JSON text. Throws DispatcherException for an unknown method, and whatever reading the data throws.
  virtual std::string Dispatch(const ICallContext& context, std::string_view method, std::string_view data) = 0;
  virtual std::string_view GetSupportedService() const = 0;
  virtual std::vector<std::string_view> GetSupportedMethods() const = 0;
};

// Service dispatchers by the name of their service. Filled before use; then any thread may dispatch.
class Dispatcher {
 public:
  // False, and nothing changes, when the service has a dispatcher already.
  bool Register(std::shared_ptr<IServiceDispatcher> service);
  bool Unregister(std::string_view service);
  std::string Dispatch(const ICallContext& context, std::string_view service, std::string_view method,
                       std::string_view data) const;

 private:
  std::map<std::string, std::shared_ptr<IServiceDispatcher>, std::less<>> services;
};

namespace wire {

class ServiceDispatcher;

// One row of a generated method table.
struct Method {
  const char* name;
  std::string (*call)(ServiceDispatcher& server, const ICallContext& context, std::string_view data);
};

// Base of the generated servers: finds the method in the table and calls it.
class ServiceDispatcher : public IServiceDispatcher {
 public:
  std::string Dispatch(const ICallContext& context, std::string_view method, std::string_view data) override;
  std::string_view GetSupportedService() const override { return service; }
  std::vector<std::string_view> GetSupportedMethods() const override;

 protected:
  ServiceDispatcher(const char* service, std::span<const Method> methods) : service(service), methods(methods) {}

 private:
  const char* service;
  std::span<const Method> methods;
};

// The answer of a server's method as JSON; null when there is none, as from a method that is not overridden.
std::string Reply(const Type& type, const void* answer);
template <class T>
std::string Reply(const std::optional<T>& answer) {
  return Reply(*TypeOf<T>(), answer ? &*answer : nullptr);
}

}  // namespace wire
}  // namespace lumora::backend
