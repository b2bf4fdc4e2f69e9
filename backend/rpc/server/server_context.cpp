/*
 * Reads a caller's authorization from a header value; an empty one clears it and succeeds.
 */
#include "backend/rpc/server/server_context.h"

namespace lumora::backend {

bool SystemContext::UpdateAuth(std::string_view value) {
  Auth = nullptr;
  if (value.empty()) return true;
  Auth = AuthMethod::ForValue(value);
  return Auth->FromValue(value);
}

}  // namespace lumora::backend
