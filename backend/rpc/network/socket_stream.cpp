/*
 * Runs one connection over a libevent bufferevent, which keeps the input and output buffers and,
 * given a session, does the TLS. The loop calls Received, Sent and Ended, which pass the news to
 * the listener. After Finish they change course: input is drained, and once the output is empty
 * the sending side is shut down and the goodbye timer starts. The listener hears of the end
 * through OnEnd, either from Ended or from that timer, and destroys the stream there.
 */
#include "backend/rpc/network/socket_stream.h"

#include <event2/buffer.h>
#include <event2/bufferevent.h>
#include <event2/bufferevent_ssl.h>
#include <event2/event.h>
#include <netinet/tcp.h>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <unistd.h>

#include <stdexcept>
#include <system_error>

namespace lumora::backend {
namespace {

constexpr timeval streamPatience{60, 0};
constexpr std::chrono::seconds goodbyeTime(5);
constexpr size_t writeSize = 256 * 1024;

}  // namespace

SocketStream::SocketStream(SocketLoop& loop, int socket, ssl_st* tls, Listener& listener)
    : listener(listener), tls(tls), goodbye(loop, [this] { this->listener.OnEnd("The peer does not hang up"); }) {
  const int on = 1;
  setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof(on));
  // The first option lets the bufferevent close the socket and free the session when it is freed.
  // The second runs callbacks from the loop, not inside the call that caused them, which keeps the
  // promise made to the listener.
  constexpr int options = BEV_OPT_CLOSE_ON_FREE | BEV_OPT_DEFER_CALLBACKS;
  if (tls) {
    const auto side = SSL_is_server(tls) ? BUFFEREVENT_SSL_ACCEPTING : BUFFEREVENT_SSL_CONNECTING;
    buffers = bufferevent_openssl_socket_new(loop.Base(), socket, tls, side, options);
  } else {
    buffers = bufferevent_socket_new(loop.Base(), socket, options);
  }
  if (!buffers) {
    close(socket);
    throw std::runtime_error("The connection does not start");
  }
  bufferevent_setcb(
      buffers, [](bufferevent*, void* self) { static_cast<SocketStream*>(self)->Received(); },
      [](bufferevent*, void* self) { static_cast<SocketStream*>(self)->Sent(); },
      [](bufferevent*, short what, void* self) {
        if (!(what & (BEV_EVENT_EOF | BEV_EVENT_ERROR | BEV_EVENT_TIMEOUT))) return;
        // The direction is stripped before comparing: EOF with READING is a plain end of input,
        // EOF with ERROR is not.
        const bool isEndOfInput = (what & ~BEV_EVENT_READING) == BEV_EVENT_EOF;
        static_cast<SocketStream*>(self)->Ended(isEndOfInput, what & BEV_EVENT_TIMEOUT);
      },
      this);
  bufferevent_set_max_single_write(buffers, writeSize);
  SetPatient(false);
  bufferevent_enable(buffers, EV_READ | EV_WRITE);
}

SocketStream::~SocketStream() {
  bufferevent_disable(buffers, EV_READ | EV_WRITE);
  bufferevent_free(buffers);
}

// The input is first made contiguous. The view points into the buffer, so it holds only until Take
// or until the loop reads more.
std::string_view SocketStream::Input() const {
  evbuffer* input = bufferevent_get_input(buffers);
  const size_t size = evbuffer_get_length(input);
  return {reinterpret_cast<const char*>(evbuffer_pullup(input, -1)), size};
}

void SocketStream::Take(size_t bytes) { evbuffer_drain(bufferevent_get_input(buffers), bytes); }

void SocketStream::SetReading(bool on) {
  // While finishing, the listener can no longer stop the reading that drains the input.
  if (isFinishing || on == ((bufferevent_get_enabled(buffers) & EV_READ) != 0)) return;
  on ? bufferevent_enable(buffers, EV_READ) : bufferevent_disable(buffers, EV_READ);
}

void SocketStream::SetPatient(bool patient) {
  bufferevent_set_timeouts(buffers, patient ? nullptr : &streamPatience, &streamPatience);
}

void SocketStream::Write(std::string_view bytes) {
  if (!isFinishing && !bytes.empty()) bufferevent_write(buffers, bytes.data(), bytes.size());
}

size_t SocketStream::Unsent() const { return evbuffer_get_length(bufferevent_get_output(buffers)); }

void SocketStream::Finish() {
  if (isFinishing) return;
  SetPatient(true);
  SetReading(true);
  // Set after SetReading, which does nothing once this is true.
  isFinishing = true;
  bufferevent_trigger(buffers, EV_WRITE, BEV_TRIG_DEFER_CALLBACKS);  // if nothing waits, nothing else would tell
}

void SocketStream::ResetAtEnd() {
  const linger never{.l_onoff = 1, .l_linger = 0};
  setsockopt(bufferevent_getfd(buffers), SOL_SOCKET, SO_LINGER, &never, sizeof(never));
}

void SocketStream::Received() { isFinishing ? Take(SIZE_MAX) : listener.OnInput(); }

void SocketStream::Sent() {
  if (Unsent() > 0) return;
  listener.OnSent();
  // OnSent may have written more; then the next Sent goes on from here.
  if (!isFinishing || Unsent() > 0) return;
  if (tls) {
    SSL_shutdown(tls);
    ERR_clear_error();
  }
  shutdown(bufferevent_getfd(buffers), SHUT_WR);
  // Even without a delay the end comes from the loop, not from within this call.
  goodbye.Start(hasPeerFinished ? std::chrono::seconds(0) : goodbyeTime);
}

void SocketStream::Ended(bool isEndOfInput, bool isTimeout) {
  // Kept first, since later calls may overwrite it.
  const int error = errno;
  if (isEndOfInput && isFinishing && !tls && Unsent() > 0) {  // it may still be listening
    hasPeerFinished = true;
    return;
  }
  std::string problem = "The connection broke off";
  if (isTimeout) {
    problem = "The connection timed out";
  } else if (tls && SSL_get_verify_result(tls) != X509_V_OK) {
    problem = std::string("The certificate is refused: ") + X509_verify_cert_error_string(SSL_get_verify_result(tls));
  } else if (!isEndOfInput && error != 0 && error != EAGAIN) {
    problem = std::generic_category().message(error);
  }
  listener.OnEnd(problem);
}

}  // namespace lumora::backend
