// The people of a small social network. Each device has an account there from its first login on.
#pragma once
#include <stdexcept>
#include <string>
#include <vector>

#include "backend/local/hosts/host.h"
#include "base/json.h"

namespace lumora::backend::social {

// Why the network refuses a request, with the number by which its clients know the reason.
struct Refused : std::runtime_error {
  enum Code { BadParameter = 100, BadToken = 190, NoPermission = 200, NoToken = 2500 };
  Refused(Code code, const std::string& message) : runtime_error(message), code(code) {}
  const Code code;
};

// Every account that is handed in or out is an object with "id", "name", "first_name", "gender", "email", "birthday"
// and the ids of "friends".
class People {
 public:
  explicit People(HostState& state) : state(state), journal(state.journal) {}

  // The key is a secret of the device. Answers with the token, the account's id and the permissions it gave.
  Json LogIn(const std::string& key, const Json& permissions);
  struct Visitor {
    Json account;
    Json permissions;
    DateTime tokenEnds;
  };
  Visitor Admit(const std::string& token);  // throws for a token that is missing, unknown, withdrawn or too old
  Json Renew(const std::string& token);     // answers like LogIn
  void WithdrawTokens();                    // everybody's

  bool Exists(const std::string& id) { return journal.Text(AccountKey(id)); }
  Json Find(const std::string& id);  // throws when there is nobody
  void Befriend(const std::string& id, const std::string& other);

  // Requests that players of the game send to their friends. Others get none; their ids are left out of the answer.
  Json SendRequest(const Json& sender, const Json& request);
  Json RequestsTo(const Json& account);
  void DeleteRequest(const Json& account, const std::string& id);  // throws for any but one's own

  // How the app is used; the last thousand events.
  void AddAppEvent(const Json& event);
  std::vector<Json> AppEvents();

 private:
  static std::string AccountKey(const std::string& id);
  Json NewAccount();
  void Keep(const Json& account);
  void AddToList(const std::string& list, const Json& entry, int64_t kept);  // whose entries have numbers

  HostState& state;
  Journal& journal;
};

// Whether the token may speak for this account. Ids that the network has not given out belong to nobody, and so to
// anybody: tests use them.
bool MaySpeakFor(HostState& state, const std::string& account, const std::string& token);

}  // namespace lumora::backend::social
