#pragma once
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "backend/local/local_backend.h"
#include "base/event.h"
#include "sdk/economy/queue/tallyhold_request.h"
#include "tests/runs/account_book.h"

namespace lumora {

class Game;
class TallyholdController;
struct BasePlayerProfile;

// Keeps the book of a player who changes devices, reinstalls the game and loses the server: for one run of his game, in
// the folder of his journey.
//
// A change is entered once it has left the queue of its device. Until then it is noted among the files of that game,
// and goes with them.
class Account {
 public:
  Account(const std::filesystem::path& journey, Game& game, LocalBackend& server);
  ~Account();

  void EndRun();                                           // of the game, which has quit or is about to be killed
  std::string Complaint() const;                           // about what the player owns at the server; see AccountBook
  static void Bury(const std::filesystem::path& journey);  // the game whose files are about to be removed
  static void GoElsewhere(const std::filesystem::path& journey);  // to the other device

 private:
  struct Waiting {
    GoodsChange change;
    std::shared_ptr<const TallyholdQueueRequestBase> request;  // none while only an earlier run has seen it
  };

  void Open();
  void Look();  // right after the queue has been saved
  void SeeWhatShows() const;
  void FollowQueue();
  std::string FateOf(const Waiting& left);
  void EnterUnheard(const std::function<bool(const LocalBackend::Call&)>& isUnheard);
  void EnterWhatIsGivenUp() const;
  std::shared_ptr<BasePlayerProfile> PartOf(const std::string& claim) const;
  bool Counts(const std::string& claim) const;
  GoodsByName Owned() const;
  GoodsByName Bought() const;  // with money

  const AccountBook book;
  const std::filesystem::path notes;
  Game& game;
  LocalBackend& server;
  const TallyholdController* queue = nullptr;  // once there is one
  std::optional<TallyholdRequests> queued;     // when it was last on the disk
  std::vector<Waiting> waiting;                // the changes among them
  bool wasInStep = false, wereGoodsInStep = false;
  Subscription starting, following, arriving;

  std::mutex hearing;
  std::vector<LocalBackend::Call> heard;  // by the server, if only in part; the device's disk may not know yet
};

}  // namespace lumora
