/*
 * Carries one connection through its HTTP requests and, after an upgrade, its WebSocket messages.
 * OnInput feeds the reader, Serve has the handler work out an answer on the pool or in place, and
 * the mailbox brings it back to the thread of the server, where Answer writes it and OnSent opens
 * the way for the next request. Once there is a channel, it takes the further input. End drops
 * channel and stream, and work that comes late finds them null and does nothing.
 */
#include "backend/rpc/server/web_peer.h"

#include "backend/rpc/transport_exception.h"
#include "backend/rpc/web_socket/web_socket_handshake.h"
#include "base/log.h"
#include "base/thread_pool.h"

namespace lumora::backend {
namespace {

constexpr size_t maxUnsent = 1 << 20;  // with more than this waiting for it, a WebSocket's calls have to wait, too

WebRequest RequestOf(HttpMessage&& message) {
  return {.method = std::move(message.method),
          .path = std::move(message.path),
          .query = std::move(message.query),
          .headers = std::move(message.headers),
          .body = std::move(message.body)};
}

WebAnswer AnswerOf(const WebHandlers& handlers, const WebRequest& request) {
  if (!handlers.onRequest) return {.status = 404};
  try {
    return handlers.onRequest(request);
  } catch (...) {
    return {.status = 500, .body = MessageOf(std::current_exception()), .type = "text/plain"};
  }
}

std::string AnswerText(const WebAnswer& answer, bool keepsConnection, bool isHeadOnly = false) {
  std::string text = "HTTP/1.1 " + std::to_string(answer.status) + " \r\nContent-Type: " + answer.type + "\r\n";
  for (const auto& [name, value] : answer.headers) text += name + ": " + value + "\r\n";
  if (!keepsConnection) text += "Connection: close\r\n";
  if (answer.status == 204 || answer.status == 304) return text + "\r\n";  // these never have a body
  text += "Content-Length: " + std::to_string(answer.body.size()) + "\r\n\r\n";
  if (!isHeadOnly) text += answer.body;
  return text;
}

}  // namespace

WebPeer::WebPeer(const Server& server, int socket, ssl_st* tls)
    : server(server), mailbox(server.loop.mailbox), stream(new SocketStream(server.loop, socket, tls, *this)) {}

void WebPeer::Send(std::string text) {
  // Stream and channel belong to the thread of the server. The shared pointer keeps the peer alive
  // until the work is done.
  mailbox->Post([self = shared_from_this(), text = std::move(text)] {
    if (self->channel) self->channel->Send(text);
  });
}

void WebPeer::Close(int status) {
  // Set at once, on the caller's thread, so that received messages and requests still waiting for
  // a thread are dropped even before the close itself is carried out.
  isClosing = true;
  mailbox->Post([self = shared_from_this(), status] {
    if (self->channel) self->channel->Close(status);
  });
}

void WebPeer::End() {
  // The server's map may hold the last pointer to this peer, and forget erases it there.
  const auto self = shared_from_this();
  const bool wasWebSocket = channel != nullptr;
  // The channel works on the stream and so has to go first. As it is gone before onDisconnect is
  // called, a Send from there does nothing.
  channel = nullptr;
  stream = nullptr;
  late = nullptr;
  if (wasWebSocket && server.handlers.onDisconnect) Guard([&] { server.handlers.onDisconnect(*this); });
  server.forget(*this);
}

void WebPeer::OnInput() {
  if (!channel) ReadRequest();
  // Asked anew, not with an else: ReadRequest may just have made the channel, and frames may
  // already lie behind the handshake.
  if (channel) {
    channel->Read();
    // A peer that does not take what it is sent is not read from while more than 1 MB waits for
    // it; OnSent turns the reading on again.
    stream->SetReading(stream->Unsent() <= maxUnsent);
  }
  if (Unfinished() > 0) server.limit();
}

void WebPeer::RefuseUnfinished() { channel ? channel->Close(CloseStatus::tooLarge) : Refuse(413); }

void WebPeer::OnSent() {
  // While a request is being served, what has gone out can be the "100 Continue" before it.
  // Reading on now would take the next request too early.
  if (step == Step::Serving || step == Step::Leaving) return;
  step = Step::Reading;
  stream->SetReading(true);
  OnInput();
}

// ---- HTTP

void WebPeer::ReadRequest() {
  std::string_view input = stream->Input();
  const size_t size = input.size();
  if (step != Step::Reading || size == 0) return;
  const HttpReader::Result result = requests.Read(input);
  // Read cuts what it has used off the view: of 120 bytes with 40 left, 80 are taken, and the 40
  // stay for the next round.
  stream->Take(size - input.size());
  switch (result) {
    case HttpReader::Result::Incomplete:
      return;
    case HttpReader::Result::Waiting:
      return stream->Write("HTTP/1.1 100 Continue\r\n\r\n");
    case HttpReader::Result::Refused:
      return Refuse(requests.Refusal());
    case HttpReader::Result::Complete:
      HttpMessage message = requests.Take();
      return message.wantsWebSocket ? Upgrade(std::move(message)) : Serve(std::move(message));
  }
}

void WebPeer::Serve(HttpMessage message) {
  step = Step::Serving;
  stream->SetReading(false);
  const bool keeps = message.keepsConnection;
  auto work = [self = shared_from_this(), keeps, request = RequestOf(std::move(message))] {
    if (self->isClosing) return;  // the server has stopped while this waited for a thread
    const WebAnswer answer = AnswerOf(self->server.handlers, request);
    std::string text = AnswerText(answer, keeps, request.method == "HEAD");
    self->mailbox->Post([self, keeps, text = std::move(text), delivery = answer.delivery, delay = answer.delay] {
      // The connection may have ended while the handler was at work.
      if (!self->stream) return;
      if (delivery == WebAnswer::Delivery::Whole && delay.count() == 0) return self->Answer(text, keeps);
      self->late = std::make_unique<SocketTimer>(self->server.loop, [=] { self->Deliver(text, delivery, keeps); });
      self->late->Start(delay);
    });
  };
  server.pool ? server.pool->Run(std::move(work)) : work();
}

void WebPeer::Deliver(const std::string& text, WebAnswer::Delivery delivery, bool keepsConnection) {
  late = nullptr;
  switch (delivery) {
    case WebAnswer::Delivery::Whole:
      return Answer(text, keepsConnection);
    case WebAnswer::Delivery::HalfBody:
      // The head goes out whole: with a head of 100 and a body of 40 bytes, (100 + 140) / 2 = 120,
      // so 20 bytes of the body follow while Content-Length still says 40.
      return Answer(text.substr(0, (text.find("\r\n\r\n") + 4 + text.size()) / 2), false);
    case WebAnswer::Delivery::Reset:
      stream->ResetAtEnd();
      return End();
    case WebAnswer::Delivery::Never:
      return stream->SetReading(true);  // to notice when the peer gives up
  }
}

void WebPeer::Answer(const std::string& text, bool keepsConnection) {
  if (!stream) return;
  stream->Write(text);
  // From Answering, OnSent goes back to Reading; from Leaving there is no way back.
  step = keepsConnection ? Step::Answering : Step::Leaving;
  if (!keepsConnection) stream->Finish();
}

void WebPeer::Refuse(int status, HttpHeaders headers) {
  requests.Take();  // the peer may take its time to hang up
  Answer(AnswerText({.status = status, .type = "text/plain", .headers = std::move(headers)}, false), false);
}

// ---- WebSocket

void WebPeer::Upgrade(HttpMessage message) {
  const WebHandlers& handlers = server.handlers;
  if (!handlers.onConnect) return Refuse(404);
  const auto handshake = ServerHandshake::For(message);
  if (!handshake) return Refuse(400, {{"Sec-WebSocket-Version", "13"}});
  stream->Write(handshake->answer);

  const auto deliver = [this, &handlers](const std::string& text, bool binary) {
    if (handlers.onMessage && !isClosing) Guard([&] { handlers.onMessage(*this, text, binary); });
  };
  const auto ping = [this, &handlers] {
    if (handlers.onPing) Guard([&] { handlers.onPing(*this); });
  };
  channel = std::make_unique<WebSocketChannel>(*stream, WebSocketChannel::Side::Server, handshake->compression,
                                               WebSocketChannel::Handlers{.onMessage = deliver, .onPing = ping});
  // Called once the channel exists, so that what the handler sends finds it and goes out behind
  // the handshake.
  Guard([&] { handlers.onConnect(shared_from_this(), RequestOf(std::move(message))); });
}

void WebPeer::Guard(const std::function<void()>& handler) {
  try {
    handler();
  } catch (...) {
    Close(CloseStatus::internalError);
    const std::string problem = MessageOf(std::current_exception());
    log::Guarded(
        [&] { server.handlers.onError ? server.handlers.onError(problem) : log::Error("WebServer: " + problem); });
  }
}

}  // namespace lumora::backend
