// The game's backend as a program of its own, with the controls of controls.h.
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <map>

#include "backend/local/catalogue.h"
#include "backend/local/local_backend.h"
#include "base/read_number.h"
#include "base/terminal.h"

using namespace lumora;

namespace {

constexpr const char* Usage = R"(usage: local_backend --data FOLDER [--port N] [--content FOLDER] [--store FOLDER]
       local_backend --check FOLDER

It prints its address when it is ready, and serves until it is interrupted.

--data     keeps what it knows of the players
--port     where it listens; without it, at a free one
--content  has what it offers, in place of the build's content/backend
--store    keeps what is published, in place of "datastorage" in --data
--check    only looks for mistakes in such content; the build does this
)";

int Serve(LocalBackend::Options options) {
  sigset_t ends;
  sigemptyset(&ends);
  sigaddset(&ends, SIGINT);
  sigaddset(&ends, SIGTERM);
  // Has to come before the backend starts its thread, since a new thread inherits the mask;
  // otherwise a signal could end the process there. One that comes during the start stays pending
  // until sigwait takes it.
  pthread_sigmask(SIG_BLOCK, &ends, nullptr);
  EndWithTheTerminal();

  // Copied because the options are moved away in the next line.
  const std::filesystem::path folder = options.folder;
  const LocalBackend backend(std::move(options));
  backend.Players();  // reads the data now, so that trouble with it ends the program
  std::filesystem::create_directories(backend.Store().folder / "config");  // by which "live publish" knows it
  if (access(folder.c_str(), W_OK) != 0) throw std::runtime_error(folder.string() + " cannot be written to");
  // Comes last, when all that can fail at the start has succeeded. Output to a pipe is buffered,
  // so without the flush a waiting program would not see the address.
  std::puts(backend.Address().c_str());
  std::fflush(stdout);
  int signal = 0;
  // sigwait gives 0 on success, which becomes the exit code; returning also ends the backend.
  return sigwait(&ends, &signal);
}

}  // namespace

int main(int count, char** arguments) try {
  // The catalogue is built just for what it throws, which ends in the handler below with code 1.
  if (count == 3 && std::string_view(arguments[1]) == "--check") return backend::Catalogue(arguments[2]), 0;

  // For a program at X/bin/local_backend this is X/content/backend, whatever the working
  // directory.
  const auto shipped = std::filesystem::canonical("/proc/self/exe").parent_path().parent_path() / "content/backend";
  std::map<std::string, std::string> options{{"--port", "0"}, {"--data", ""}, {"--content", shipped}, {"--store", ""}};
  // Options come in pairs. A name without a value or an unknown one shows the usage; of a repeated
  // one the last counts.
  for (int i = 1; i < count; i += 2) {
    if (i + 1 == count || !options.contains(arguments[i])) return std::fputs(Usage, stderr), 2;
    options[arguments[i]] = arguments[i + 1];
  }
  const auto port = ReadNumber<uint16_t>(options["--port"]);
  if (!port || options["--data"].empty()) return std::fputs(Usage, stderr), 2;
  return Serve({.folder = options["--data"],
                .port = *port,
                .content = options["--content"],
                .offersControls = true,
                .store = options["--store"]});
} catch (const std::exception& problem) {
  std::fprintf(stderr, "%s\n", problem.what());
  return 1;
}
