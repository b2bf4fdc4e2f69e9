/*
 * Feeds the same bytes to the three readers, writes whatever they accept, and then tries ForLog.
 */
#include <exception>

#include "backend/rpc/web_socket/web_socket_messages.h"

// Whatever arrives on a socket is either refused or read.
template <class Message>
static void Read(std::string_view frame) {
  try {
    Message::Read(frame).Write();
  } catch (const std::exception&) {
  }
}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t size) {
  using namespace lumora::backend;
  const std::string_view frame(reinterpret_cast<const char*>(data), size);
  Read<WebSocketPackageMessageJson>(frame);
  Read<WebSocketResponseMessageJson>(frame);
  Read<WebSocketFailureMessage>(frame);
  // Stands outside the try block: no input may make ForLog throw.
  ForLog(frame);
  return 0;
}
