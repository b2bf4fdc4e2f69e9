#pragma once
#include <stdexcept>

namespace lumora {

class SdkRuntime;

// One part of the SDK's work. SdkRuntime::Build makes it, and it lives until the SDK ends; since no answer, timer or
// frame callback runs after that, these may hold `this`. With MultiThreadInit its constructor runs on a worker.
class BaseController {
 public:
  struct SingletonException : std::logic_error {
    using logic_error::logic_error;
  };

  virtual ~BaseController() = default;
  BaseController(const BaseController&) = delete;

 protected:
  explicit BaseController(SdkRuntime& sdk) : sdk(sdk) {}
  SdkRuntime& sdk;
};

}  // namespace lumora
