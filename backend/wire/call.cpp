/*
 * Carries a call from a generated client to its transport and the outcome back to the caller's
 * handlers, without knowing the result's C++ type. Send packs the handlers into a callback; a
 * transport then has Unmarshal read the answer and passes it to Success, or an error to Failure.
 * The functions in ResultType do what needs the type.
 */
#include "backend/wire/call.h"

#include <stdexcept>

#include "backend/wire/codec.h"

namespace lumora::backend {

wire::Box::Box(const Type* type, void* value, void (*free)(void*)) : type(type), value(value, free) {}

std::string wire::Box::ToJson() const {
  std::string json;
  Write(json, *type, value.get());
  return json;
}

ClientTransportCallback::ClientTransportCallback(const wire::ResultType& result, void* success, OnFailure& failure,
                                                 OnAny& any)
    : result(&result),
      onSuccess(result.keep(success), result.drop),
      onFailure(std::move(failure)),
      onAny(std::move(any)) {}

wire::Box ClientTransportCallback::Unmarshal(std::string_view json) const {
  wire::Box answer(result->type, result->life->make(), result->life->free);
  wire::Read(json, *result->type, answer.value.get());
  return answer;
}

void ClientTransportCallback::Success(const wire::Box& answer) const {
  // deliver moves the value out of the box, so whoever needs the answer has to read it before
  // this.
  if (onSuccess) result->deliver(onSuccess.get(), answer.value.get());
  if (onAny) onAny();
}

void ClientTransportCallback::Failure(std::exception_ptr error) const {
  if (onFailure) onFailure(std::move(error));
  if (onAny) onAny();
}

void ServiceClient::Send(const char* service, const char* method, const wire::Box& request,
                         const wire::ResultType& result, void* onSuccess, OnFailure& onFailure, OnAny& onAny,
                         const IClientTransportContext* context) const {
  // Thrown before the callback is built, so the handlers are still in the caller's places.
  if (!Transport) throw std::logic_error(std::string("No transport for ") + service + '/' + method);
  Transport->Send(service, method, request, ClientTransportCallback(result, onSuccess, onFailure, onAny), context);
}

}  // namespace lumora::backend
