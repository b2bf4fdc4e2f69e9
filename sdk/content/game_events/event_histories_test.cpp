// Histories of a game event in which the player takes part. HISTORIES=1000 in the environment plays so many at random,
// and HISTORY="longer lost night" only that one.
#include <cstdlib>

#include "base/random.h"
#include "base/text.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/content/game_events/testing.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using Words = std::vector<std::string>;

//   longer, shorter   it is published anew, and ends three hours later or two earlier than it did
//   lost, unfit       likewise longer, but its files are missing, or the configuration that it needs never comes
//   gone, back        the server's list lacks it; has it again
//   late              likewise longer, while the game sleeps past its end; then a loading screen comes first of all
//   hour, night       passes, which is longer than the event
//   screen, start     what has come is applied; the game starts anew
//   tunnel, listless  the server is away; it only cannot tell its lists
//   light             it can do all again
struct EventHistory : OnlineTest {
  void TestBody() override {}

  // Once an event is over, the next one begins.
  std::string Complaint(Words words) {
    phone.Start();
    Begin();
    words.insert(words.end(), {"light", "back", "start"});
    for (const std::string& word : words) {
      Tell(word);
      Look();
      if (const std::string wrong = Wrong(); !wrong.empty()) return "Behind \"" + word + "\" " + wrong + ". ";
      if (isReachable && ends <= server.Now()) Begin();
    }
    Begin();
    return State() == "in" ? "" : "The next event does not come. ";
  }

 private:
  void Begin() {
    event = TestGameEvent(event.id + 1, server.Now());
    ends = server.Now() + 210min;
    change = "";
    isListed = isHeld = true;
    Publish();
    Look();
    Tell("screen");
  }

  void Publish() {
    event.Set("endDate", ends.IsoText());
    PublishGameEvents(server.Store(), isListed ? std::vector{event} : std::vector<TestGameEvent>());
  }

  void Change(const std::string& how) {
    change = how;
    ++event.version;
    event.configVersion = how == "unfit" ? 1000 : 0;
    ends = ends + (how == "shorter" ? -2h : 3h);
    const std::string manifest = std::to_string(event.id) + '/' + std::to_string(event.version) + "/manifest.json.zip";
    if (how == "lost") server.FailNext(manifest, Fault::Status(404), LocalBackend::Always);
  }

  void Tell(const std::string& word) {
    if (word == "late") {
      const TimeSpan left = ends - server.Now();
      Tell("longer");
      Pass(std::max<TimeSpan>(left + 10min, 0s));
      return Tell("screen");
    }
    if (word == "longer" || word == "shorter" || word == "lost" || word == "unfit") Change(word);
    if (word == "gone" || word == "back") isListed = word == "back";
    Publish();
    if (word == "hour" || word == "night") Pass(word == "hour" ? 1h : 10h);
    if (word == "tunnel") server.GoDown();
    if (word == "listless") server.FailNext("gameevents/promoted.json", Fault::Status(503), LocalBackend::Always);
    if (word == "light") server.ComeBack(), server.Heal();
    isReachable = word == "light" || (isReachable && word != "tunnel" && word != "listless");
    if (word == "start") phone.Open(), phone.Start();
    if (word != "start" && word != "screen") return;
    QVConfig::ApplyLocalUpdates(true);
    QVGameEvents::ApplyLocalUpdates(true);
    isHeld |= isHere;
  }

  void Pass(TimeSpan time) {
    phone.ShiftClock(time);
    server.MoveClock(time);
  }

  void Look() {
    phone.Wait(130);  // for two looks, as one may have begun before
    server.MoveClock(130s);
    if (!isReachable) return;
    told = ends;
    isHeld &= isListed;
    isHere = isListed && change != "unfit" && (change != "lost" || isHere);
  }

  std::string State() const {
    for (const auto& one : QVGameEvents::GameEvents())
      if (one.Id() == event.id) return one.Participation() == ParticipationEnum::Participate ? "in" : "out";
    for (const auto& one : QVGameEvents::PastDueGameEvents())
      if (one.Id() == event.id) return "over";
    return "missing";
  }

  std::string Wrong() const {
    const std::string state = State();
    const DateTime now = server.Now();
    if (state == "over" && ends > now) return "it is over for good, and the server says that it goes on";
    if (!isHeld || std::chrono::abs(told - now) < 5min) return "";
    if (told > now) return state == "in" ? "" : "it is " + state + ", and the server has said that it goes on";
    if (state == "in") return "it goes on, and the server has said that it is over";
    return state == "over" || !isReachable ? "" : "it is not over for good";
  }

  TestGameEvent event{0};
  std::string change;   // its last one
  DateTime ends, told;  // by what the server says, and by what the game has heard of that
  bool isListed = true, isReachable = true;
  bool isHere = false, isHeld = true;  // a version of it waits on the device; was applied
};

void PlayHistory(const Words& words) {
  const std::string complaint = EventHistory().Complaint(words);
  if (!complaint.empty()) ADD_FAILURE() << complaint << '\n' << Join(words, " ");
}

TEST(EventHistories, OfThingsThatCannotBeHad) {
  for (const char* const history :
       {"unfit night", "lost night", "longer night", "late", "lost tunnel start hour hour hour hour", "shorter shorter",
        "shorter listless shorter start light", "gone lost longer night", "gone start longer back start hour"})
    PlayHistory(Split(history, ' '));
}

struct RandomEventHistory : testing::TestWithParam<int> {};
const char* const Number = std::getenv("HISTORIES");
INSTANTIATE_TEST_SUITE_P(Seed, RandomEventHistory, testing::Range(0, Number ? std::atoi(Number) : 12));

TEST_P(RandomEventHistory, EndsAsTheServerSays) {
  if (const char* const told = std::getenv("HISTORY")) return PlayHistory(Split(told, ' '));
  const Words all{"longer", "shorter", "lost",   "unfit", "late",   "gone",     "back",
                  "hour",   "night",   "screen", "start", "tunnel", "listless", "light"};
  SeededRandom dice(GetParam());
  Words words;
  while (words.size() < 20) words.push_back(all[dice.NextInt(static_cast<int>(all.size()))]);
  PlayHistory(words);
}

}  // namespace
}  // namespace lumora
