#pragma once
#include <spawn.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/program_copies.h"

namespace lumora {

// For tests: one of our programs, which lie beside the test's own, with a line to its input and output. It is spawned,
// not forked, so the test may have threads. It is killed when this ends.
class TestProgram {
 public:
  enum class Start { Loaded, Copied };  // the second is quicker, for those that know program_copies.h

  TestProgram(const std::string& name, const std::vector<std::string>& arguments, Start start = Start::Loaded) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) throw std::runtime_error("No line to " + name);
    line = ends[0];
    id = start == Start::Loaded ? Load(name, arguments, ends[1]) : Copy(name, arguments, ends[1]);
    close(ends[1]);
    if (id <= 0) throw std::runtime_error("Cannot start " + name);
  }
  ~TestProgram() {
    Kill();
    Wait();
    close(line);
  }
  TestProgram(const TestProgram&) = delete;

  void WriteLine(const std::string& text) const { send(line, (text + '\n').c_str(), text.size() + 1, MSG_NOSIGNAL); }
  // Nothing when the program has ended.
  std::optional<std::string> ReadLine() const {
    std::string text;
    for (char letter; read(line, &letter, 1) == 1; text += letter)
      if (letter == '\n') return text;
    return std::nullopt;
  }

  // From any thread, but not during Wait.
  void Kill() const {
    if (!status) kill(id, SIGKILL);
  }
  // Ends its input, and waits for its end. Answers with its exit code, or with minus the signal that has killed it.
  int Wait() {
    shutdown(line, SHUT_WR);
    if (!status) waitpid(id, &status.emplace(), 0);
    return WIFEXITED(*status) ? WEXITSTATUS(*status) : -WTERMSIG(*status);
  }

 private:
  static pid_t Load(const std::string& name, const std::vector<std::string>& arguments, int stream) {
    const std::string program = std::filesystem::canonical("/proc/self/exe").replace_filename(name);
    std::vector<const char*> words{program.c_str()};
    for (const std::string& argument : arguments) words.push_back(argument.c_str());
    words.push_back(nullptr);
    std::vector<char*> settings;
    for (char** setting = environ; *setting; ++setting) settings.push_back(*setting);
    // What is looked up in libraries is so once, and not in each copy.
    static char lookUpFirst[] = "LD_BIND_NOW=1";
    if (arguments == std::vector<std::string>{"--copies"}) settings.push_back(lookUpFirst);
    settings.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    for (const int end : {STDIN_FILENO, STDOUT_FILENO}) posix_spawn_file_actions_adddup2(&files, stream, end);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    pid_t id = 0;
    const int error = posix_spawn(&id, words[0], &files, nullptr, const_cast<char**>(words.data()), settings.data());
    posix_spawn_file_actions_destroy(&files);
    return error == 0 ? id : 0;
  }
  static pid_t Copy(const std::string& name, const std::vector<std::string>& arguments, int stream) {
    static std::mutex mutex;
    static std::map<std::string, TestProgram> originals;
    const std::lock_guard lock(mutex);
    prctl(PR_SET_CHILD_SUBREAPER, 1);
    const auto& original = originals.try_emplace(name, name, std::vector<std::string>{"--copies"}).first->second;
    return ProgramCopies::Start(original.line, arguments, stream);
  }

  pid_t id = 0;
  int line = -1;
  std::optional<int> status;
};

}  // namespace lumora
