// One player with three devices, whose histories are played at random. HISTORIES=1000 in the environment plays so many;
// HISTORY="phone level kill" only that one.
#include <cstdlib>
#include <deque>
#include <set>

#include "base/random.h"
#include "framework/profile/testing.h"

namespace lumora {
namespace {

using namespace std::string_literals;
using Words = std::vector<std::string>;

//   phone, tablet, laptop    who plays from here on
//   level, mission3, gift2   wins the next level; plays a mission, of which the eighth comes again; takes a day's gift
//   buy                      spends a coin for nothing that the profile counts
//   frame, pause             lets a frame pass, or a second
//   hide, show               another window covers the game; it is in front again
//   kill, quit, reinstall    and the next word starts it again
//   forget                   kills, and its last known state of the server is lost
//   keep, restore            keeps a backup of the device's data; goes on from there
//   transfer                 the laptop gets the data of this device, which stays in use
//   tunnel, light            the server is away, and there again
//   lost, refused, away      the next save: its answer is lost; the server refuses it; it does not arrive
//   cut                      wins the next level, but the request for its goods is cut off
//   deaf                     likewise, but only the answer is lost
//   unheard                  starts anew; then deaf, if another device still owes goods
//   closed, open             the economy is away, but not the rest of the server; it is there again
//   rest                     lets the device get into step with the server, and puts it away
//   archive, revert          keeps a backup of the server; that comes back from it
struct History : testing::Test {
  using Fault = LocalBackend::Fault;
  struct Owned {
    explicit Owned(const std::string& server) : device(server) {}
    std::filesystem::path Folder() const { return device.device.persistentData; }
    TestDevice device;
    TestFolder backup;
    bool isOn = false;
  };

  History() {
    for (size_t i = 0; i < std::size(Names); ++i) {
      TestDevice& device = devices.emplace_back(server->Address()).device;
      device.device.store = devices.front().device.device.store;  // so all sign up as one player
      device.makeProfile = std::ref(makeProfile);
    }
    current = &devices.front();
  }
  void TestBody() override {}

  void Tell(std::string word) {
    if (const auto name = std::ranges::find(Names, word); name != std::end(Names)) {
      current = &devices[name - Names];
      return TurnOn();
    }
    const char* const save = "CofferUpdateService/update";
    if (word == "lost") return server->FailNext(save, Fault::Reset().AfterActing());
    if (word == "refused") return server->FailNext(save, Fault::Failure());
    if (word == "away") return server->FailNext(save, Fault::Reset());
    if (word == "closed" || word == "open") return server->SetHostAway("tallyhold", word == "closed");
    if (word == "light") return server->ComeBack();
    if (word == "archive") return server.KeepBackup();
    if (word == "revert") return server.Revert();
    if (word == "tunnel" || word == "unheard")
      for (Owned& one : devices)
        if (one.isOn) Calm(one);
    if (word == "tunnel") return server->GoDown();
    TurnOn();
    if (word == "cut" || word == "deaf") {
      server->FailNext("InventoryService/grant", word == "cut" ? Fault::Reset() : Fault::Reset().AfterActing());
      word = "level";
    }
    if (word == "unheard") return Unheard();
    if (word == "rest") return Rest();
    if (word == "keep") return Keep();
    if (word == "transfer") return Transfer();
    if (word == "restore") return Restore();
    if (word == "hide" || word == "show") return current->device.GetWorld().SetFocus(word == "show");
    if (word == "frame") return current->device.Step();
    if (word == "pause") return current->device.Wait(1);
    if (word == "kill" || word == "quit" || word == "reinstall" || word == "forget") return TurnOff(word);
    Play(word);
    current->device.Step();
  }

  // Once the server is there and everybody has rested.
  std::string Complaint() {
    std::string complaint;
    for (const bool isLast : {false, true}) {
      for (Owned& one : devices) {
        current = &one;
        if (one.isOn) TurnOff("quit");
        TurnOn();
        if (!GetIntoStep()) complaint += "Waits for ever. ";
        if (isLast) complaint += ComplaintOfCurrent();
      }
    }
    return complaint;
  }

