/*
 * Leads the driver through a match: search, enter the room, talk, leave. The SDK keeps the last
 * search, and from it the later verbs reach the room, so each of them throws if its step has not
 * been reached. What happens without being asked for, such as a new search state or a message from
 * another player, goes to the driver's news, while direct answers go through the order's
 * callbacks.
 */
#include <stdexcept>

#include "sdk/economy/multiplayer/qv_matchmaking.h"
#include "tools/sdk_driver/driver.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

using News = std::deque<std::string>;

// Returns the slot itself, not a copy, so that Search can assign to it. It is empty until a search
// has been joined.
std::shared_ptr<QVMatchmaking>& LastSearch(Driver& driver) { return driver.sdk.Use<std::shared_ptr<QVMatchmaking>>(); }

QVMatchmaking& SearchOf(const Order& order) {
  return LastSearch(order.driver) ? *LastSearch(order.driver) : throw std::logic_error("There has been no search");
}

// Checks in two steps: SearchOf throws if there was no search, and this throws if the search has
// no room yet.
QVRoom& RoomOf(const Order& order) {
  return SearchOf(order).Room() ? *SearchOf(order).Room() : throw std::logic_error("No match has been found");
}

// Both a missing user and one without a "name" in its data become "somebody", so callers may pass
// null.
std::string UserName(const QVMatchUser* user) {
  return user && user->Meta.contains("name") ? user->Meta.at("name") : "somebody";
}

// std::to_string promotes each byte to a number, so 1, 2 and 255 give "[1 2 255]" and not
// characters.
std::string BytesText(const std::vector<uint8_t>& bytes) {
  std::vector<std::string> numbers;
  for (const uint8_t byte : bytes) numbers.push_back(std::to_string(byte));
  return '[' + Join(numbers, " ") + ']';
}

// The found and failed states carry data and are recognised by their type; of the rest only
// cancelling is told apart, and whatever remains counts as searching. The reason's number is the
// index into the words, so these must keep the order of that enum.
std::string SearchText(const IQVMatchmakingState& state) {
  constexpr const char* reasons[] = {"socket error", "service error", "invalid user", "not found"};
  if (const auto* found = state.As<QVMatchmakingFoundState>())
    return "found " + Listed(found->Users, [](const QVMatchUser& user) { return UserName(&user); });
  if (const auto* failed = state.As<QVMatchmakingFailedState>())
    return std::string("no match: ") + reasons[static_cast<int>(failed->Reason)];
  return state.State == MatchmakingState::Canceled ? "cancelled" : "searching";
}

std::string ArrivalText(const QVConnectionResult& room) {
  // Old messages are kept as bytes whatever their type; only those marked as text may be turned
  // back into a string.
  const auto said = [](const QVMessage& old) {
    return old.MessageType == QVMessage::Type::Text ? std::string(old.Payload.begin(), old.Payload.end())
                                                    : BytesText(old.Payload);
  };
  return std::to_string(room.UsersInRoom.size()) + " in the room; history: " + Listed(room.Messages, said);
}

// Turns what happens in the room into news. The handlers stay for good and hold the news by
// reference, so it must outlive the room. Text and bytes may come with no user, which is why the
// user is passed to tell as a pointer.
void ListenToRoom(QVRoom& room, News& news) {
  const auto tell = [&news](const QVMatchUser* user, std::string what) { news.push_back(UserName(user) + ' ' + what); };
  room.OnTextReceived.On([=](auto& text, auto* user) { tell(user, "says " + text); }).Forever();
  room.OnBytesReceived.On([=](auto& bytes, auto* user) { tell(user, "sends " + BytesText(bytes)); }).Forever();
  room.OnUserJoined.On([=](auto& user) { tell(&user, "has come"); }).Forever();
  room.OnUserLeaved.On([=](auto& user) { tell(&user, "has left"); }).Forever();
  room.OnConnectionClosed.On([&news](int, auto&) { news.push_back("closed"); }).Forever();
}

void Search(Order& order) {
  // Runs when the join succeeds, which may be after this function has returned. It therefore
  // captures the driver and not the order.
  const auto follow = [&driver = order.driver](const std::shared_ptr<QVMatchmaking>& search) {
    // The handler is stored in the search's own OnUpdated, so it holds a plain reference: a shared
    // pointer there would make the search own itself and never be freed.
    const auto tell = [&news = driver.news, &search = *search](const IQVMatchmakingState& state) {
      news.push_back(SearchText(state));
      // Listening starts as soon as there is a room, before "enter" connects to it, so that no
      // early message or arrival is missed.
      if (search.IsReady()) ListenToRoom(*search.Room(), news);
    };
    search->OnUpdated.On(tell).Forever();
    // The driver keeps one search; a new one takes the place of the last, and the other verbs then
    // speak of the new one.
    LastSearch(driver) = search;
    return "ok";
  };
  // The player's name is stored under "name", the key that UserName reads from the other players.
  ApiMultiplayerHelper::Join(order.Id(0), order[2], {{{"name", order[1]}}}, order.Telling(follow), order.Failed());
}

void SendBytes(Order& order) {
  std::vector<uint8_t> bytes;
  // An order gives an empty word past its end, which is what stops the loop; "send 1 2 255" makes
  // three bytes.
  for (size_t i = 0; !order[i].empty(); ++i) bytes.push_back(order.Number(i));
  RoomOf(order).SendBytes(bytes, order.Done(), order.Failed());
}

}  // namespace

Verbs MatchVerbs() {
  return {
      {"search MATCH NAME [GROUP]", "for one of content/backend/matches.json, by its id", Search},
      {"cancel-search", "while nothing is found", [](Order& order) { SearchOf(order).Cancel(order.Done()); }},
      {"enter HISTORY", "the room that was found, and reads so many of its last messages",
       [](Order& order) { RoomOf(order).Connect(order.Number(0), order.Telling(ArrivalText), order.Failed()); }},
      {"say TEXT...", "to all others in it",
       [](Order& order) { RoomOf(order).SendText(order.From(0), order.Done(), order.Failed()); }},
      {"send BYTE...", "the same for bytes, from 0 to 255", SendBytes},
      {"leave", "it may be entered again", [](Order& order) { RoomOf(order).Disconnect(order.Done()); }},
  };
}

}  // namespace lumora::driver
