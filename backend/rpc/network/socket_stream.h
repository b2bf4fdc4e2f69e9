#pragma once
#include <string>
#include <string_view>

#include "backend/rpc/network/socket_loop.h"

struct bufferevent;
struct ssl_st;

namespace lumora::backend {

// The bytes of one connection, plain or in TLS. Used on the thread of its loop only; no call blocks. A peer that takes
// nothing of what waits for it for a minute is given up.
class SocketStream {
 public:
  // Called by the loop, never from within a call to the stream.
  class Listener {
   public:
    virtual void OnInput() = 0;                          // may destroy the stream
    virtual void OnSent() = 0;                           // nothing waits any more; must not destroy it
    virtual void OnEnd(const std::string& problem) = 0;  // must destroy it

   protected:
    ~Listener() = default;
  };

  // Takes over a socket that does not block, connected or on its way, and the session if there is one.
  SocketStream(SocketLoop& loop, int socket, ssl_st* tls, Listener& listener);
  ~SocketStream();
  SocketStream(const SocketStream&) = delete;
  SocketStream& operator=(const SocketStream&) = delete;

  std::string_view Input() const;  // what came and was not taken yet; empty when nothing is left
  void Take(size_t bytes);
  void SetReading(bool on);       // while off, the peer has to wait
  void SetPatient(bool patient);  // unless it is, it gives up a peer that says nothing for a minute

  void Write(std::string_view bytes);
  size_t Unsent() const;

  // Sends what waits and says goodbye; the end comes when the peer has hung up, or some seconds later. Meanwhile input
  // is thrown away: a socket that is closed with unread bytes would take back what it sent last.
  void Finish();
  void ResetAtEnd();  // when the stream is destroyed, the peer sees a broken connection instead of its end

 private:
  void Received();
  void Sent();
  void Ended(bool isEndOfInput, bool isTimeout);

  Listener& listener;
  ssl_st* const tls;
  bufferevent* buffers = nullptr;
  SocketTimer goodbye;
  bool isFinishing = false, hasPeerFinished = false;
};

}  // namespace lumora::backend
