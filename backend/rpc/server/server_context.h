#pragma once
#include <memory>
#include <string_view>

#include "backend/rpc/authorization.h"
#include "backend/wire/dispatcher.h"

namespace lumora::backend {

// What the servers themselves know about a caller.
struct SystemContext {
  std::shared_ptr<AuthMethod> Auth;  // as the caller claims it; none: it said nothing

  // Takes the value of an "Authorization" header. False when the value could not be read.
  bool UpdateAuth(std::string_view value);
};

// What service implementations get from either server.
struct ServerContext : ICallContext {
  SystemContext System;
};

}  // namespace lumora::backend
