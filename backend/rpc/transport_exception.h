#pragma once
#include <exception>
#include <optional>
#include <stdexcept>
#include <string>

namespace lumora::backend {

// A call that got no usable answer. Refusals of a service are no exceptions but answers.
class TransportException : public std::runtime_error {
 public:
  TransportException() : std::runtime_error("") {}
  explicit TransportException(const std::string& message) : std::runtime_error(message) {}
  TransportException(const std::string& message, std::optional<int> code)
      : std::runtime_error(message), ResponseCode(code) {}
  TransportException(const std::string& message, std::exception_ptr inner)
      : std::runtime_error(message), Inner(std::move(inner)) {}

  std::optional<int> ResponseCode;  // status of the HTTP answer, if it is to blame
  std::exception_ptr Inner;         // what lies behind it
};

struct RequestTimeoutException : TransportException {
  RequestTimeoutException() : TransportException("Request timed out.") {}
};

struct ConnectionClosedException : TransportException {
  ConnectionClosedException() : TransportException("Connection was closed.") {}
};

// The token is missing or not accepted.
struct UnauthorizedException : TransportException {
  using TransportException::TransportException;
};

// No HTTP answer came.
struct BadConnectionException : TransportException {
  using TransportException::TransportException;
  bool WasSent = false;  // the request went out, at least in part: the server may have acted on it
};

// An answer came that does not read as the result.
struct TransportMarshallingException : TransportException {
  using TransportException::TransportException;
};

// What an exception says about itself.
std::string MessageOf(const std::exception_ptr& error);

}  // namespace lumora::backend
