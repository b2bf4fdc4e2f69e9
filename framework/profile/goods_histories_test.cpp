// One player with up to three devices, whose histories are played at random. HISTORIES=1000 in the environment plays so
// many, and GTEST_TOTAL_SHARDS=8 with GTEST_SHARD_INDEX=0 to 7 divides them among eight processes.
// HISTORY="phone level kill7 buy pause" plays only that one.
#include <cstdlib>
#include <deque>
#include <set>

#include "backend/rpc/server/request_processor.h"
#include "base/random.h"
#include "framework/profile/testing.h"
#include "sdk/economy/payments/qv_payments.h"

namespace lumora {
namespace {

using namespace std::string_literals;
using Words = std::vector<std::string>;

//   phone, tablet, laptop    who plays from here on
//   level, mission3, gift2   wins the next level; plays a mission, of which the eighth comes again; takes a day's gift
//   buy                      spends a coin for nothing that the profile counts
//   pay                      buys fifty crystals for money
//   unsure, unpaid           the server cannot check the next payment yet; its answer is lost
//   frame, pause             lets a frame pass, or a second
//   hide, show               another window covers the game; it is in front again
//   kill7                    lets the device write or send seven more things, whatever is played, and kills it then
//   kill, quit, reinstall    end it as soon as no call is under way; after each end the next word starts it again
//   forget                   kills, and its last known state of the server is lost
//   keep, restore            keeps a backup of the device's data; goes on from there
//   transfer                 the laptop gets the data of this device, which stays in use
//   tunnel, light            the server is away, and there again
//   lost, refused, away      the next save: its answer is lost; the server refuses it; it does not arrive
//   cut                      wins the next level, but the request for its goods is cut off
//   deaf                     likewise, but only the answer is lost
//   unheard                  starts anew; then deaf, if another device still owes goods
//   full, room               the phone's disk takes nothing more, if it is alone; there is some again
//   closed, open             the economy is away, but not the rest of the server; it is there again
//   rest                     lets the device get into step with the server, and puts it away
//   archive, revert          keeps a backup of the server; that comes back from it

// Words by which the phone's data meets some that knows less, or something else.
bool BringsOtherData(const std::string& word) {
  static const std::set<std::string> all{"tablet", "laptop", "reinstall", "forget", "restore", "transfer", "revert"};
  return all.contains(word);
}

// Of a device, from its start to its end.
struct DeviceRun {
  std::optional<int> thingsLeft;  // to write or send, before it is killed
  bool isDead = false;            // nothing that it writes or sends gets anywhere
  int callsUnderWay = 0;
  bool isUnsure = false;  // it is written that a change of goods is sent, and not yet what became of it
};

struct History : testing::Test {
  using Fault = LocalBackend::Fault;
  struct Owned {
    explicit Owned(const std::string& server) : device(server) {}
    TestDevice device;
    TestFolder backup;
    std::optional<DeviceRun> run;  // while it is on
  };
  struct Death {};

  // The server hears a call at once, and the device the answer in one of the next frames. So the words alone tell how a
  // history goes, and who starts again after a kill finds a server that has done all that had reached it.
  struct Network : backend::IRequestProcessor {
    Network(History& history, Owned& owner) : history(history), owner(owner) {}
    void ProcessRequest(backend::RequestProcessorInput input, Callback callback) override {
      owner.run->isUnsure |= input.Url.find("InventoryService") != std::string::npos;
      if (!history.Survives(*owner.run)) return;
      const auto atOnce = [](const auto& work) { work(); };
      backend::RequestProcessorOutput answer;
      backend::HttpWebRequestProcessor(atOnce, atOnce).ProcessRequest(input, [&](const auto& got) { answer = got; });
      ++owner.run->callsUnderWay;
      owner.device.Use().routiner.StartGlobalRoutine([=, this, frames = 1 + ++calls % 3]() -> Routine {
        for (int left = frames; left > 0; --left) co_await NextFrame();
        --owner.run->callsUnderWay;
        callback(answer);
      });
    }
    bool WaitsForFrames() const override { return true; }

    History& history;
    Owned& owner;
    int calls = 0;
  };

