// Every method of every service and push channel, to test clients and servers on all of them. Only test programs link
// this list.
#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "backend/wire/call.h"
#include "backend/wire/dispatcher.h"

namespace lumora::backend::wire {

struct AnyCall {
  std::unique_ptr<IServiceDispatcher> (*server)();  // one without answers
  const char* method;
  const Type* request;  // null without arguments
  const Type* answer;
  // Has the service's client send the members of this request.
  void (*call)(std::shared_ptr<IClientTransport> transport, std::string_view request, OnAny onAny);
};

// One list for each package that has services.
extern const std::span<const std::span<const AnyCall>> allCalls;

}  // namespace lumora::backend::wire
