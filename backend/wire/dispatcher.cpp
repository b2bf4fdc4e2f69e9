/*
 * Routes a call in two steps: the service's name finds a dispatcher in the map, then the method's
 * name finds a row in that dispatcher's table, whose function takes the JSON text and gives back
 * the answer. A name that is missing at either step ends in a DispatcherException.
 */
#include "backend/wire/dispatcher.h"

namespace lumora::backend {

bool Dispatcher::Register(std::shared_ptr<IServiceDispatcher> service) {
  // Copied out first, because the next line moves from service.
  const std::string name(service->GetSupportedService());
  return services.try_emplace(name, std::move(service)).second;
}

bool Dispatcher::Unregister(std::string_view service) {
  const auto found = services.find(service);
  if (found == services.end()) return false;
  services.erase(found);
  return true;
}

std::string Dispatcher::Dispatch(const ICallContext& context, std::string_view service, std::string_view method,
                                 std::string_view data) const {
  const auto found = services.find(service);
  if (found == services.end()) {
    throw DispatcherException("Service " + std::string(service) + " is not registered with the dispatcher.");
  }
  const std::shared_ptr<IServiceDispatcher> kept = found->second;  // it may unregister itself, or drop us
  return kept->Dispatch(context, method, data);
}

std::string wire::ServiceDispatcher::Dispatch(const ICallContext& context, std::string_view method,
                                              std::string_view data) {
  // Names must match exactly, and the first matching row wins.
  for (const Method& known : methods) {
    if (method == known.name) return known.call(*this, context, data);
  }
  throw DispatcherException("Method " + std::string(method) + " is not supported by " + service + "Dispatcher.");
}

std::vector<std::string_view> wire::ServiceDispatcher::GetSupportedMethods() const {
  std::vector<std::string_view> names;
  for (const Method& method : methods) names.push_back(method.name);
  return names;
}

std::string wire::Reply(const Type& type, const void* answer) {
  // Write needs a value to read from, so the null that the optional overload passes for no answer
  // stops here.
  if (!answer) return "null";
  std::string json;
  Write(json, type, answer);
  return json;
}

}  // namespace lumora::backend
