// The small social network over HTTP, below "social/":
//
//   POST   login                      key, permissions               a token; the first login makes the account
//   POST   refresh                                                   the same token, with a new life
//   GET    debug_token?input_token=
//   GET    me?fields=                 id, name, first_name, gender, email, birthday, picture.width(W).height(H)
//   GET    me/friends?fields=&limit=  in pages; "paging" has the address of the "next" one
//   GET    me/apprequests             those that the player has got
//   POST   me/apprequests             to, message, data
//   DELETE REQUEST
//   GET    PERSON/picture?width=&height=
//   POST   app_events                 name, value, parameters
//
// The token stands in the header "Authorization". Refusals have an "error" with "message" and "code".
#pragma once
#include <string>

#include "backend/local/hosts/host.h"
#include "backend/rpc/server/web_server.h"

namespace lumora::backend::social {

struct Question {
  std::string method, path;  // "me/friends"
  std::string query, body, authorization;
};
WebAnswer AnswerTo(HostState& state, const Question& question);

}  // namespace lumora::backend::social
