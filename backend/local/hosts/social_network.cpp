#include "backend/local/hosts/social_network.h"

#include <algorithm>

#include "backend/local/hosts/portrait.h"
#include "backend/local/hosts/social_people.h"
#include "backend/rpc/authorization.h"
#include "backend/wire/url_escaper.h"
#include "base/json_text.h"
#include "base/text.h"

namespace lumora::backend::social {
namespace {

constexpr int largestPage = 200, largestPicture = 512;
constexpr size_t longestEvent = 4000;

std::string ParameterOf(const Question& question, std::string_view name) {
  for (const std::string& part : Split(question.query, '&')) {
    const size_t sign = part.find('=');
    if (sign != part.npos && part.substr(0, sign) == name) return UrlEscaper::UnEscape(part.substr(sign + 1));
  }
  return "";
}

int NumberOf(std::string_view name, const std::string& text, int fallback, int least, int most) {
  if (text.empty()) return fallback;
  const bool isNumber = JsonNumberLength(text) == text.size();
  const auto number = isNumber ? NearestInteger(text).As<int>() : std::nullopt;
  if (number && *number >= least && *number <= most) return *number;
  throw Refused(Refused::BadParameter, "The value of " + std::string(name) + " is out of range.");
}

// One person, with the fields that were asked for: "id,name,picture.width(32).height(32)".
Json Described(const HostState& state, const Json& account, const std::string& fields, const Json& permissions) {
  const auto isGranted = [&](std::string_view field) {
    const auto allows = [&](const char* one) { return std::ranges::count(permissions.Items(), Json(one)) > 0; };
    return field == "email" ? allows("email") : field == "birthday" ? allows("user_birthday") : true;
  };
  Json person = Json::Object({{"id", account.At("id")}});
  for (const std::string& field : Split(fields.empty() ? "name" : fields, ',')) {
    const size_t dot = field.find('.');
    if (field.substr(0, dot) == "picture") {
      const auto side = [&](const std::string& name) {
        const size_t at = field.find('.' + name + '(');
        if (at == field.npos) return 50;
        const size_t from = at + name.size() + 2;
        return NumberOf(name, field.substr(from, field.find(')', from) - from), 50, 1, largestPicture);
      };
      const int width = side("width"), height = side("height");
      const std::string address = state.address + "social/" + account.At("id").Text() +
                                  "/picture?width=" + std::to_string(width) + "&height=" + std::to_string(height);
      person["picture"]["data"] = Json::Object({{"url", address}, {"width", width}, {"height", height}});
    } else if (std::ranges::count(
                   std::initializer_list<std::string_view>{"name", "first_name", "gender", "email", "birthday"},
                   field)) {
      if (isGranted(field)) person[field] = account.At(field);
    } else if (field != "id") {
      throw Refused(Refused::BadParameter, "There is no such field.");
    }
  }
  return person;
}

Json FriendsOf(const HostState& state, People& people, const People::Visitor& visitor, const Question& question) {
  if (!std::ranges::count(visitor.permissions.Items(), Json("user_friends")))
    throw Refused(Refused::NoPermission, "The player does not show the friends.");
  const std::vector<Json>& friends = visitor.account.At("friends").Items();
  const std::string fields = ParameterOf(question, "fields");
  const int limit = NumberOf("limit", ParameterOf(question, "limit"), 25, 1, largestPage);
  const auto first = static_cast<size_t>(NumberOf("after", ParameterOf(question, "after"), 0, 0, INT32_MAX));
  const size_t end = std::min(friends.size(), first + limit);
  Json page = Json::Object({{"data", Json::List()}});
  for (size_t i = first; i < end; ++i)
    page["data"].Add(Described(state, people.Find(friends[i].Text()), fields, Json::List()));
  if (end < friends.size() && first < end) {
    page["paging"]["next"] = state.address + "social/me/friends?fields=" + UrlEscaper::Escape(fields) +
                             "&limit=" + std::to_string(limit) + "&after=" + std::to_string(end);
  }
  return page;
}

// Of a bad token it says what is wrong with it, which is no refusal.
Json TokenFacts(People& people, const std::string& token) {
  Json data = Json::Object();
  try {
    const People::Visitor owner = people.Admit(token);
    data = Json::Object({{"is_valid", true},
                         {"user_id", owner.account.At("id")},
                         {"expires_at", static_cast<int64_t>(owner.tokenEnds.UnixSeconds())},
                         {"scopes", owner.permissions}});
  } catch (const Refused& refusal) {
    data["error"] = Json::Object({{"code", static_cast<int>(refusal.code)}, {"message", refusal.what()}});
    data["is_valid"] = false;
  }
  return Json::Object({{"data", data}});
}

Json Act(HostState& state, const Question& question) {
  People people(state);
  AuthToken bearer;
  const std::string token = bearer.FromValue(question.authorization) ? bearer.Token : "";
  const std::string what = question.method + ' ' + question.path;
  const Json done = Json::Object({{"success", true}});

  if (what == "POST login") {
    const Json body = Json::Parse(question.body);
    return people.LogIn(body.At("key").Text(), body.At("permissions"));
  }
  if (what == "POST app_events") {
    if (question.body.size() > longestEvent) throw Refused(Refused::BadParameter, "The event is too long.");
    const Json event = Json::Parse(question.body);
    if (event.At("name").Text().empty()) throw Refused(Refused::BadParameter, "The event has no name.");
    return people.AddAppEvent(event), done;
  }
  if (what == "POST refresh") return people.Renew(token);
  const People::Visitor visitor = people.Admit(token);
  if (what == "GET debug_token") return TokenFacts(people, ParameterOf(question, "input_token"));
  if (what == "GET me") return Described(state, visitor.account, ParameterOf(question, "fields"), visitor.permissions);
  if (what == "GET me/friends") return FriendsOf(state, people, visitor, question);
  if (what == "GET me/apprequests") return Json::Object({{"data", people.RequestsTo(visitor.account)}});
  if (what == "POST me/apprequests") return people.SendRequest(visitor.account, Json::Parse(question.body));
  if (question.method == "DELETE") return people.DeleteRequest(visitor.account, question.path), done;
  throw Refused(Refused::BadParameter, "This network does not offer that.");
}

}  // namespace

WebAnswer AnswerTo(HostState& state, const Question& question) {
  const auto refuse = [&state](int code, const std::string& message) {
    state.journal.Rollback();  // of what was done before the mistake was found
    const Json error = Json::Object(
        {{"message", message}, {"type", "OAuthException"}, {"code", code}, {"fbtrace_id", Guid::New().Text()}});
    return WebAnswer{.status = 400, .body = Json::Object({{"error", error}}).Write()};
  };
  try {
    const std::vector<std::string> parts = Split(question.path, '/');
    if (question.method != "GET" || parts.size() != 2 || parts[1] != "picture")
      return {.body = Act(state, question).Write()};
    People(state).Find(parts[0]);
    const auto side = [&](const char* name) {
      return NumberOf(name, ParameterOf(question, name), 50, 1, largestPicture);
    };
    return {.body = DrawPortrait(parts[0], side("width"), side("height")), .type = "image/png"};
  } catch (const Refused& refusal) {
    return refuse(refusal.code, refusal.what());
  } catch (const JsonError& error) {
    return refuse(Refused::BadParameter, error.what());
  }
}

}  // namespace lumora::backend::social