 private:
  static constexpr std::string_view Names[] = {"phone", "tablet", "laptop"};

  void TurnOn() {
    if (!current->isOn) {
      current->device.Open();
      QVApi::SetCustomTallyholdQueueModifierOnRequestFail([](auto&, auto&) { return false; });  // as the game does
      current->device.Launch();
      current->isOn = true;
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
    Calm(*current);
    if (how == "reinstall" && !QVApi::IsInStep()) return;
    if (how == "quit") current->device.Quit();
    if (how == "reinstall") current->device.Reinstall();
    current->device.Kill();
    if (how == "forget") std::filesystem::remove(current->device.device.persistentData / "remotePlayerProfile.qv");
    current->isOn = false;
  }
  bool GetIntoStep() {
    server->Heal();
    server->ComeBack();
    current->device.GetWorld().SetFocus(true);
    return current->device.Until([this] { return StartAnewIfAsked(), QVApi::IsInStep(); });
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
    server->FailNext(grant, Fault::Reset().AfterActing());
    Play("level");
    current->device.Until([&] { return server->Calls(grant).size() > known; });  // or it would hit another device
  }
  // The folder's owner plays on.
  void Keep() {
    Calm(*current);
    CopyFolder(current->Folder(), current->backup.path);
  }
  void Transfer() {
    Owned &owner = *current, &laptop = devices.back();
    if (&owner == &laptop) return;
    current = &laptop;
    TurnOn();
    const bool isFree = TurnOffInStep();
    current = &owner;
    owner.device.Use().world.SetFocus(false);  // meanwhile it shows no game
    Calm(owner);
    if (isFree) CopyFolder(owner.Folder(), laptop.Folder());
    owner.device.GetWorld().SetFocus(true);
  }
  void Restore() {
    if (!std::filesystem::is_empty(current->backup.path) && TurnOffInStep())
      CopyFolder(current->backup.path, current->Folder());
  }
  static void CopyFolder(const std::filesystem::path& from, const std::filesystem::path& to) {
    std::filesystem::remove_all(to);
    std::filesystem::copy(from, to, std::filesystem::copy_options::recursive);
  }
  // Otherwise what the server has not heard of would be lost.
  bool TurnOffInStep() {
    Calm(*current);
    if (!QVApi::IsInStep()) return false;
    TurnOff("kill");
    return true;
  }
  // Until no call is under way: of a change whose answer never comes nobody can tell here whether it was made.
  static void Calm(Owned& one) {
    ApiController& sdk = one.device.Use();
    for (int idle = 0; idle < 3; ++idle) {
      sdk.Settle();
      one.device.Step();
      if (sdk.transports.ActiveRequests() > 0) idle = 0;
    }
  }

  void Play(const std::string& thing) {
    CurrentProfile profiles;
    const int coins = QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin());
    auto& levels = profiles.GetOrEmpty<WonLevels>()->done;
    auto& missions = profiles.GetOrEmpty<PlayedMissions>()->done;
    if (thing == "buy") {
      if (coins == 0) return;
      QVInventory::DisposeItems(SomeCoins(1));
      ++bought;
    } else if (thing == "level") {
      const ClaimOf<WonLevels> claim(std::to_string(levels.size()));
      QVInventory::GrantItems(SomeCoins(10));
      levels.push_back(std::to_string(levels.size()));
      mostLevels = std::max(mostLevels, levels.size());
    } else if (thing.starts_with("mission")) {
      if (coins == 0 || (thing != "mission8" && std::ranges::count(missions, thing) > 0)) return;
      const ClaimOf<PlayedMissions> claim(thing);
      QVInventory::DisposeItems(SomeCoins(1));
      missions.push_back(thing);
      mostMissions = std::max(mostMissions, missions.size());
    } else if (!profiles.GetOrEmpty<ClaimsPlayerProfile>()->Counts(thing)) {
      const RecentClaim claim(profiles, thing);
      QVInventory::GrantItems(SomeCoins(3));
      gifts.insert(thing);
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
  std::string ComplaintOfCurrent() {
    CurrentProfile profiles;
    const size_t levels = profiles.GetOrEmpty<WonLevels>()->done.size(),
                 missions = profiles.GetOrEmpty<PlayedMissions>()->done.size();
    const auto& taken = profiles.GetOrEmpty<ClaimsPlayerProfile>()->Recent;
    const bool isAllThere = levels == mostLevels && missions == mostMissions &&
                            std::set(taken.begin(), taken.end()) == gifts && taken.size() == gifts.size();
    const int due = static_cast<int>(10 * levels + 3 * taken.size()) - static_cast<int>(missions) - bought + Refused();
    const int shown = QVInventory::GetItemAmount(QVInventoryItemsGenerated::Coin());
    const int has = server->Amount(QVApi::UserId(), "Coin");
    if (isAllThere && shown == due && has == due) return "";
    return Compose("{0} levels, {1} missions and {2} gifts make {3} coins; {4} are shown, {5} on the server. ",
                   {std::to_string(levels), std::to_string(missions), std::to_string(taken.size()), std::to_string(due),
                    std::to_string(shown), std::to_string(has)});
  }

  const log::Recorder quiet;
  const log::Errors errors;
  const ProfileOfSmallGame makeProfile;
  ServerWithBackup server;
  std::deque<Owned> devices;
  Owned* current = nullptr;
  int bought = 0;
  size_t mostLevels = 0, mostMissions = 0;
  std::set<std::string> gifts;
};

std::string ComplaintAbout(const Words& words) {
  History history;
  for (const std::string& word : words) history.Tell(word);
  return history.Complaint();
}

// Without all that does not matter.
Words Shortened(Words words) {
  for (size_t length = words.size() / 2; length > 0; length /= 2) {
    for (size_t from = 0; from + length <= words.size();) {
      Words fewer = words;
      fewer.erase(fewer.begin() + from, fewer.begin() + from + length);
      if (ComplaintAbout(fewer).empty()) {
        from += length;
      } else {
        words = fewer;
      }
    }
  }
  return words;
}

Words RandomWords(int seed) {
  const Words usual{"level", "level", "mission", "mission", "mission", "gift",   "buy",
                    "pause", "frame", "phone",   "phone",   "tablet",  "tablet", "laptop"},
      troubles{"kill",    "quit",    "reinstall", "forget",  "tunnel", "light", "light", "lost",
               "refused", "away",    "cut",       "unheard", "closed", "open",  "open",  "keep",
               "restore", "restore", "transfer",  "hide",    "hide",   "show"};
  SeededRandom dice(seed);
  Words words{"phone"};
  while (words.size() < 30) {
    const Words& some = dice.NextInt(4) ? usual : troubles;
    std::string word = some[dice.NextInt(static_cast<int>(some.size()))];
    if (word == "mission" || word == "gift") word += std::to_string(dice.NextInt(9));
    words.push_back(word);
  }
  return words;
}

// The server comes back from backups. What was spent since comes back, too, what a device owes then may be lost, and so
// may what differs between devices. So here the player only wins levels, and rests before he takes another device,
// unless the one that meets the backup dies before the server hears of that.
Words RandomWordsWithBackups(int seed) {
  const Words troubles{"lost", "refused", "away", "tunnel", "closed", "hide", "show"},
      deeds{"level", "level", "level", "level", "pause", "kill", "quit", "cut", "deaf", "light", "open"},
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
  const std::string complaint = ComplaintAbout(words);
  if (!complaint.empty())
    ADD_FAILURE() << complaint << "\n" << Join(words, " ") << "\nIn short: " << Join(Shortened(words), " ");
}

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
