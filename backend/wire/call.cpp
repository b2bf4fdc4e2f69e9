#include "backend/wire/call.h"

#include <stdexcept>

#include "backend/wire/codec.h"

namespace lumora::backend {

std::string wire::Box::ToJson() const {
  std::string json;
  Write(json, *type, value.get());
  return json;
}

wire::Box ClientTransportCallback::Unmarshal(std::string_view json) const {
  wire::Box answer{result->type, {result->life->make(), result->life->free}};
  wire::Read(json, *result->type, answer.value.get());
  return answer;
}

void ClientTransportCallback::Success(const wire::Box& answer) const {
  if (onSuccess) result->deliver(onSuccess.get(), answer.value.get());
  if (onAny) onAny();
}

void ClientTransportCallback::Failure(std::exception_ptr error) const {
  if (onFailure) onFailure(std::move(error));
  if (onAny) onAny();
}

void ServiceClient::Send(const char* service, const char* method, wire::Box request, ClientTransportCallback callback,
                         const IClientTransportContext* context) const {
  if (!Transport) throw std::logic_error(std::string("No transport for ") + service + '/' + method);
  Transport->Send(service, method, std::move(request), std::move(callback), context);
}

}  // namespace lumora::backend
