#include "backend/local/hosts/social_people.h"

#include <openssl/crypto.h>
#include <openssl/sha.h>

#include <algorithm>

#include "base/text.h"

namespace lumora::backend::social {
namespace {

constexpr std::chrono::hours tokenLife(24 * 60);
constexpr size_t keptLogins = 8;  // of an account: so many devices can use it side by side
constexpr int64_t keptRequests = 200, keptEvents = 1000;
constexpr size_t mostRecipients = 50, longestText = 1000;

struct Person {
  const char *firstName, *gender;
};
constexpr Person firstNames[] = {{"Ada", "female"},   {"Ben", "male"},   {"Clara", "female"}, {"David", "male"},
                                 {"Emma", "female"},  {"Felix", "male"}, {"Greta", "female"}, {"Henry", "male"},
                                 {"Ida", "female"},   {"Jonas", "male"}, {"Kira", "female"},  {"Leo", "male"},
                                 {"Marie", "female"}, {"Noah", "male"},  {"Olivia", "female"}};
constexpr const char* lastNames[] = {"Berg", "Carter", "Dahl",  "Ellis", "Frost", "Hansen", "Keller",
                                     "Lane", "Moreau", "Novak", "Quinn", "Rossi", "Weber"};
constexpr std::string_view grantable[] = {"public_profile", "user_friends", "email", "user_birthday"};

std::string Digest(std::string_view secret) {
  unsigned char digest[SHA256_DIGEST_LENGTH];
  SHA256(reinterpret_cast<const unsigned char*>(secret.data()), secret.size(), digest);
  return ToBase64({reinterpret_cast<const char*>(digest), sizeof(digest)});
}

bool IsSame(const std::string& a, const std::string& b) {
  return a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}

bool IsId(std::string_view text) {
  return !text.empty() && text.size() <= 20 && std::ranges::all_of(text, [](char c) { return c >= '0' && c <= '9'; });
}

// The account's id begins each of its tokens.
std::string OwnerOf(const std::string& token) { return token.substr(0, token.find('-')); }

Json LoginAnswer(const Json& account, const std::string& token, const Json& login) {
  return Json::Object(
      {{"access_token", token}, {"user_id", account.At("id")}, {"permissions", login.At("permissions")}});
}

// Cut between two letters, so that it stays a text.
std::string Shortened(const Json* text) {
  if (!text) return "";
  size_t end = std::min(text->Text().size(), longestText);
  while (end < text->Text().size() && (text->Text()[end] & 0xC0) == 0x80) --end;
  return text->Text().substr(0, end);
}

std::string Number(int64_t number) { return std::to_string(1'000'000'000'000 + number); }  // sorted by age

}  // namespace

std::string People::AccountKey(const std::string& id) { return "social/account/" + (IsId(id) ? id : "none"); }

void People::Keep(const Json& account) { journal.PutText(AccountKey(account.At("id").Text()), account.Write()); }

Json People::Find(const std::string& id) {
  const std::string* account = journal.Text(AccountKey(id));
  if (!account) throw Refused(Refused::BadParameter, "There is nobody with this id.");
  return Json::Parse(*account);
}

Json People::NewAccount() {
  const uint64_t chance = std::stoull(Replace(Guid::New().Text(), "-", "").substr(0, 12), nullptr, 16);
  const std::string id = std::to_string(100'000'000'000'000 + chance);
  const Person& person = firstNames[chance % std::size(firstNames)];
  const std::string lastName = lastNames[chance / 100 % std::size(lastNames)];
  const DateTime birthday = DateTime(1960, 1, 1) + std::chrono::hours(24) * static_cast<int>(chance % 15000);
  return Json::Object({{"id", id},
                       {"name", person.firstName + (' ' + lastName)},
                       {"first_name", person.firstName},
                       {"gender", person.gender},
                       {"email", ToLower(person.firstName + ('.' + lastName)) + '.' + id.substr(11) + "@example.org"},
                       {"birthday", birthday.Text("MM/dd/yyyy")},
                       {"friends", Json::List()},
                       {"logins", Json::List()}});
}

Json People::LogIn(const std::string& key, const Json& permissions) {
  if (key.size() < 16) throw Refused(Refused::BadParameter, "This is no key of a device.");
  const std::string keyOfDevice = "social/device/" + Digest(key);
  const auto known = journal.Find<std::string>(keyOfDevice);
  Json account = known ? Find(*known) : NewAccount();
  if (!known) journal.Put(keyOfDevice, account.At("id").Text());

  const std::string token = account.At("id").Text() + '-' + Replace(Guid::New().Text() + Guid::New().Text(), "-", "");
  Json granted = Json::List();
  for (const std::string_view one : grantable)
    if (std::ranges::count(permissions.Items(), Json(one))) granted.Add(one);
  const Json login = Json::Object(
      {{"token", Digest(token)}, {"ends", (state.Now() + tokenLife).WireText()}, {"permissions", granted}});
  std::vector<Json>& logins = account["logins"].Items();
  if (logins.size() == keptLogins) logins.erase(logins.begin());
  logins.push_back(login);
  Keep(account);
  return LoginAnswer(account, token, login);
}

People::Visitor People::Admit(const std::string& token) {
  if (token.empty()) throw Refused(Refused::NoToken, "An access token must be used here.");
  if (Exists(OwnerOf(token))) {
    Json account = Find(OwnerOf(token));
    for (const Json& login : account.At("logins").Items()) {
      const auto ends = DateTime::ParseWire(login.At("ends").Text());
      if (!IsSame(login.At("token").Text(), Digest(token)) || !ends || *ends <= state.Now()) continue;
      const Json permissions = login.At("permissions");
      return {std::move(account), permissions, *ends};
    }
  }
  throw Refused(Refused::BadToken, "The access token is unknown, withdrawn or too old.");
}

Json People::Renew(const std::string& token) {
  Json account = Admit(token).account;
  const auto login = std::ranges::find_if(account["logins"].Items(),
                                          [&](const Json& one) { return one.At("token").Text() == Digest(token); });
  (*login)["ends"] = (state.Now() + tokenLife).WireText();
  Keep(account);
  return LoginAnswer(account, token, *login);
}

void People::WithdrawTokens() {
  for (const std::string& key : journal.Keys("social/account/")) {
    Json account = Json::Parse(*journal.Text(key));
    account["logins"] = Json::List();
    Keep(account);
  }
}

void People::Befriend(const std::string& id, const std::string& other) {
  if (id == other) throw Refused(Refused::BadParameter, "Nobody is a friend of oneself.");
  Find(other);
  for (const auto& [one, friendOfIt] : {std::pair(id, other), std::pair(other, id)}) {
    Json account = Find(one);
    if (std::ranges::count(account.At("friends").Items(), Json(friendOfIt))) continue;
    account["friends"].Add(friendOfIt);
    Keep(account);
  }
}

void People::AddToList(const std::string& list, const Json& entry, int64_t kept) {
  const auto count = journal.Get<int64_t>("social/count/" + list);
  journal.PutText("social/" + list + '/' + Number(count), entry.Write());
  journal.Erase("social/" + list + '/' + Number(count - kept));
  journal.Put("social/count/" + list, count + 1);
}

Json People::SendRequest(const Json& sender, const Json& request) {
  if (request.At("to").Items().size() > mostRecipients)
    throw Refused(Refused::BadParameter, "A request has too many recipients.");
  Json reached = Json::List();
  for (const Json& recipient : request.At("to").Items()) {
    if (!std::ranges::count(sender.At("friends").Items(), recipient)) continue;
    if (std::ranges::count(reached.Items(), recipient)) continue;
    const std::string list = "request/" + recipient.Text();
    const std::string id = Number(journal.Get<int64_t>("social/count/" + list)) + '_' + recipient.Text();
    AddToList(list,
              Json::Object({{"id", id},
                            {"from", Json::Object({{"id", sender.At("id")}, {"name", sender.At("name")}})},
                            {"message", Shortened(request.Find("message"))},
                            {"data", Shortened(request.Find("data"))},
                            {"created_time", state.Now().WireText()}}),
              keptRequests);
    reached.Add(recipient);
  }
  return Json::Object({{"request", Guid::New().Text()}, {"to", reached}});
}

Json People::RequestsTo(const Json& account) {
  Json requests = Json::List();
  for (const std::string& key : journal.Keys("social/request/" + account.At("id").Text() + '/'))
    requests.Add(Json::Parse(*journal.Text(key)));
  return requests;
}

void People::DeleteRequest(const Json& account, const std::string& id) {
  const std::vector<std::string> parts = Split(id, '_');
  const std::string key = "social/request/" + account.At("id").Text() + '/' + parts[0];
  if (parts.size() != 2 || parts[1] != account.At("id").Text() || !IsId(parts[0]) || !journal.Text(key))
    throw Refused(Refused::BadParameter, "You have no such request.");
  journal.Erase(key);
}

void People::AddAppEvent(const Json& event) { AddToList("event", event, keptEvents); }

std::vector<Json> People::AppEvents() {
  std::vector<Json> events;
  for (const std::string& key : journal.Keys("social/event/")) events.push_back(Json::Parse(*journal.Text(key)));
  return events;
}

bool MaySpeakFor(HostState& state, const std::string& account, const std::string& token) {
  People people(state);
  if (!people.Exists(account)) return true;
  try {
    return people.Admit(token).account.At("id").Text() == account;
  } catch (const Refused&) {
    return false;
  }
}

}  // namespace lumora::backend::social
