// The game's backend on this machine: all its hosts on one port of 127.0.0.1, served by one thread.
//
//   LocalBackend backend({.folder = data / "backend"});
//   backend.FailNext("InventoryService/grant", Fault::Reset().AfterActing());
//   ... the game talks to backend.Address() + "tallyhold/" ...
//   EXPECT_EQ(backend.Amount(player, "Crystal"), 20);
#pragma once
#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "backend/local/content_store.h"
#include "base/date_time.h"
#include "base/guid.h"
#include "base/json.h"

namespace lumora {

// Serves from the constructor to the destructor. Every operation may be called from any thread.
class LocalBackend {
 public:
  struct Options {
    std::filesystem::path folder{};                     // of the players' data; empty: they last as long as this object
    int port = 0;                                       // 0: a free one
    std::filesystem::path content = "content/backend";  // shipped as "backend" in the game's content
    bool offersControls = false;                        // over HTTP, as controls.h tells
    bool remembersCalls = true;                         // for tests; a player's game would keep them for nothing
    std::filesystem::path store{};  // of live content; empty: "datastorage" in the folder, or else a temporary one
  };

  // What goes wrong with a call. Unless AfterActing says so, the server does not act on it. On a socket, what breaks
  // the connection closes it, and a status is a failed call.
  struct Fault {
    enum class Kind { None, Reset, NoAnswer, HalfBody, Answer, Failure, Falsified };
    Kind kind = Kind::None;
    int status = 200;
    std::string text{};  // the body of an Answer, the code of a Failure
    bool acts = false;
    std::chrono::milliseconds delay{0};  // of whatever goes out

    static Fault Reset() { return {Kind::Reset}; }
    static Fault NoAnswer() { return {Kind::NoAnswer}; }
    static Fault HalfBody() { return {Kind::HalfBody}; }                          // and there the connection ends
    static Fault Falsified() { return {.kind = Kind::Falsified, .acts = true}; }  // one byte of the body is wrong
    static Fault Status(int status) { return {Kind::Answer, status, "Not now"}; }
    static Fault Html() { return Body("<html><body>Welcome to this network</body></html>"); }
    static Fault EmptyBody() { return Body(""); }
    static Fault Body(std::string body) { return {Kind::Answer, 200, std::move(body)}; }
    // The host's own failure answer: a GenericFailure with this code, or a CommonFailure.
    static Fault Failure(std::string code = "UnexpectedException") { return {Kind::Failure, 200, std::move(code)}; }
    static Fault Delay(std::chrono::milliseconds delay) { return {.acts = true, .delay = delay}; }
    Fault AfterActing() const { return {kind, status, text, true, delay}; }
  };

  struct Call {
    std::string name;      // "tallyhold/InventoryService/grant", "datastorage/config/promoted.json"
    std::string body;      // of a download: the range that it asks for, such as "bytes=100-"
    Guid player{};         // empty without a good token
    int status = 0;        // 0: no answer went out, or none yet
    std::string answer{};  // the server's own, also where a fault took its place; empty when it did not act
    bool acted = false;
  };
  enum class Moment { BeforeActing, AfterActing };
  using Hook = std::function<void(const Call&, Moment)>;

  // Throws when the port is taken, or for a mistake in the content, with its file and line.
  explicit LocalBackend(Options options);
  ~LocalBackend();

  std::string Address() const;                        // "http://127.0.0.1:8080/"
  std::string Endpoint(std::string_view host) const;  // the address, the host and "/"; for "skirmo" with "ws://"
  int Port() const;
  const ContentStore& Store() const;  // what it serves under "datastorage", whatever the app

  // ---- Controls. A method is named by the end of its name: "grant", "InventoryService/grant"; "" means all.
  // A download is named by the end of its path in the store: "config/promoted.json", "manifest.json.zip".

  // The faults of one method take their turns in the order in which they were asked for.
  static constexpr int Always = -1;
  void FailNext(std::string method, Fault fault, int calls = 1);
  void SetSilent(bool isSilent);  // takes connections, but neither acts nor answers
  // All calls of one host, such as "tallyhold", are answered with 503 while it is away; the others go on.
  void SetHostAway(const std::string& host, bool isAway);
  void Heal();  // forgets all faults and the silence, and all hosts are there
  // Hears every call twice, also one that is not acted on: on the server's thread, which waits for it, and before the
  // answer leaves. It may use all controls but GoDown, ComeBack and SetHook. When this returns, the former one has
  // ended.
  void SetHook(Hook hook);

  void GoDown();  // ends and refuses all connections; the port stays ours
  void ComeBack();
  void CloseSockets();  // the WebSockets
  void ExpireTokens();  // all that were given out so far

  DateTime Now() const;
  void SetClock(DateTime now);  // it runs on from there
  void MoveClock(TimeSpan by);

  std::vector<Call> Calls(std::string_view method = "") const;  // oldest first; of the last 64 MB
  void ForgetCalls();

  // ---- The players' data. It is read when it is first needed; then these throw if it is damaged or in use.

  std::vector<Guid> Players() const;  // oldest first, without those that have become part of another
  // What is kept of a player, in the forms of the wire; a member is missing until there is something in it: "identity",
  // "records", "inventory", "payments", "subscriptions", "coupons", "events" (the last 2,000), "traits" (name: value),
  // "lessons" (what prediction was told to learn).
  Json Player(const Guid& player) const;
  Guid NameOf(const Guid& player) const;  // what others are told in place of the id, which would let them in
  int Amount(const Guid& player, std::string_view itemName, std::string_view bucket = "@") const;
  // Acts as on a call of the player, past faults, hook and the list of calls, and gives the answer. The name is a whole
  // one: "tallyhold/InventoryService/grant".
  Json Perform(const Guid& player, std::string_view name, std::string_view body = "");

  // ---- The small social network at "social/", where each device has an account from its first login on.

  void Befriend(const std::string& person, const std::string& other);  // by their ids; throws when there is no such one
  void WithdrawSocialTokens();                                         // from everybody
  std::vector<Json> AppEvents() const;  // how the app is used, as it has told the network: the last thousand

 private:
  class Server;
  const std::unique_ptr<Server> server;
};

}  // namespace lumora
