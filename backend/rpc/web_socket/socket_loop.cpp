/*
 * Runs a libwebsockets context on a thread of its own and lets other threads hand it work. Post
 * stores an action and wakes the service call; the library reports that as an event, on which Call
 * runs what is stored. Other events go to OnEvent of the deriving class. The mailbox opens before
 * the thread starts and closes before the context is destroyed, so no Post can wake a context that
 * is gone.
 */
#include "backend/rpc/web_socket/socket_loop.h"

#include <stdexcept>

namespace lumora::backend {
namespace {

constexpr size_t readSize = 64 * 1024;

const lws_extension extensions[] = {
    {"permessage-deflate", lws_extension_callback_pm_deflate, "permessage-deflate; client_max_window_bits"},
    {nullptr, nullptr, nullptr}};

}  // namespace

void SocketMailbox::Post(std::function<void()> action) {
  {
    const std::lock_guard lock(mutex);
    if (!context) return;
    if (thread != std::this_thread::get_id()) {
      actions.push_back(std::move(action));
      // Still under the lock, so that Close cannot come between the check of the context and its
      // use.
      return lws_cancel_service(context);
    }
  }
  // Runs without the lock, since the action may itself post.
  action();
}

void SocketMailbox::Open(lws_context* opened) {
  const std::lock_guard lock(mutex);
  context = opened;
}

void SocketMailbox::Enter() {
  const std::lock_guard lock(mutex);
  thread = std::this_thread::get_id();
}

void SocketMailbox::Close() {
  // Declared before the lock and so destroyed after its release: what the actions hold may post
  // from its destructor.
  std::vector<std::function<void()>> dropped;
  const std::lock_guard lock(mutex);
  context = nullptr;
  dropped.swap(actions);
}

void SocketMailbox::RunActions() {
  std::vector<std::function<void()>> taken;
  {
    const std::lock_guard lock(mutex);
    // Taken out first, so that other threads can post while these run; theirs wait for the next
    // wake-up.
    taken.swap(actions);
  }
  for (auto& action : taken) action();
}

void SocketLoop::Start(lws_context_creation_info info) {
  [[maybe_unused]] static const bool quiet = (lws_set_log_level(0, nullptr), true);  // what matters comes as an event
  static const lws_protocols protocols[] = {{"", &SocketLoop::Call, 0, readSize, 0, nullptr, 0},
                                            {nullptr, nullptr, 0, 0, 0, nullptr, 0}};
  info.protocols = protocols;
  info.extensions = extensions;
  info.user = this;
  info.gid = info.uid = -1;
  info.pt_serv_buf_size = readSize;
  if (info.options & LWS_SERVER_OPTION_DO_SSL_GLOBAL_INIT) {
    clientTls.reset(SSL_CTX_new(TLS_client_method()));
    info.provided_client_ssl_ctx = clientTls.get();
  }
  context = lws_create_context(&info);
  // No thread runs yet at this point, so a later Stop returns at once.
  if (!context) throw std::runtime_error("The socket loop does not start");
  mailbox->Open(context);
  thread = std::thread([this] {
    mailbox->Enter();
    while (!stopping && lws_service(context, 0) >= 0) {
    }
    mailbox->Close();
    lws_context_destroy(context);
  });
}

void SocketLoop::Stop() {
  if (!thread.joinable()) return;
  // Set on the loop's own thread, which is why a plain bool will do; posting also wakes a loop
  // that waits for events.
  mailbox->Post([this] { stopping = true; });
  // Has to happen on another thread than the loop's, which cannot join itself.
  thread.join();
}

int SocketLoop::Call(lws* socket, lws_callback_reasons event, void*, void* data, size_t length) {
  auto* loop = static_cast<SocketLoop*>(lws_context_user(lws_get_context(socket)));
  if (event != LWS_CALLBACK_EVENT_WAIT_CANCELLED) {
    return loop->OnEvent(socket, event, static_cast<char*>(data), length);
  }
  loop->mailbox->RunActions();
  return 0;
}

}  // namespace lumora::backend
