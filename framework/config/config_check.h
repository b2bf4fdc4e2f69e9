#pragma once
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <utility>

#include "engine/objects/describe.h"
#include "framework/module_frame/bindings.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {

struct QVGameEvent;

// Looks through each event of this kind, the "eventType" of its content, before it is published: all that the module
// would make of it, and, if players have it already, whether it may change so. Each error that it logs or throws is a
// mistake.
struct EventCheck {
  std::string kind;
  std::function<void(const QVGameEvent& event, const QVGameEvent* published)> run;
};
template <std::invocable<Container&, const QVGameEvent&, const QVGameEvent*> F>
void CheckEvents(Container& module, std::string kind, F check) {
  ProjectOf(module).Bind<EventCheck>().Value(
      {std::move(kind),
       [&module, check](const QVGameEvent& event, const QVGameEvent* published) { check(module, event, published); }});
}

// --- what these checks and those of CheckConfig ask of values. They throw a text that names the path.
[[noreturn]] void Refuse(const QVConfigGroup& node, std::string_view path, const std::string& reason);
// Each group below a node by itself: one mistake hides no other.
void CheckEach(const QVConfigGroup& node, const std::function<void(const QVConfigGroup&)>& check);
void ExpectAtLeast(int64_t least, const QVConfigGroup& node, std::string_view path);  // a whole number of 32 bits
void ExpectText(const QVConfigGroup& node, std::string_view path);                    // that says something
void ExpectPool(const QVConfigGroup& node, std::string_view path);                    // the name of one of rewards
void ExpectOneOf(std::span<const std::string_view> names, const QVConfigGroup& node, std::string_view path);
template <class E>
void ExpectNameOf(const QVConfigGroup& node, std::string_view path) {
  ExpectOneOf(EnumNames<E>, node, path);
}

}  // namespace lumora
