/*
 * Adds options to the debug panel for the speed of the game clock, deliberate errors, the shop and
 * the user's id. The speed is not stored here: reading looks up the clock's scale in Speeds and
 * writing sets it from there, so the panel shows changes made elsewhere too.
 */
#include "modules/debug_options/system_options.h"

#include <stdexcept>

#include "base/log.h"
#include "engine/device/device.h"
#include "framework/contracts/shop.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

struct TimeScaleSpeed {
  const char* name;
  double scale;
};
// The scales are powers of two, which floating point holds exactly, so the search by equality in
// read finds them.
constexpr TimeScaleSpeed Speeds[] = {
    {"SlowDownX4", 0.25}, {"SlowDownX2", 0.5}, {"Normal", 1}, {"SpeedUpX2", 2}, {"SpeedUpX4", 4}};

}  // namespace

void SystemOptions::Initialize() {
  Panel().Add({.category = "Utils",
               .name = "TimeScaleSp",
               .order = 1,
               .kind = DebugOption::Kind::Choice,
               .read =
                   [this] {
                     const auto* now = std::ranges::find(Speeds, world->clock.scale, &TimeScaleSpeed::scale);
                     // A scale that is not in the table, such as 8, is shown as an empty choice.
                     return now == std::end(Speeds) ? "" : now->name;
                   },
               .write =
                   [this](const std::string& name) {
                     // Expects one of the names that choices lists.
                     world->clock.scale = std::ranges::find(Speeds, name, &TimeScaleSpeed::name)->scale;
                   },
               .choices =
                   [] {
                     std::vector<std::string> names;
                     for (const TimeScaleSpeed& speed : Speeds) names.emplace_back(speed.name);
                     return names;
                   }});
  Panel().Add("Utils", "ThrowException", 2, [] { throw std::runtime_error("Test exception"); });
  Panel().Add("Utils", "LogError", 3, [] { log::Error("Test error log"); });
  Panel().Add("Shop", "Open Shop", 0, [this] { Fire(OpenShopSignal{}); });
  // It has no write, so the id is there to be read.
  Panel().Add({.category = "System", .name = "UserId", .kind = DebugOption::Kind::Text, .read = [] {
                 return QVApi::UserId().Text();
               }});
  Panel().Add("System", "CopyUserIdToBuffer", 0, [] { Device::Current().writeClipboard(QVApi::UserId().Text()); });
}

}  // namespace lumora