  explicit History(const Words& words) : words(words), isAlone(std::ranges::none_of(words, BringsOtherData)) {
    for (size_t i = 0; i < std::size(Names); ++i) {
      Owned& one = devices.emplace_back(server->Address());
      one.device.device.store = devices.front().device.device.store;  // so all sign up as one player
      one.device.makeProfile = std::ref(makeProfile);
      one.device.setup.aroundWrite = [&](const auto& file, const auto& write) {
        if (!Survives(*one.run)) return true;
        const bool isWritten = !isFull && write();
        if (isWritten && !one.run->isDead && file.filename() == "tallyHoldQueue.qv") {
          saved = done;
          one.run->isUnsure &= one.run->callsUnderWay > 0;
        }
        return isWritten;
      };
    }
    current = &devices.front();
  }
  void TestBody() override {}

  std::string Complaint() {
    for (const std::string& word : words) {
      try {
        Tell(word);
      } catch (const Death&) {
        Kill();
        if (word == "rest") Tell(word);
      }
      if (isAlone && current->run) Look();
      if (!complaint.empty()) return complaint;
    }
    // Once the server is there and everybody has rested.
    for (const bool isLast : {false, true}) {
      for (Owned& one : devices) {
        current = &one;
        if (one.run) {
          one.run->thingsLeft.reset();
          TurnOff("quit");
        }
        TurnOn();
        if (!GetIntoStep()) complaint += "Waits for ever. ";
        if (isLast) Look(true);
      }
    }
    return complaint;
  }

 private:
  static constexpr std::string_view Names[] = {"phone", "tablet", "laptop"};

  void Tell(std::string word) {
    if (const auto name = std::ranges::find(Names, word); name != std::end(Names)) {
      current = &devices[name - Names];
      return TurnOn();
    }
    const char* const save = "CofferUpdateService/update";
    if (word == "lost") return server->FailNext(save, Fault::Reset().AfterActing());
    if (word == "refused") return server->FailNext(save, Fault::Failure());
    const char* const payment = "PaymentService/purchase";
    if (word == "unpaid") return server->FailNext(payment, Fault::Reset().AfterActing());
    if (word == "unsure")
      return server->FailNext(payment, Fault::Body(R"({"PurchaseFailure": {"UnknownPaymentFailure": {}}})"));
    if (word == "away") return server->FailNext(save, Fault::Reset());
    if (word == "closed" || word == "open") return server->SetHostAway("tallyhold", word == "closed");
    if (word == "light") return server->ComeBack();
    if (word == "archive") return server.KeepBackup();
    if (word == "revert") return server.Revert();
    if (word == "tunnel") return server->GoDown();
    if (word == "hide" || word == "show") {
      if (!current->run) return;
      current->device.Use().world.SetFocus(word == "show");
      return Step();
    }
    TurnOn();
    if (word == "cut" || word == "deaf") {
      server->FailNext("InventoryService/grant", word == "cut" ? Fault::Reset() : Fault::Reset().AfterActing());
      word = "level";
    }
    if (word == "full" || word == "room") return (void)(isFull = isAlone && word == "full");
    if (word == "unheard") return Unheard();
    if (word == "pay") return Pay();
    if (word == "rest") return Rest();
    if (word == "keep") return Keep();
    if (word == "transfer") return Transfer();
    if (word == "restore") return Restore();
    if (word == "frame") return Step();
    if (word == "pause") {
      for (int frame = 0; frame < 10; ++frame) Step(0.1);
      return;
    }
    if (word.size() > 4 && word.starts_with("kill")) {
      if (!current->run->thingsLeft) current->run->thingsLeft = std::stoi(word.substr(4));
      return;
    }
    if (word == "kill" || word == "quit" || word == "reinstall" || word == "forget") return TurnOff(word);
    Play(word);
    Step();
  }

  // Asked before each thing that leaves a device's memory. Of a change of goods whose answer never comes nobody can
  // tell whether it was made if another device has played meanwhile: then the kill waits.
  bool Survives(DeviceRun& run) const {
    run.isDead |= run.thingsLeft && (*run.thingsLeft)-- <= 0 && (isAlone || !run.isUnsure);
    return !run.isDead;
  }

