/*
 * Covers the life of the device: how it signs in, its clock, its network, its news and a planned
 * end. Verbs that pass order.Done() or order.Telling() to the SDK are answered when the callback
 * runs; the others have their answer on return. News gathers in the driver's queue until hear
 * takes the oldest or news takes all.
 */
#include <algorithm>
#include <stdexcept>

#include "sdk/core/time/qv_time.h"
#include "tools/sdk_driver/driver.h"
#include "tools/sdk_driver/driver_profile.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

void ChooseStrategy(Order& order) {
  const auto& names = EnumNames<AvailableLogonStrategies>;
  const auto found = std::ranges::find(names, order[0]);
  if (found == std::end(names))
    throw std::invalid_argument("The strategies are " + Listed(names, [](auto name) { return std::string(name); }));
  GeneralApplicationSettings& general = order.driver.game.settings.General;
  // The position of the name becomes the enum's value, so the names must be listed in the enum's
  // order, from 0 on.
  general.LogonStrategy = static_cast<AvailableLogonStrategies>(found - names);
  // The same ID goes to the secondary logon, the custom strategy and the advertising id, so one
  // word serves whichever strategy is chosen. If it is left out, it is empty.
  general.SecondaryLogonId = {order[1], DeviceIdType::CUSTOM, AliasIdType::PlatformLinux};
  QVApi::SetCustomLogonStrategy([id = order[1]] { return id; });
  order.driver.sdk.device.requestAdvertisingId = [&world = order.driver.sdk.world, id = order[1]](auto answer) {
    // The answer is posted and not given at once, so the caller has its return value before it
    // comes. The copies keep id and callback alive until then.
    world.Post([=] { answer({id, true}); });
    return true;
  };
}

void Hear(Order& order) {
  std::deque<std::string>& news = order.driver.news;
  // Until gives false when no news has come, and then there is no front to read.
  if (!order.driver.Until([&] { return !news.empty(); })) throw std::runtime_error("There is no news");
  order.Say(news.front());
  news.pop_front();
}

}  // namespace

// For login, IsOnline is asked inside the callback, so it tells the state after the attempt. The
// news verb empties the queue and tells each piece once, while errors leaves its list as it is and
// can be asked again.
Verbs DeviceVerbs() {
  return {
      {"strategy NAME [ID]", "before init: how a new installation finds its id, and the one that it is told",
       ChooseStrategy},
      {"init", "loads what is saved",
       [](Order& order) { QVApi::Init(std::make_shared<DriverProfile>(), order.Done()); }},
      {"init-threaded", "the same on another thread",
       [](Order& order) { QVApi::MultiThreadInit(std::make_shared<DriverProfile>(), order.Done(), order.Failed()); }},
      {"login", "tells whether the server has answered",
       [](Order& order) { QVApi::Login(order.Telling([] { return QVApi::IsOnline() ? "online" : "offline"; })); }},
      {"device", "the id that the player signs up with", [](Order& order) { order.Say(QVApi::DeviceId()); }},
      {"time", "the one that the player cannot set",
       [](Order& order) { order.Say(QVTime::ReliableUtcNow().IsoText()); }},
      {"shift-clock HOURS", "the device's, for this run",
       [](Order& order) { order.driver.ShiftClock(std::chrono::hours(order.Number(0))); }},
      {"wait SECONDS", "lets frames pass at full speed; what has failed is tried again",
       [](Order& order) { order.driver.Wait(order.Number(0)); }},
      {"slow-network", "from now on calls go one at a time, and a frame and its writes come before each",
       [](Order& order) { order.driver.SlowDownNetwork(); }},
      {"hear", "waits for the next piece of news", Hear},
      {"news", "all that has not been heard",
       [](Order& order) { order.Say(Listed(std::exchange(order.driver.news, {}))); }},
      {"errors", "those that the SDK has logged", [](Order& order) { order.Say(Listed(order.driver.errors)); }},
      {"points", "those passed so far: before and after each write and each answer of the store",
       [](Order& order) { order.Say(Listed(order.driver.mortality.Passed())); }},
      {"die-at POINT VISIT", "is killed when it comes there for the first, second ... time from now on",
       [](Order& order) { order.driver.mortality.DieAt(order[0], order.Number(1)); }},
  };
}

}  // namespace lumora::driver
