/*
 * Routes each signal to a channel, an event found by the signal's C++ type or by its full name.
 * Declare fills both maps, and the channels are held by pointer, so those in the name map stay
 * valid when the other map grows.
 */
#include "engine/services/signals.h"

#include "base/log.h"

namespace lumora {

void SignalBus::Declare(std::type_index type, const std::string& name, Make make) {
  auto& channel = channels[type];
  // A second declaration keeps the channel and with it the handlers.
  if (!channel) channel = std::make_unique<Channel>();
  channel->make = make;
  names[name] = channel.get();
}

SignalBus::Channel& SignalBus::Find(std::type_index type, const std::string& name) {
  const auto found = channels.find(type);
  if (found != channels.end()) return *found->second;
  log::Error("Signal " + name + " was not declared");
  // From now on the type has a channel, so the error is logged once. Without a make function,
  // Create passes it over.
  Declare(type, name, nullptr);
  return *channels[type];
}

void SignalBus::Fire(std::type_index type, const std::string& name, const void* signal) {
  Find(type, name).Fire(signal);
}

void SignalBus::Fire(const AnySignal& signal) { Fire(*signal.type, *signal.fullName, signal.signal.get()); }

Subscription SignalBus::On(std::type_index type, const std::string& name, Handler handler) {
  return Find(type, name).On([handler = std::move(handler)](const void* signal) {
    log::Guarded([&] { handler(signal); });
  });
}

std::optional<AnySignal> SignalBus::Create(std::string_view shortName) const {
  for (const auto& [name, channel] : names)
    if (channel->make && ShortName(name) == shortName) return channel->make();
  return {};
}

Subscription SignalBus::OnName(std::string_view fullName, std::function<void()> handler) {
  Channel** channel = names.Find(fullName);
  if (!channel) {
    log::Error("Signal " + std::string(fullName) + " was not declared");
    return {};
  }
  return (*channel)->On([handler = std::move(handler)](const void*) { log::Guarded(handler); });
}

}  // namespace lumora