  void TurnOn() {
    if (!current->run) {
      current->run.emplace();
      current->device.Open();
      ApiController& sdk = current->device.Use();
      sdk.transports.SetRequestProcessor(std::make_shared<Network>(*this, *current));
      QVApi::SetCustomTallyholdQueueModifierOnRequestFail([](auto&, auto&) { return false; });  // as the game does
      current->device.Start();
      sdk.Login({});
      Until([&] { return sdk.isLoginCompleted.load(); });
      QVPayments::InitStore({}, {});  // which tells of payments that a kill has cut off
    }
    current->device.Use();
    StartAnewIfAsked();
  }
  void StartAnewIfAsked() {
    if (!QVApi::NeedsNewStart()) return;
    TurnOff("quit");
    TurnOn();
  }
  void TurnOff(const std::string& how) {
    Calm();
    if (how == "reinstall" && !QVApi::IsInStep()) return;
    if (how == "quit") current->device.Quit();
    if (how == "reinstall") current->device.Reinstall();
    Kill();
    if (how == "forget") std::filesystem::remove(current->device.device.persistentData / "remotePlayerProfile.qv");
  }
  void Kill() {
    current->device.Kill();
    current->run.reset();
    done = saved;
  }
  void Step(double seconds = 0.02) {
    current->device.Use().Settle();
    current->device.Step(seconds);
    if (current->run->isDead) throw Death();
  }
  // False when it does not within two minutes.
  bool Until(const std::function<bool()>& holds) {
    for (int frames = 1200; !holds(); Step(0.1))
      if (--frames == 0) return false;
    return true;
  }
  bool GetIntoStep() {
    server->Heal();
    server->ComeBack();
    isFull = false;
    current->device.GetWorld().SetFocus(true);
    return Until([this] {
      StartAnewIfAsked();
      return QVApi::IsInStep() && current->device.appStore->OpenTransactions() == 0;
    });
  }
  void Rest() {
    GetIntoStep();
    TurnOff("quit");
  }
  void Unheard() {
    TurnOff("quit");
    TurnOn();
    if (!QVApi::IsInStep() || !QVApi::PlayerProfile()->AwaitsOthers()) return;
    const char* const grant = "InventoryService/grant";
    const size_t known = server->Calls(grant).size();
    server->Heal();  // or this one would meet what was to happen to others
    server->FailNext(grant, Fault::Reset().AfterActing());
    Play("level");
    Until([&] { return server->Calls(grant).size() > known; });  // or it would hit another device
  }
  // The folder's owner plays on.
  void Keep() {
    Calm();
    CopyFolder(current->device.FilesAtRest(), current->backup.path);
  }
  void Transfer() {
    Owned &owner = *current, &laptop = devices.back();
    if (&owner == &laptop) return;
    current = &laptop;
    TurnOn();
    const bool isFree = TurnOffInStep();
    current = &owner;
    owner.device.Use().world.SetFocus(false);  // meanwhile it shows no game
    Calm();
    if (isFree) CopyFolder(owner.device.FilesAtRest(), laptop.device.FilesAtRest());
    owner.device.GetWorld().SetFocus(true);
    Step();
  }
  void Restore() {
    if (!std::filesystem::is_empty(current->backup.path) && TurnOffInStep())
      CopyFolder(current->backup.path, current->device.FilesAtRest());
  }
  static void CopyFolder(const std::filesystem::path& from, const std::filesystem::path& to) {
    std::filesystem::remove_all(to);
    std::filesystem::copy(from, to, std::filesystem::copy_options::recursive);
  }
  // Otherwise what the server has not heard of would be lost.
  bool TurnOffInStep() {
    Calm();
    if (!QVApi::IsInStep()) return false;
    TurnOff("kill");
    return true;
  }
  // Until no call is under way: of a change whose answer never comes nobody can tell here whether it was made.
  void Calm() {
    for (int idle = 0; idle < 3; ++idle) {
      Step();
      if (current->run->callsUnderWay > 0) idle = 0;
    }
  }

