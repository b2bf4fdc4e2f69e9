#pragma once
#include <exception>
#include <functional>
#include <utility>

namespace lumora {

// Hears why a call of the SDK failed. Like every callback, it may be empty.
using OnFail = std::function<void(std::exception_ptr)>;

// Calls the game back. What the game throws is logged, and never unwinds into the SDK.
struct SafeCallback {
  template <class... Args, class... Given>
  static void Call(const std::function<void(Args...)>& callback, Given&&... arguments) {
    if (callback) Guard([&] { callback(std::forward<Given>(arguments)...); });
  }
  // An empty callback stays empty.
  template <class... Args>
  static std::function<void(Args...)> Wrap(std::function<void(Args...)> callback) {
    if (!callback) return {};
    return [callback = std::move(callback)](Args... arguments) { Call(callback, std::forward<Args>(arguments)...); };
  }
  // The same for each handler of an event: one that throws keeps nobody else from hearing.
  template <class Event, class... Given>
  static void Fire(const Event& event, Given&&... arguments) {
    event.FireEach([](const auto& call) { Guard(call); }, std::forward<Given>(arguments)...);
  }

 private:
  template <class Work>
  static void Guard(const Work& work) {
    try {
      work();
    } catch (const std::exception& error) {
      LogError(error);
    }
  }
  static void LogError(const std::exception& error);
};

// The same, but calls wait, in their order, until the SDK is initialised.
struct SafeCallbackAfterInit {
  template <class... Args, class... Given>
  static void Call(const std::function<void(Args...)>& callback, Given... arguments) {
    if (callback) Deliver([=] { callback(arguments...); });
  }
  template <class Event, class... Given>
  static void Fire(const Event& event, Given... arguments) {
    Deliver([=, &event] { SafeCallback::Fire(event, arguments...); });
  }

 private:
  static void Deliver(std::function<void()> call);
};

}  // namespace lumora
