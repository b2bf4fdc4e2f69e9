/*
 * Turns calls from the server to a client into WebSocket messages and matches the answers to them
 * by id. Send files the callback in the pending map, Receive takes it out again and tells it the
 * outcome, and Close fails what is left. The mutex guards the map and the closed flag; callbacks
 * are called outside it, so one of them may make the next call.
 */
#include "backend/rpc/server/buzzer_transport.h"

#include <utility>

#include "backend/rpc/transport_exception.h"
#include "base/guid.h"
#include "base/log.h"

namespace lumora::backend {

void BuzzerTransport::Send(std::string_view service, std::string_view method, wire::Box request,
                           ClientTransportCallback callback, const IClientTransportContext*) {
  WebSocketPackageMessageJson message;
  message.Kind = WebSocketMessageKind::BUZZER_REQUEST;
  message.Id = Guid::New().Text();
  message.Service = service;
  message.Method = method;
  try {
    if (request) message.Data = request.ToJson();
    const std::lock_guard lock(mutex);
    if (isClosed) throw ConnectionClosedException();
    // Filed before the message goes out, since the answer may arrive on another thread while Send
    // is still at work.
    pending.emplace(*message.Id, callback);
  } catch (...) {
    return callback.Failure(std::current_exception());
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
  isClosed = true;
  // Emptied under the lock, so a late answer finds nothing and no call hears of two outcomes.
  const auto left = std::exchange(pending, {});
  lock.unlock();
  const auto error = std::make_exception_ptr(ConnectionClosedException());
  for (const auto& call : left) log::Guarded([&] { call.second.Failure(error); });
}

}  // namespace lumora::backend