  void Pay() {
    const Guid fiftyCrystals = *Guid::Parse("11a9a637-5b0c-40e8-94d4-a1ca1fb30bd3");
    if (!QVPayments::IsStoreInitialized()) QVPayments::InitStore({}, {});  // it had no list of packages yet
    for (int frames = 0; !QVPayments::IsStoreInitialized() && frames < 10; ++frames) Step();
    if (QVPayments::IsStoreInitialized()) QVPayments::Purchase(fiftyCrystals, "", {}, {});
    Step();
  }
  void Play(const std::string& thing) {
    CurrentProfile profiles;
    const int coins = QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin());
    auto& levels = profiles.GetOrEmpty<WonLevels>()->done;
    auto& missions = profiles.GetOrEmpty<PlayedMissions>()->done;
    if (thing == "buy") {
      if (coins == 0) return;
      QVInventory::DisposeItems(SomeCoins(1));
      ++done.bought;
    } else if (thing == "level") {
      const ClaimOf<WonLevels> claim(std::to_string(levels.size()));
      QVInventory::GrantItems(SomeCoins(10));
      levels.push_back(std::to_string(levels.size()));
      done.levels = std::max(done.levels, levels.size());
    } else if (thing.starts_with("mission")) {
      if (coins == 0 || (thing != "mission8" && std::ranges::count(missions, thing) > 0)) return;
      const ClaimOf<PlayedMissions> claim(thing);
      QVInventory::DisposeItems(SomeCoins(1));
      missions.push_back(thing);
      done.missions = std::max(done.missions, missions.size());
    } else if (!profiles.GetOrEmpty<ClaimsPlayerProfile>()->Counts(thing)) {
      const RecentClaim claim(profiles, thing);
      QVInventory::GrantItems(SomeCoins(3));
      done.gifts.insert(thing);
    }
    profiles.Save();
  }

  // What two devices have spent at the same time may be more than there is.
  int Refused() const {
    int coins = 0;
    for (const auto& call : server->Calls("InventoryService/dispose"))
      if (call.answer.find("NotEnoughItems") != std::string::npos)
        coins += Json::Parse(call.body).At("items").Items().at(0).At("amount").Int();
    return coins;
  }
  void LookAtPayments() {
    size_t payments = 0;
    for (const Owned& one : devices) payments += one.device.appStore->Transactions().size();
    const size_t shown = QVInventory::GetItemAmount(QVInventoryItemsGenerated::Crystal()),
                 has = server->Amount(QVApi::UserId(), "Crystal");
    if (shown != 50 * payments || has != shown)
      complaint += Compose("{0} payments; {1} crystals are shown, {2} on the server. ",
                           {std::to_string(payments), std::to_string(shown), std::to_string(has)});
  }
  // Complains unless the device has what was won and not spent; once they are in step, the server, too.
  void Look(bool isInStep = false) {
    CurrentProfile profiles;
    const size_t levels = profiles.GetOrEmpty<WonLevels>()->done.size(),
                 missions = profiles.GetOrEmpty<PlayedMissions>()->done.size();
    const auto& taken = profiles.GetOrEmpty<ClaimsPlayerProfile>()->Recent;
    const bool isAllThere = levels == done.levels && missions == done.missions &&
                            std::set(taken.begin(), taken.end()) == done.gifts && taken.size() == done.gifts.size();
    const int due =
        static_cast<int>(10 * levels + 3 * taken.size()) - static_cast<int>(missions) - done.bought + Refused();
    const int shown = QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin());
    const int has = server->Amount(QVApi::UserId(), "Coin");
    if (isInStep) LookAtPayments();
    if (isAllThere && shown == due && (has == due || !isInStep)) return;
    complaint += Compose("{0} levels, {1} missions and {2} gifts make {3} coins; {4} are shown, {5} on the server. ",
                         {std::to_string(levels), std::to_string(missions), std::to_string(taken.size()),
                          std::to_string(due), std::to_string(shown), std::to_string(has)});
  }

  const Words words;
  const bool isAlone;  // the phone, which then shows at any moment what was won and not spent, no more and no less
  const log::Recorder quiet;
  const log::Errors errors;
  const ProfileOfSmallGame makeProfile;
  ServerWithBackup server;
  std::deque<Owned> devices;
  Owned* current = nullptr;
  bool isFull = false;  // the disk
  struct Progress {
    int bought = 0;
    size_t levels = 0, missions = 0;
    std::set<std::string> gifts;
  } done, saved;
  std::string complaint;
};

// Without all that does not matter.
Words Shortened(Words words) {
  for (size_t length = words.size() / 2; length > 0; length /= 2) {
    for (size_t from = 0; from + length <= words.size();) {
      Words fewer = words;
      fewer.erase(fewer.begin() + from, fewer.begin() + from + length);
      if (History(fewer).Complaint().empty()) {
        from += length;
      } else {
        words = fewer;
      }
    }
  }
  return words;
}

