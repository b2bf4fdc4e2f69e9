#include "backend/local/controls.h"

#include <algorithm>
#include <map>

#include "backend/local/local_backend.h"

namespace lumora {
namespace {

Json ArgumentOr(const Json& arguments, std::string_view name, Json fallback) {
  const Json* value = arguments.Find(name);
  return value ? *value : fallback;
}

Guid PlayerArgument(const Json& arguments) {
  const std::optional<Guid> id = Guid::Parse(arguments.At("id").Text());
  if (!id) arguments.At("id").Fail("expected a GUID");
  return *id;
}

LocalBackend::Fault FaultArgument(const Json& arguments) {
  using Kind = LocalBackend::Fault::Kind;
  const std::map<std::string, Kind> kinds{
      {"delay", Kind::None},    {"reset", Kind::Reset},     {"noAnswer", Kind::NoAnswer},  {"halfBody", Kind::HalfBody},
      {"answer", Kind::Answer}, {"failure", Kind::Failure}, {"falsified", Kind::Falsified}};
  const auto kind = kinds.find(arguments.At("how").Text());
  if (kind == kinds.end()) arguments.At("how").Fail("no such fault");
  return {.kind = kind->second,
          .status = ArgumentOr(arguments, "status", 200).Int(),
          .text = ArgumentOr(arguments, "text", kind->second == Kind::Failure ? "UnexpectedException" : "").Text(),
          .acts = ArgumentOr(arguments, "acts", kind->second == Kind::Falsified).Bool(),
          .delay = std::chrono::milliseconds(std::max(ArgumentOr(arguments, "delay", 0).Int(), 0))};
}

Json ControlClock(LocalBackend& backend, const Json& arguments) {
  if (const Json* now = arguments.Find("now")) {
    const std::optional<DateTime> time = DateTime::ParseWire(now->Text());
    if (!time) now->Fail("expected a time");
    backend.SetClock(*time);
  }
  backend.MoveClock(std::chrono::seconds(ArgumentOr(arguments, "seconds", 0).Int()));
  return backend.Now().WireText();
}

// Nothing for an unknown name.
std::optional<Json> RunControl(LocalBackend& backend, const std::string& name, const Json& arguments) {
  Json answer = Json::List();
  if (name == "fail") {
    backend.FailNext(arguments.At("method").Text(), FaultArgument(arguments), ArgumentOr(arguments, "calls", 1).Int());
  } else if (name == "silence") {
    backend.SetSilent(true);
  } else if (name == "heal") {
    backend.Heal();
  } else if (name == "closeSockets") {
    backend.CloseSockets();
  } else if (name == "expireTokens") {
    backend.ExpireTokens();
  } else if (name == "forgetCalls") {
    backend.ForgetCalls();
  } else if (name == "clock") {
    return ControlClock(backend, arguments);
  } else if (name == "calls") {
    for (const LocalBackend::Call& call : backend.Calls(ArgumentOr(arguments, "method", "").Text())) {
      answer.Add(Json::Object({{"name", call.name},
                               {"body", call.body},
                               {"player", call.player.Text()},
                               {"status", call.status},
                               {"answer", call.answer},
                               {"acted", call.acted}}));
    }
  } else if (name == "players") {
    for (const Guid& player : backend.Players()) answer.Add(player.Text());
  } else if (name == "player") {
    return backend.Player(PlayerArgument(arguments));
  } else if (name == "perform") {
    const std::string body = ArgumentOr(arguments, "body", nullptr).Write();
    return backend.Perform(PlayerArgument(arguments), arguments.At("name").Text(), body);
  } else if (name == "befriend") {
    backend.Befriend(arguments.At("person").Text(), arguments.At("other").Text());
  } else if (name == "withdrawSocialTokens") {
    backend.WithdrawSocialTokens();
  } else if (name == "appEvents") {
    return Json::List(backend.AppEvents());
  } else {
    return std::nullopt;
  }
  return answer;
}

}  // namespace

backend::WebAnswer Control(LocalBackend& backend, const std::string& name, const backend::WebRequest& request) {
  // Not for a page in a browser on this machine, which names its origin whenever it posts.
  if (request.method != "POST" || !backend::FindHeader(request.headers, "Origin").empty()) return {.status = 403};
  try {
    const auto answer = RunControl(backend, name, request.body.empty() ? Json::Object() : Json::Parse(request.body));
    return answer ? backend::WebAnswer{.body = answer->Write()} : backend::WebAnswer{.status = 404};
  } catch (const std::exception& problem) {
    return {.status = 400, .body = problem.what(), .type = "text/plain"};
  }
}

}  // namespace lumora
