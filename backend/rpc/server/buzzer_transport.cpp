#include "backend/rpc/server/buzzer_transport.h"

#include "backend/rpc/transport_exception.h"
#include "base/guid.h"

namespace lumora::backend {

void BuzzerTransport::Send(std::string_view service, std::string_view method, wire::Box request,
                           ClientTransportCallback callback, const IClientTransportContext*) {
  WebSocketPackageMessageJson message;
  message.Kind = WebSocketMessageKind::BUZZER_REQUEST;
  message.Id = Guid::New().Text();
  message.Service = service;
  message.Method = method;
  if (request) message.Data = request.ToJson();
  {
    const std::lock_guard lock(mutex);
    pending.emplace(*message.Id, std::move(callback));
  }
  socket->Send(message.Write());
}

bool BuzzerTransport::Receive(const WebSocketResponseMessageJson& answer) {
  std::unique_lock lock(mutex);
  const auto call = pending.extract(answer.Ref);
  lock.unlock();
  if (!call) return false;
  const ClientTransportCallback& callback = call.mapped();
  if (answer.Kind == WebSocketMessageKind::BUZZER_FAILURE) {
    callback.Failure(std::make_exception_ptr(TransportException(answer.Data)));
    return true;
  }
  wire::Box result;
  try {
    result = callback.Unmarshal(answer.Data);
  } catch (...) {
    callback.Failure(std::current_exception());
    return true;
  }
  callback.Success(result);
  return true;
}

void BuzzerTransport::Close() {
  std::unique_lock lock(mutex);
  const auto left = std::exchange(pending, {});
  lock.unlock();
  for (const auto& [id, callback] : left) callback.Failure(std::make_exception_ptr(ConnectionClosedException()));
}

}  // namespace lumora::backend