// Every second one is of a player with the phone alone.
Words RandomWords(int seed) {
  const Words usual{"pay",   "pay",   "level", "level", "mission", "mission", "mission", "gift",   "buy",
                    "pause", "frame", "kill",  "kill",  "phone",   "phone",   "tablet",  "tablet", "laptop"},
      troubles{"unsure",  "unpaid", "quit",    "reinstall", "forget",   "tunnel", "light",   "light",  "lost",
               "refused", "away",   "hide",    "hide",      "show",     "cut",    "unheard", "closed", "open",
               "open",    "keep",   "restore", "restore",   "transfer", "full",   "full",    "room"};
  SeededRandom dice(seed);
  Words words{"phone"};
  while (words.size() < 50) {
    const Words& some = dice.NextInt(4) ? usual : troubles;
    std::string word = some[dice.NextInt(static_cast<int>(some.size()))];
    if (seed % 2 && BringsOtherData(word)) continue;
    if (word == "mission" || word == "gift") word += std::to_string(dice.NextInt(9));
    if (word == "kill") word += std::to_string(dice.NextInt(20));
    words.push_back(word);
  }
  return words;
}

// The server comes back from backups. What was spent since comes back, too, what a device owes then may be lost, and so
// may what differs between devices. So here the player only wins levels, and rests before he takes another device,
// unless the one that meets the backup dies before the server hears of that.
Words RandomWordsWithBackups(int seed) {
  const Words troubles{"lost", "refused", "away", "tunnel", "closed", "hide", "show"},
      deeds{"level", "level", "level", "level", "pause", "kill1", "kill4",
            "kill7", "quit",  "cut",   "deaf",  "light", "open"},
      names{"phone", "phone", "tablet", "laptop"}, fates{"archive", "revert"};
  SeededRandom dice(seed);
  const auto pick = [&](const Words& from) { return from[dice.NextInt(static_cast<int>(from.size()))]; };
  Words words{"phone", "rest", "archive"};  // so the server always knows the player
  while (words.size() < 30) {
    if (dice.NextInt(2)) words.push_back(pick(troubles));
    const std::string name = words.emplace_back(pick(names));
    for (int left = 1 + dice.NextInt(4); left > 0; --left) words.push_back(pick(dice.NextInt(3) ? deeds : troubles));
    words.push_back("rest");
    if (dice.NextInt(2)) words.push_back(pick(fates));
    if (words.back() == "revert" && dice.NextInt(2))
      for (const std::string& word : {pick({"away", "closed"}), "kill"s, pick(names), "rest"s, name, "rest"s})
        words.push_back(word);
  }
  return words;
}

void PlayHistory(const Words& words) {
  const std::string complaint = History(words).Complaint();
  if (!complaint.empty())
    ADD_FAILURE() << complaint << "\n" << Join(words, " ") << "\nIn short: " << Join(Shortened(words), " ");
}

// A random one that has gone wrong: an inventory was on the disk, and not yet what it had shown of the queue.
TEST(ShortHistory, ShowsAGiftOnceThoughTheGameDiesTwice) {
  PlayHistory(Split("level frame mission8 gift2 kill16 quit kill0 tunnel mission2 level", ' '));
}

// The phone has paid before the laptop, which has its data, hears of that.
TEST(ShortHistory, LeavesNothingToPayOnACopy) { PlayHistory(Split("level buy transfer", ' ')); }

struct RandomHistory : testing::TestWithParam<int> {};
const char* const Number = std::getenv("HISTORIES");
INSTANTIATE_TEST_SUITE_P(Seed, RandomHistory, testing::Range(0, Number ? std::atoi(Number) : 20));

TEST_P(RandomHistory, EndsWithTheGoodsThatItsProgressHasEarned) {
  const char* const told = std::getenv("HISTORY");
  PlayHistory(told ? Split(told, ' ') : RandomWords(GetParam()));
}

TEST_P(RandomHistory, DoesSoWhenTheServerComesBackFromABackup) { PlayHistory(RandomWordsWithBackups(GetParam())); }

}  // namespace
}  // namespace lumora
