// Matchmaking at the host "skirmo": players of one match and group meet in the order of their coming, whatever their
// traits. A search ends with its socket.
#include <algorithm>
#include <map>

#include "backend/api/skirmo_server.h"
#include "backend/local/hosts/rooms.h"

namespace lumora::backend::skirmo {
namespace {

// The pause between two looks at the waiting players.
constexpr std::chrono::milliseconds lookEvery(50);

// One search of one player. Both waits, for a bigger match and for any match at all, are measured
// from since.
struct Seeker {
  MatchUser user;
  DateTime since;
  std::shared_ptr<IClientTransport> socket;
  size_t toldOf = 0;  // players in the last preparing state that it got
};
using Line = std::vector<Seeker>;

// The team of each place in a full match, and from how many players on it may start after a wait.
struct Places {
  explicit Places(const MatchComposition& composition) {
    if (const auto* all = composition.As<MatchFreeForAllComposition>()) {
      // Everybody plays for himself: a Max of 4 gives the teams 0, 1, 2, 3.
      for (int8_t team = 0; team < all->Max; ++team) teams.push_back(team);
      fewest = all->Min;
      wait = all->ReadyWait;
    } else {
      int8_t team = 0;
      // Sizes of 2 and 3 give 0, 0, 1, 1, 1. A team match starts only when full, so fewest equals
      // the number of places and no wait is needed.
      for (const int8_t size : composition.As<MatchTeamsComposition>()->Teams) teams.insert(teams.end(), size, team++);
      fewest = teams.size();
    }
  }

  std::vector<int8_t> teams;
  size_t fewest = 0;
  TimeSpan wait{0};
};

// Join puts a seeker at the end of a line, and a timer has Look go through the lines as long as
// somebody waits. News goes out over the socket that the seeker joined with.
struct Matchmaking : Hosted<MatchmakingServiceServer> {
  explicit Matchmaking(HostState& state) : Hosted(state) {
    state.onSocketEnd.push_back([this](const IClientTransport* socket) {
      for (auto& [key, line] : lines) std::erase_if(line, [&](Seeker& one) { return one.socket.get() == socket; });
      LookSoon();
    });
  }

  std::optional<MatchmakingService::OutJoin> Join(const ICallContext& call, MatchConfigID match, UserTraits,
                                                  wire::Text group,
                                                  std::optional<wire::Map<std::string, wire::Text>> meta) override {
    using Out = MatchmakingService::OutJoin;
    // Look dereferences the match of every line, so no unknown match may get into lines.
    if (!catalogue.Match(match.Id)) return Out::CommonFailure{{.Message = "There is no such match."}};
    // Joining again ends the player's earlier search for this match in any group, so he is not
    // matched with himself and starts at the end of the line.
    Cancel(call, match);
    const MatchUser user{.Meta = meta.value_or(decltype(user.Meta)()), .Id = Who(call).player};
    lines[{match.Id, group}].push_back({user, state.Now(), Who(call).socket});
    LookSoon();  // not now: the answer goes first
    return Out::MatchState{MatchPendingState{state.Now(), match}};
  }

  // Succeeds even if the player was not waiting.
  std::optional<MatchmakingService::OutCancel> Cancel(const ICallContext& call, MatchConfigID match) override {
    for (auto& [key, line] : lines) {
      if (key.first == match.Id) std::erase_if(line, [&](Seeker& one) { return one.user.Id == Who(call).player; });
    }
    return MatchmakingService::OutCancel::CommonSuccess();
  }

 private:
  void LookSoon() {
    std::erase_if(lines, [](const auto& entry) { return entry.second.empty(); });
    if (lines.empty()) isLookDue = false;  // if the server is going down, that look never comes
    if (isLookDue || lines.empty()) return;
    isLookDue = true;
    state.after(lookEvery, [this] {
      // The flag has to fall first, or LookSoon would return without planning the next look. Lines
      // that Look empties stay in the map until LookSoon runs again.
      isLookDue = false;
      LookSoon();
      for (auto& [key, line] : lines) Look(*catalogue.Match(key.first), line);
    });
  }

  void Look(const MatchConfig& match, Line& line) {
    const Places places(match.Composition);
    const DateTime now = state.Now();
    // One look can fill several matches: with 4 places, 9 seekers make two and one is left. The
    // minimum must be at least 1, as the entry at fewest - 1 is read below.
    while (line.size() >= places.fewest) {
      std::vector<MatchUser> users;
      for (size_t i = 0; i < std::min(line.size(), places.teams.size()); ++i) {
        users.emplace_back(line[i].user).Team = places.teams[i];
      }
      // The wait runs from the coming of the player who made up the minimum. With a minimum of 2,
      // a maximum of 4, a wait of 10 seconds and players coming at 0, 3 and 5, the three start at
      // 13, or at once when a fourth comes.
      if (users.size() < places.teams.size() && now < line[places.fewest - 1].since + places.wait) {
        for (Seeker& seeker : line) {
          // A seeker is told again only when the number of players has changed, not at every look.
          if (std::exchange(seeker.toldOf, users.size()) == users.size()) continue;
          Tell(seeker, MatchPreparingState{users, seeker.since, match.Id});
        }
        // Leaves out the timeout below: nobody fails while enough players are there to start.
        return;
      }
      MatchFoundState found = OpenRoom(state, match.Id, users);
      for (size_t i = 0; i < users.size(); ++i) {
        // The players share one room, but each is told the time of his own joining.
        found.StartedAt = line[i].since;
        Tell(line[i], found);
      }
      line.erase(line.begin(), line.begin() + std::ssize(users));
    }
    // The line is in the order of coming, so the search for expired seekers can stop at the first
    // who still has time.
    while (!line.empty() && line.front().since + match.MaxWaiting <= now) {
      Tell(line.front(), MatchFailedState{line.front().since, MatchFailReason::NotFound, match.Id});
      line.erase(line.begin());
    }
  }

  static void Tell(const Seeker& seeker, MatchState news) {
    MatchmakingBuzzerClient(seeker.socket).ReceiveState(std::move(news));
  }

  std::map<std::pair<Guid, std::string>, Line> lines;  // by match and group
  bool isLookDue = false;
};

}  // namespace

void AddMatchmaking(Dispatcher& host, HostState& state) { AddServices<Matchmaking>(host, state); }

}  // namespace lumora::backend::skirmo
