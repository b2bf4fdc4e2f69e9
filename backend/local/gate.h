#pragma once
#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <vector>

#include "backend/local/hosts/host.h"
#include "backend/local/local_backend.h"
#include "backend/rpc/server/web_server.h"

namespace lumora::backend {

// The way of every call to its host, whether it came by HTTP or on a socket: who calls, what a test wants to go wrong,
// the host's work as one commit, and the list of calls. Usable from any thread.
class Gate {
 public:
  using Call = LocalBackend::Call;
  using Fault = LocalBackend::Fault;

  struct Request {
    std::string name;                                  // "tallyhold/InventoryService/grant"
    std::string body{}, authorization{}, signature{};  // the body of a download is its range
    std::string method{}, query{};                     // at the social network, the only one that looks at them
    std::shared_ptr<IClientTransport> socket{};
  };

  explicit Gate(const LocalBackend::Options& options);
  ~Gate();

  const ContentStore& Store() const { return state.store; }
  WebAnswer Serve(const Request& request);
  std::string Perform(const Guid& player, const std::string& name, std::string_view body);
  // Runs the work alone, and commits what it has changed.
  void Use(const std::function<void(HostState& state)>& work);

  void FailNext(std::string method, Fault fault, int calls);
  void SetSilent(bool value);
  bool IsSilent() const;
  void SetHostAway(const std::string& host, bool isAway);
  void Heal();
  void SetHook(LocalBackend::Hook value);
  std::vector<Call> Calls(std::string_view method) const;
  void ForgetCalls();

 private:
  struct PlannedFault {
    std::string method;
    Fault fault;
    int calls;
  };

  WebAnswer Act(const Request& request, const std::optional<Caller>& caller, Call& call);
  std::string AnswerTo(const Request& request, const Caller& caller);
  std::string Dispatch(const Caller& caller, const std::string& name, std::string_view body);
  Fault TakeFault(const std::string& name);
  void Remember(const Call& call);
  void Tell(const Call& call, LocalBackend::Moment moment);

  mutable std::mutex mutex;  // for all but the hook
  const bool isStoreTemporary, remembersCalls;
  HostState state;
  std::map<std::string, Dispatcher> hosts;
  std::vector<PlannedFault> faults;
  bool isSilent = false;
  std::set<std::string> hostsAway;
  std::deque<Call> calls;
  size_t callsSize = 0;

  std::mutex hookMutex;
  LocalBackend::Hook hook;
};

}  // namespace lumora::backend
