#pragma once
#include <sys/mman.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

namespace lumora {

// For programs that tests start hundreds of times. To load one takes longer than what it then does, so `program
// --copies` is loaded once, and each start is a copy of it.
class ProgramCopies {
 public:
  // The test's side: the new process, which is a child of the test if that is a "subreaper"; 0 when there is none. All
  // it reads and writes goes over `stream`.
  static pid_t Start(int orders, const std::vector<std::string>& arguments, int stream) {
    std::string text;
    for (const std::string& argument : arguments) text += argument + '\0';
    Message message(text.data(), text.size());
    std::memcpy(message.AddStream(), &stream, sizeof stream);
    pid_t copy = 0;
    const bool isDone = sendmsg(orders, &message.head, MSG_NOSIGNAL) > 0 && read(orders, &copy, sizeof copy) > 0;
    return isDone ? copy : 0;
  }

  // The program's side, before it has any threads. Returns in each copy, with its arguments. The address sanitizer
  // would take the end of who borrows this stack for its own.
  [[gnu::no_sanitize_address]] static std::vector<std::string> Await() {
    void* const shared = mmap(nullptr, sizeof(pid_t), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    pid_t& copy = *static_cast<pid_t*>(shared);
    for (;;) {
      char text[4096];
      Message message(text, sizeof text);
      void* const place = message.AddStream();
      const ssize_t size = recvmsg(STDIN_FILENO, &message.head, 0);
      if (size <= 0) _exit(0);
      int stream = 0;
      std::memcpy(&stream, place, sizeof stream);
      copy = 0;
      // Who stands between them ends at once, so the copy becomes a child of the test. It needs no memory of its own.
      if (vfork() == 0) {
        const pid_t id = fork();
        if (id == 0) return Become(stream, {text, static_cast<size_t>(size)});
        copy = id;
        _exit(0);
      }
      close(stream);
      wait(nullptr);
      if (write(STDOUT_FILENO, &copy, sizeof copy) < 0) _exit(0);
    }
  }
  // Of a copy: it need not take apart what it shares, unless there is a search for leaks.
  [[noreturn]] static void End(int status) {
#ifdef __SANITIZE_ADDRESS__
    std::exit(status);
#else
    std::fflush(nullptr);
    std::quick_exit(status);
#endif
  }

 private:
  // Some bytes, and a file that the other process gets, too.
  struct Message {
    Message(char* bytes, size_t size) : part{bytes, size} {}
    void* AddStream() {
      head.msg_control = control;
      head.msg_controllen = sizeof control;
      cmsghdr* const file = CMSG_FIRSTHDR(&head);
      *file = {.cmsg_len = CMSG_LEN(sizeof(int)), .cmsg_level = SOL_SOCKET, .cmsg_type = SCM_RIGHTS};
      return CMSG_DATA(file);
    }
    iovec part;
    msghdr head{.msg_iov = &part, .msg_iovlen = 1};
    alignas(cmsghdr) char control[CMSG_SPACE(sizeof(int))] = {};
  };

  static std::vector<std::string> Become(int stream, const std::string& text) {
    for (const int end : {STDIN_FILENO, STDOUT_FILENO}) dup2(stream, end);
    close(stream);
    std::vector<std::string> arguments;
    for (size_t at = 0; at < text.size(); at += arguments.back().size() + 1) arguments.emplace_back(&text[at]);
    return arguments;
  }
};

}  // namespace lumora
