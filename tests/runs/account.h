#pragma once
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "base/event.h"
#include "tools/local_backend/local_backend.h"

namespace lumora {

class ApiController;
class Json;
class TallyholdController;
class TallyholdQueueRequestBase;

// What a player must own who changes devices, reinstalls the game and loses the server: it adds up what his games have
// given him and taken from him, and what he has paid for. It lies in the journey's folder, and goes on in each run.
//
// A change is entered when it has left the queue of its device. Until then it is noted among the files of that game,
// and goes with them.
class Account {
 public:
  using Goods = std::map<std::string, int>;  // by the items' names; what was spent is below 0

  Account(const std::filesystem::path& journey, ApiController& sdk, LocalBackend& server);
  ~Account();

  void EndRun();  // of the game, which has quit or is about to be killed

  // Which amounts at the server are not as they must be, with all that was entered about them.
  std::string Complaint() const;

 private:
  struct Change {
    std::string claim;  // under which the player's profile knows it; empty for none
    Goods goods;
    std::shared_ptr<const TallyholdQueueRequestBase> request{};  // none while it is only noted by an earlier run
  };
  struct Entry {
    std::string fate;
    Change change;
    std::string time;
  };

  void Open();
  void Look();  // right after the queue has been saved
  std::vector<Change> Queued() const;
  std::string FateOf(const Change& left);
  std::vector<LocalBackend::Call> Unanswered();
  void Enter(const std::string& fate, const Change& change) const;
  std::vector<Entry> Entries() const;
  Goods Paid() const;  // with money

  const std::filesystem::path book, notes;
  ApiController& sdk;
  LocalBackend& server;
  const TallyholdController* queue = nullptr;  // once there is one
  std::vector<Change> waiting;                 // in the queue that is on the disk
  Subscription starting, following;

  std::mutex hearing;
  std::vector<LocalBackend::Call> heard;  // by the server, of which the device's disk does not know yet
};

}  // namespace lumora
