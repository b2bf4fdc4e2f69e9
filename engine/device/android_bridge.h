#pragma once
#include <stdexcept>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace lumora {

// The way to Android's own classes. Numbers, texts and truths cross it as they are, an object as a value that only the
// bridge understands. What fails throws; by itself, this class is the bridge of every other system, where all fails.
class AndroidBridge {
 public:
  using Arguments = std::vector<Json>;

  virtual ~AndroidBridge() = default;
  virtual Json CurrentActivity() { NotHere(); }
  virtual Json New(std::string_view /*className*/, const Arguments& = {}) { NotHere(); }
  virtual Json CallStatic(std::string_view /*className*/, std::string_view /*method*/, const Arguments& = {}) {
    NotHere();
  }
  virtual Json Call(const Json& /*object*/, std::string_view /*method*/, const Arguments& = {}) { NotHere(); }
  virtual Json Field(const Json& /*object*/, std::string_view /*name*/) { NotHere(); }

 private:
  [[noreturn]] static void NotHere() { throw std::runtime_error("Android is not here."); }
};

}  // namespace lumora
