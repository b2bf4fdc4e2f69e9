// The controls of a LocalBackend over HTTP, by POST to /control/NAME. Arguments stand in a JSON object in the body.
//
//   fail           method, how, [calls: 1, or -1 for all], [status], [text], [acts], [delay: milliseconds]
//                  how: "reset", "noAnswer", "halfBody", "answer" (status, text), "failure" (text: its code), "delay",
//                  "falsified"
//   silence, heal, closeSockets, expireTokens, forgetCalls
//   clock          [now: "2030-01-01T00:00:00.000Z"], [seconds: moves it]; answers with the time
//   calls          [method]
//   players
//   player         id
//   perform        id, name, [body]
//   befriend       person, other: ids at the small social network
//   withdrawSocialTokens
//   appEvents
#pragma once
#include <string>

#include "backend/rpc/server/web_server.h"

namespace lumora {

class LocalBackend;

backend::WebAnswer Control(LocalBackend& backend, const std::string& name, const backend::WebRequest& request);

}  // namespace lumora
