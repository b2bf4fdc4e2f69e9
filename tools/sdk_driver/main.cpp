// One device without a window, for people and for tests:
//
//   sdk_driver --data phone --backend http://127.0.0.1:8080/ init login "grant Crystal:5" inventory
#include <sys/stat.h>

#include <iostream>
#include <map>

#include "backend/rpc/http/http_client.h"
#include "base/log.h"
#include "base/program_copies.h"
#include "engine/device/claimed_folder.h"
#include "sdk/core/persistence/cryptography.h"
#include "tools/sdk_driver/driver.h"
#include "tools/sdk_driver/verb.h"

using namespace lumora;

namespace {

constexpr const char* Usage = R"(usage: sdk_driver --data FOLDER --backend ADDRESS|none [--log] ["VERB WORDS" ...]

Without verbs it reads them from its input, one a line. Each is answered with one line, once all that it has set off has
come to rest; between two verbs the device stands still. At the end it quits as the game does. The status is 1 when a
verb has failed. --log prints the SDK's log, and --help lists the verbs.
)";

// They set themselves up at their first use: once here, and not in each copy.
void LoadLibraries() {
  // The results are of no use; the calls are made for what the libraries set up on the way.
  const std::string sixteen(16, ' ');
  Cryptography{sixteen, sixteen}.Encrypt("", "");
  const backend::HttpClient client({});
}

// Returns the exit status: 0 when all went well, 1 when a verb failed, and 2 when the words were
// not understood.
int Perform(const std::vector<std::string>& words, driver::ShippedGame& game) {
  // The keys are also the list of options that take a value.
  std::map<std::string, std::string> options{{"--data", ""}, {"--backend", ""}};
  std::vector<std::string> lines;
  bool logs = false, isUnderstood = true;
  for (size_t i = 0; i < words.size(); ++i) {
    const std::string& word = words[i];
    if (word == "--help") return std::cout << Usage << driver::Help(), 0;
    if (word == "--log") {
      logs = true;
    } else if (options.contains(word) && i + 1 < words.size()) {
      options[word] = words[++i];
    } else {
      // An option that lacks its value ends up here too, and its dash gives it away: a lone
      // "--data" leads to the usage.
      isUnderstood &= !word.starts_with('-');
      lines.push_back(word);
    }
  }
  const std::string &data = options["--data"], &backend = options["--backend"];
  if (!isUnderstood || data.empty() || backend.empty()) return std::cerr << Usage, 2;

  log::SetPrinting(logs);
  // What the program creates from here on is for its own user only, so this has to come before the
  // folder is claimed and filled.
  umask(0077);
  // Declared before the phone and so released after it: the folder stays claimed until the device
  // is gone.
  const ClaimedFolder claim(data);
  driver::Driver phone(game, data, backend == "none" ? "" : backend);
  bool hasFailed = false;
  const auto perform = [&](const std::string& line) {
    const std::string answer = phone.Perform(line);
    hasFailed |= answer.starts_with(driver::Failure);
    // The flush matters to a program at the other end of a pipe, which waits for this answer
    // before it sends the next verb.
    std::cout << answer << std::endl;
  };
  for (const std::string& line : lines) perform(line);
  // The input is read only if no verb came as an argument.
  for (std::string line; lines.empty() && std::getline(std::cin, line);) perform(line);
  // A failed save outranks the verbs' results: main prints the message and returns 1.
  if (!phone.Quit()) throw std::runtime_error("Not all could be saved in " + data);
  return hasFailed;
}

}  // namespace

int main(int count, char** arguments) try {
  const std::vector<std::string> words(arguments + 1, arguments + count);
  driver::ShippedGame game;
  // Counts only as the sole argument; next to others it is an unknown option.
  if (words != std::vector<std::string>{"--copies"}) return Perform(words, game);
  LoadLibraries();
  // The libraries and the game are ready before Await, so each copy begins with them and only has
  // its own words to perform.
  ProgramCopies::End(Perform(ProgramCopies::Await(), game));
} catch (const std::exception& problem) {
  std::cerr << problem.what() << '\n';
  return 1;
}
