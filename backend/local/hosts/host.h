// What the hosts have in common. A host is a few generated server skeletons, filled in. They read and change the
// journal, one call at a time; the server commits when the call returns, and takes all back when it throws.
#pragma once
#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/api/shared.h"
#include "backend/local/catalogue.h"
#include "backend/local/content_store.h"
#include "backend/local/journal.h"
#include "backend/wire/dispatcher.h"

namespace lumora::backend {

// Who calls, as the token says.
struct Caller : ICallContext {
  Guid player;  // the identity of today, if the token's has become part of another
  Guid app;
  std::shared_ptr<IClientTransport> socket;  // the way back to a caller on a WebSocket
};
inline const Caller& Who(const ICallContext& context) { return static_cast<const Caller&>(context); }

// What all hosts work on.
struct HostState {
  const Catalogue catalogue;
  Journal journal;
  const ContentStore store;
  TimeSpan clockAhead{0};
  std::string address{};  // of the server
  std::string roomHost{};
  // Runs an action some time later, as a call of its own.
  std::function<void(std::chrono::milliseconds, std::function<void()>)> after{};
  std::vector<std::function<void(const IClientTransport* socket)>> onSocketEnd{};

  DateTime Now() const;  // in UTC and whole milliseconds, as on the wire
  // The identity that this one has become part of, or else itself.
  Guid Current(Guid identity);
  bool Exists(const Guid& identity);
};

// "player/ID/what"
std::string PlayerKey(const Guid& player, std::string_view what);

// The base of a service.
template <class Skeleton>
class Hosted : public Skeleton {
 public:
  explicit Hosted(HostState& state) : state(state), journal(state.journal), catalogue(state.catalogue) {}

 protected:
  HostState& state;
  Journal& journal;
  const Catalogue& catalogue;
};

template <class... Service>
void AddServices(Dispatcher& host, HostState& state) {
  (host.Register(std::make_shared<Service>(state)), ...);
}

template <class T>
using Answer = std::optional<Either<shared::GenericFailure, T>>;
using Code = shared::GenericFailureCode;
inline shared::GenericFailure Refusal(Code code, const char* message) { return {.Code = code, .Message = message}; }

// Each is defined in the file of its name.
// clang-format off
namespace appstatus { void AddTime(Dispatcher& host, HostState& state); }
namespace signet    { void AddIdentities(Dispatcher& host, HostState& state); }
namespace coffer    { void AddRecords(Dispatcher& host, HostState& state); }
namespace coffer    { void AddExchange(Dispatcher& host, HostState& state); }
namespace whirlo    { void AddAnalytics(Dispatcher& host, HostState& state); }
namespace tallyhold { void AddEconomy(Dispatcher& host, HostState& state); }
namespace chimer    { void AddNotifications(Dispatcher& host, HostState& state); }
namespace ranksmith { void AddLadders(Dispatcher& host, HostState& state); }
namespace augury    { void AddPrediction(Dispatcher& host, HostState& state); }
namespace skirmo    { void AddMatchmaking(Dispatcher& host, HostState& state); }
namespace skirmo    { void AddRooms(Dispatcher& host, HostState& state); }
// clang-format on

// What was left for a guest, or by him, is now that of the player whom he has become.
namespace coffer {
void TakeOverValues(HostState& state, const Guid& guest);
}

}  // namespace lumora::backend
