#pragma once
#include <exception>
#include <functional>

namespace lumora {

// What contracts call back. Any of them may be empty; Call() then does nothing.
using Callback = std::function<void()>;
template <class T>
using OnSuccess = std::function<void(T)>;
using OnFailure = std::function<void(const std::exception& error)>;

template <class... Parameters, class... Arguments>
void Call(const std::function<void(Parameters...)>& callback, Arguments&&... arguments) {
  if (callback) callback(std::forward<Arguments>(arguments)...);
}

}  // namespace lumora
