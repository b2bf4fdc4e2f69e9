#pragma once
#include <stdexcept>
#include <string>

#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

struct TallyholdException : std::runtime_error {
  explicit TallyholdException(const std::string& message = "The economy service has failed.")
      : runtime_error(message) {}
};

// The service is unwell; the same request may succeed later.
struct CommonFailureTallyholdException : TallyholdException {
  using TallyholdException::TallyholdException;
};

// A request that cannot wait came before it is known what the server has.
struct UserDataNotSyncedException : TallyholdException {
  UserDataNotSyncedException() : TallyholdException("Login is not fully completed.") {}
};

template <class Exception>
void FailWith(const OnFail& onFail, const Exception& failure) {
  if (onFail) onFail(std::make_exception_ptr(failure));
}

}  // namespace lumora
