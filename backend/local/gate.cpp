/*
 * Takes a call by its name to the host that answers it, and plays the troubles a test has planned.
 * Serve finds the caller, takes the fault that is due, lets Act ask the host, spoils the answer,
 * and remembers the call, telling the hook before and after. Perform is a shorter way for a player
 * given by id, without token, fault, hook or list. Both run the host's work inside Use, which
 * holds the mutex and then commits the journal or rolls it back. Between the steps of Serve the
 * mutex is free, so other calls may come in between.
 */
#include "backend/local/gate.h"

#include <algorithm>

#include "backend/local/hosts/social_network.h"
#include "backend/local/names.h"
#include "backend/local/tokens.h"
#include "base/text.h"

namespace lumora::backend {
namespace {

// 67,108,864 bytes; beyond that, Remember drops the oldest calls.
constexpr size_t rememberedBytes = 64 << 20;

// Matches whole parts from the end, since both sides get a leading slash: "grant" and
// "InventoryService/grant" fit "tallyhold/InventoryService/grant", but "rant" does not. An empty
// method fits every call.
bool IsCallOf(const std::string& name, std::string_view method) {
  return method.empty() || ('/' + name).ends_with('/' + std::string(method));
}
bool NeedsSignature(const std::string& name) {
  return name.starts_with("signet/SignupService/") || name.starts_with("signet/LoginService/");
}
// The time is matched without a host, because the constructor adds that service to all of them.
bool NeedsToken(const std::string& name) {
  return !NeedsSignature(name) && name != "signet/IdentityToolsService/resolveAliases" &&
         !IsCallOf(name, "AppStatusService/time");
}

// Remember adds and subtracts by this same measure, so it must give one result for a call as long
// as that stays in the list; otherwise callsSize would drift.
size_t SizeOf(const Gate::Call& call) { return sizeof(call) + call.body.size() + call.answer.size(); }

WebAnswer Problem(int status, std::string text) { return {status, std::move(text), "text/plain"}; }

// Each host has its own way to say that a call has failed.
std::string FailureAnswer(const std::string& name, const std::string& code) {
  // These two hosts have no place for the code, so a planned text is lost here.
  if (name.starts_with("tallyhold/") || name.starts_with("skirmo/")) {
    return R"({"CommonFailure":{"message":"Not now","code":1}})";
  }
  if (name.starts_with("social/")) return R"({"error":{"message":"Not now","code":2,"type":)" + ToJson(code) + "}}";
  const std::string failure = R"({"reserved":{},"code":)" + ToJson(code) + R"(,"message":"Not now"})";
  // At "chimer" the failure lies one level deeper: {"Failure":{"GenericFailure":{...}}}.
  return R"({"Failure":)" + (name.starts_with("chimer/") ? R"({"GenericFailure":)" + failure + '}' : failure) + '}';
}

// The order counts. A planned answer replaces the host's; then status 0, the mark of a host that
// was not asked, becomes a failure in the host's own form, so that a late or half answer has a
// body too. Only then is the outcome falsified, cut or withheld.
WebAnswer Spoiled(WebAnswer answer, const Gate::Fault& fault, const std::string& name) {
  using Kind = Gate::Fault::Kind;
  if (fault.kind == Kind::Answer) answer = {fault.status, fault.text};
  if (fault.kind == Kind::Failure || answer.status == 0) answer = {200, FailureAnswer(name, fault.text)};
  // Flips the lowest bit of the middle byte and keeps the length: of 10 bytes, the one at index 5
  // changes, say from '4' to '5'.
  if (fault.kind == Kind::Falsified && !answer.body.empty()) answer.body[answer.body.size() / 2] ^= 1;
  if (fault.kind == Kind::Reset) answer.delivery = WebAnswer::Delivery::Reset;
  if (fault.kind == Kind::NoAnswer) answer.delivery = WebAnswer::Delivery::Never;
  if (fault.kind == Kind::HalfBody) answer.delivery = WebAnswer::Delivery::HalfBody;
  answer.delay = fault.delay;
  return answer;
}

constexpr std::string_view storeHost = "datastorage/", socialHost = "social/";

// The last case must agree with isStoreTemporary: the destructor then removes the folder above
// "datastorage", which here is the fresh "lumora-" one.
std::filesystem::path StoreFolder(const LocalBackend::Options& options) {
  if (!options.store.empty()) return options.store;
  if (!options.folder.empty()) return options.folder / "datastorage";
  return std::filesystem::temp_directory_path() / ("lumora-" + Guid::New().Text()) / "datastorage";
}

// Of ranges it knows "bytes=FIRST-" and "bytes=FIRST-LAST"; who asks for another gets the whole file.
WebAnswer StoredFile(const ContentStore& store, std::string_view path, const std::string& range) {
  std::optional<std::string> bytes = store.Read(path);
  if (!bytes) return Problem(404, "There is no such file.");
  WebAnswer answer{200, std::move(*bytes), "application/octet-stream", {{"Accept-Ranges", "bytes"}}};
  const size_t size = answer.body.size();
  size_t first = 0, last = SIZE_MAX;
  // A range from the end must be kept from sscanf, which would take its minus for a sign and read
  // a huge first byte.
  const bool isOneRange = range.find(',') == range.npos && !range.starts_with("bytes=-");
  // 18 digits cannot overflow a 64-bit size. "bytes=5-" yields one number and leaves last at its
  // maximum; an empty range yields none and gets the whole file.
  if (!isOneRange || std::sscanf(range.c_str(), "bytes=%18zu-%18zu", &first, &last) < 1 || last < first) return answer;
  if (first >= size) return {416, "", "text/plain", {{"Content-Range", "bytes */" + std::to_string(size)}}};
  // Past the check above, size is at least 1, so this cannot wrap. For "bytes=0-99" of a 50-byte
  // file, last becomes 49 and the header says "bytes 0-49/50".
  last = std::min(last, size - 1);
  answer.status = 206;
  answer.body = answer.body.substr(first, last - first + 1);
  answer.headers.emplace_back(
      "Content-Range", "bytes " + std::to_string(first) + '-' + std::to_string(last) + '/' + std::to_string(size));
  return answer;
}

}  // namespace

Gate::Gate(const LocalBackend::Options& options)
    : isStoreTemporary(options.store.empty() && options.folder.empty()),
      remembersCalls(options.remembersCalls),
      state{Catalogue(options.content), Journal(options.folder), ContentStore(StoreFolder(options))} {
  // Naming a host here creates its dispatcher. The loop for the time has to come last, as it
  // reaches only the hosts that exist by then.
  signet::AddIdentities(hosts["signet"], state);
  coffer::AddRecords(hosts["coffer"], state);
  coffer::AddExchange(hosts["coffer"], state);
  whirlo::AddAnalytics(hosts["whirlo"], state);
  tallyhold::AddEconomy(hosts["tallyhold"], state);
  chimer::AddNotifications(hosts["chimer"], state);
  ranksmith::AddLadders(hosts["ranksmith"], state);
  augury::AddPrediction(hosts["augury"], state);
  skirmo::AddMatchmaking(hosts["skirmo"], state);
  skirmo::AddRooms(hosts["skirmo"], state);
  for (auto& [name, host] : hosts) appstatus::AddTime(host, state);
}

Gate::~Gate() {
  // With an error code remove_all reports a failure instead of throwing, which a destructor must
  // not do.
  std::error_code leftBehind;
  if (isStoreTemporary) std::filesystem::remove_all(state.store.folder.parent_path(), leftBehind);
}

WebAnswer Gate::Serve(const Request& request) {
  Call call{.name = request.name, .body = request.body};
  std::optional<Caller> caller;
  Use([&](HostState&) {
    caller = CallerOf(state, request.authorization);
    if (caller) call.player = Names(state).IdOf(caller->player);
  });
  if (caller) caller->socket = request.socket;
  // Taken before the hook is told, so a fault that the hook plans meets a later call, not this
  // one.
  const Fault fault = TakeFault(call.name);
  Tell(call, LocalBackend::Moment::BeforeActing);
  // A fault may still let the host work: the change is then committed although the caller gets no
  // proper answer.
  const bool acts = fault.acts || fault.kind == Fault::Kind::None;
  const WebAnswer answer = Spoiled(acts ? Act(request, caller, call) : WebAnswer{.status = 0}, fault, call.name);
  // A call whose answer is cut, reset or withheld keeps the status it began with.
  if (answer.delivery == WebAnswer::Delivery::Whole) call.status = answer.status;
  // Stands before the second Tell, so that a hook asking for Calls finds this one there.
  Remember(call);
  Tell(call, LocalBackend::Moment::AfterActing);
  return answer;
}

WebAnswer Gate::Act(const Request& request, const std::optional<Caller>& caller, Call& call) {
  // The store and the social network are reached by HTTP only; on a socket their names fall
  // through to the search among the hosts. A download is not marked as acted, and its bytes are
  // not kept in the list.
  if (call.name.starts_with(storeHost) && !request.socket)
    return StoredFile(state.store, call.name.substr(storeHost.size()), request.body);
  if (call.name.starts_with(socialHost) && !request.socket) {
    WebAnswer answer;
    Use([&](HostState&) {
      answer = social::AnswerTo(state, {request.method, call.name.substr(socialHost.size()), request.query,
                                        request.body, request.authorization});
    });
    call.acted = true;
    call.answer = answer.body;
    return answer;
  }
  if (!hosts.contains(Split(call.name, '/')[0])) return Problem(404, "There is no such host.");
  // A signature that is sent must be right even where none is needed.
  if ((NeedsSignature(call.name) || !request.signature.empty()) && !IsSignatureOf(request.signature, request.body)) {
    return Problem(401, "The signature is wrong.");
  }
  if (NeedsToken(call.name) && !caller) return Problem(401, "The token is missing, forged or expired.");
  try {
    std::string answer;
    // An exception leaves Use only after the rollback, so the problems below stand for calls that
    // changed nothing, and acted stays false. Without a token the host sees a default Caller.
    Use([&](HostState&) { answer = AnswerTo(request, caller.value_or(Caller())); });
    call.acted = true;
    call.answer = answer;
    return {.body = std::move(answer)};
  } catch (const DispatcherException& problem) {
    return Problem(404, problem.what());
  } catch (const WireError& problem) {
    return Problem(400, problem.what());
  } catch (const std::exception& problem) {
    return Problem(500, problem.what());
  }
}

std::string Gate::AnswerTo(const Request& request, const Caller& caller) {
  const Names names(state);
  if (NeedsSignature(request.name)) return Dispatch(caller, request.name, request.body);  // where an id is a key
  std::string answer = Dispatch(caller, request.name, names.WithNames(request.body));
  // Who has looked himself up, as by an alias, expects to be called as he was told then.
  const bool usesOwnName = request.body.find(caller.player.Text()) != request.body.npos;
  // The search is in the body as it came, before WithNames has touched it.
  return usesOwnName ? answer : names.WithOwnId(std::move(answer), caller.player);
}

// Hands exceptions to whoever called instead of turning them into a status. As its Caller has no
// socket, Dispatch refuses the names of "skirmo" here.
std::string Gate::Perform(const Guid& player, const std::string& name, std::string_view body) {
  std::string answer;
  Use([&](HostState&) {
    const Names names(state);
    Caller caller;
    caller.player = state.Current(names.NameOf(player));
    if (NeedsToken(name) && !state.Exists(caller.player)) throw std::invalid_argument("No player " + player.Text());
    const auto identity = state.journal.Get<signet::PrivateIdentity>(PlayerKey(caller.player, "identity"));
    // With several applications the last one in the list wins; with none, the app stays at its
    // default.
    for (const auto& [app, binding] : identity.Applications) caller.app = shared::AppId::From(app).App;
    answer = names.WithOwnId(Dispatch(caller, name, names.WithNames(std::string(body))), caller.player);
  });
  return answer;
}

std::string Gate::Dispatch(const Caller& caller, const std::string& name, std::string_view body) {
  const std::vector<std::string> parts = Split(name, '/');
  // A name has exactly three parts, host, service and method, and "skirmo" answers on a socket
  // only.
  const bool isThere = parts.size() == 3 && hosts.contains(parts[0]) && (parts[0] != "skirmo" || caller.socket);
  const std::string answer = isThere ? hosts.at(parts[0]).Dispatch(caller, parts[1], parts[2], body) : "null";
  // "null" is also what a dispatcher's own lack of an answer looks like, so both cases end here.
  // The throw makes Use roll back.
  if (answer == "null") throw DispatcherException("This server does not offer " + name);
  return answer;
}

void Gate::Use(const std::function<void(HostState&)>& work) {
  // The mutex is not recursive: work must not call Use or another method that takes it, such as
  // FailNext or Calls.
  const std::lock_guard lock(mutex);
  try {
    work(state);
    // Inside the try, so that a commit that fails is rolled back as well.
    state.journal.Commit();
  } catch (...) {
    state.journal.Rollback();
    throw;
  }
}

// ---- What tests ask for

void Gate::FailNext(std::string method, Fault fault, int count) {
  const std::lock_guard lock(mutex);
  // A count of 0 is dropped, because TakeFault counts down only from above 0 and would otherwise
  // repeat it without end, as it does for -1.
  if (count != 0) faults.push_back({std::move(method), std::move(fault), count});
}

Gate::Fault Gate::TakeFault(const std::string& name) {
  const std::lock_guard lock(mutex);
  // Silence goes before an absent host, and that before the planned faults, whose counts do not
  // run down meanwhile. Of several planned faults that fit, the one planned first is taken.
  if (isSilent) return Fault::NoAnswer();
  if (hostsAway.contains(Split(name, '/')[0])) return Fault::Status(503);
  const auto planned = std::ranges::find_if(faults, [&](auto& one) { return IsCallOf(name, one.method); });
  if (planned == faults.end()) return {};
  // Copied first, since erase ends the life of the planned one. A count of 2 goes to 1 at the
  // first call, and to 0 and out of the list at the second.
  const Fault fault = planned->fault;
  if (planned->calls > 0 && --planned->calls == 0) faults.erase(planned);
  return fault;
}

void Gate::SetSilent(bool value) {
  const std::lock_guard lock(mutex);
  isSilent = value;
}

bool Gate::IsSilent() const {
  const std::lock_guard lock(mutex);
  return isSilent;
}

void Gate::SetHostAway(const std::string& host, bool isAway) {
  const std::lock_guard lock(mutex);
  if (isAway) {
    hostsAway.insert(host);
  } else {
    hostsAway.erase(host);
  }
}

void Gate::Heal() {
  const std::lock_guard lock(mutex);
  isSilent = false;
  hostsAway.clear();
  faults.clear();
}

void Gate::SetHook(LocalBackend::Hook value) {
  // Waits for a hook that is running, so the old one is no longer at work when this returns.
  const std::lock_guard lock(hookMutex);
  hook = std::move(value);
}

void Gate::Tell(const Call& call, LocalBackend::Moment moment) {
  // The hook runs without the main mutex and may use the methods that take it. It must not call
  // SetHook or Serve on its own thread, as both would wait for hookMutex, held here.
  const std::lock_guard lock(hookMutex);
  if (hook) hook(call, moment);
}

void Gate::Remember(const Call& call) {
  if (!remembersCalls) return;
  const std::lock_guard lock(mutex);
  callsSize += SizeOf(calls.emplace_back(call));
  // The size is taken off before the call goes. A single call above the limit drops itself too,
  // which leaves an empty list and a sum of 0.
  for (; callsSize > rememberedBytes; calls.pop_front()) callsSize -= SizeOf(calls.front());
}

std::vector<Gate::Call> Gate::Calls(std::string_view method) const {
  const std::lock_guard lock(mutex);
  std::vector<Call> chosen;
  std::ranges::copy_if(calls, std::back_inserter(chosen), [&](auto& call) { return IsCallOf(call.name, method); });
  return chosen;
}

void Gate::ForgetCalls() {
  const std::lock_guard lock(mutex);
  calls.clear();
  // Must go with the list: a sum left over could make Remember drop calls from an empty one.
  callsSize = 0;
}

}  // namespace lumora::backend
