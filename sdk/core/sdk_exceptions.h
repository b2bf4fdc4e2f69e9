#pragma once
#include <cstdint>
#include <exception>
#include <stdexcept>
#include <string>

namespace lumora::backend::shared {
enum class GenericFailureCode : int32_t;
struct GenericFailure;
}  // namespace lumora::backend::shared

namespace lumora {

// A call was made before the SDK had finished initialising.
struct SdkNotInitedException : std::runtime_error {
  explicit SdkNotInitedException(const std::string& message = "") : runtime_error(message) {}
};

struct UserNotLoggedInException : std::runtime_error {
  explicit UserNotLoggedInException(const std::string& message = "") : runtime_error(message) {}
};

struct QVNotFoundValueException : std::runtime_error {
  explicit QVNotFoundValueException(const std::string& path) : runtime_error("Value \"" + path + "\" not found.") {}
};

struct QVWrongTypeException : std::runtime_error {
  QVWrongTypeException(const std::string& path, const std::string& expected, const std::string& actual)
      : runtime_error("Value \"" + path + "\" isn't type " + expected + " (but " + actual + ").") {}
};

// A service has refused.
struct GenericFailureException : std::runtime_error {
  explicit GenericFailureException(const backend::shared::GenericFailure& failure);
  std::string FailureMessage;
  backend::shared::GenericFailureCode FailureCode;
};

// Whether the service has surely done nothing: the call never went out, or the answer refuses it.
bool WasRefused(const std::exception_ptr& failure);

// The failure as an E, or null; it lives as long as the pointer that holds it.
template <class E>
const E* FailureAs(const std::exception_ptr& failure) {
  try {
    if (failure) std::rethrow_exception(failure);
  } catch (const E& found) {
    return &found;
  } catch (...) {
  }
  return nullptr;
}

}  // namespace lumora
