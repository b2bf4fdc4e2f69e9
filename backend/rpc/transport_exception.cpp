/*
 * Turns a stored exception into text by rethrowing it, the standard way to reach its type; null
 * gives "".
 */
#include "backend/rpc/transport_exception.h"

namespace lumora::backend {

std::string MessageOf(const std::exception_ptr& error) {
  try {
    if (error) std::rethrow_exception(error);
    return "";
  } catch (const std::exception& known) {
    return known.what();
  } catch (...) {
    return "Unknown error";
  }
}

}  // namespace lumora::backend
