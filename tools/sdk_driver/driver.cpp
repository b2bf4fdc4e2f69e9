#include "tools/sdk_driver/driver.h"

#include <stdexcept>

#include "engine/assets/assets.h"
#include "sdk/content/config/speed_config.h"
#include "tools/sdk_driver/slow_network.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

using namespace std::chrono_literals;
using RealTime = std::chrono::steady_clock;

}  // namespace

ShippedGame::ShippedGame() {
  Assets& assets = world.Use<Assets>();
  assets.classes.Add<General::Settings>();
  assets.classes.Add<TextScriptableObject>();
  assets.classes.Add<BinariesPackage>();
  const bool isOpen = assets.OpenResources(Device::FindShippedFiles() / "resources");
  const auto shipped = isOpen ? assets.Load<General::Settings>("QVSettings") : nullptr;
  const auto values = isOpen ? assets.Load<TextScriptableObject>("Config/DefaultConfig") : nullptr;
  if (!shipped || !values) throw std::runtime_error("The game's content is missing or broken");
  settings = *shipped;
  config = std::make_shared<SpeedConfig>(SpeedConfig::Parse(values->Text));
}

Driver::Driver(ShippedGame& game, const std::filesystem::path& folder, std::string backend)
    : game(game), sdk(game.world, Equip(folder, std::move(backend))) {}

SdkSetup Driver::Equip(const std::filesystem::path& folder, std::string backend) {
  device.ReadMachine();
  device.KeepDataIn(folder);
  device.utcNow = [this] { return DateTime::UtcNow() + TimeSpan(clockShift); };
  device.store->aroundWrite = mortality.Writer();
  return {.device = device,
          .settings = Unowned(game.settings),
          .backend = std::move(backend),
          .config = game.config,
          .aroundWrite = mortality.Writer(),
          .moveFile = mortality.Mover(),
          .removeFile = mortality.Remover(),
          .appStore = mortality.MakeStore(device)};
}

std::string Driver::Perform(const std::string& line) try {
  std::vector<std::string> words = Split(Trim(line), ' ');
  const std::string name = words[0];
  words.erase(words.begin());
  std::erase(words, "");
  const Verb& verb = FindVerb(name, words.size());

  Order order(*this, std::move(words));
  verb.perform(order);
  if (!Until([&] { return order.Answer().has_value(); })) throw std::runtime_error("No answer has come");
  return Replace(*order.Answer(), "\n", " ");
} catch (const std::exception& problem) {
  return Failure + Replace(problem.what(), "\n", " ");
}

bool Driver::Quit() {
  device.store->Save();
  return sdk.Quit();
}

void Driver::SlowDownNetwork() {
  if (sdk.setup.backend == "") throw std::logic_error("There is no server");
  slowNetwork = std::make_shared<SlowNetwork>(sdk);
  sdk.transports.SetRequestProcessor(slowNetwork);
}

// Nothing is under way during a frame, so the same verbs cause the same writes and calls on any machine.
void Driver::Frame(double seconds) {
  if (slowNetwork) {
    slowNetwork->Settle();
  } else {
    sdk.Settle();
  }
  game.world.Step(seconds);
  if (slowNetwork) slowNetwork->SendOne();
}

void Driver::Rest() {
  for (int quietFrames = 0; quietFrames < 2;) {
    const size_t before = mortality.Passed().size();
    Frame(0);
    const bool isBusy = sdk.dispatcher.HasWork() || sdk.transports.ActiveRequests() > 0 || sdk.activeDownloads > 0;
    quietFrames = isBusy || mortality.Passed().size() != before ? 0 : quietFrames + 1;
  }
}

void Driver::Wait(double seconds) {
  for (; seconds > 0; seconds -= World::LongestStep) {
    ShiftClock(std::chrono::duration_cast<TimeSpan>(std::chrono::duration<double>(World::LongestStep)));
    Frame(World::LongestStep);
  }
}

bool Driver::Until(const std::function<bool()>& holds) {
  for (const auto end = RealTime::now() + 30s; Rest(), !holds();) {
    if (RealTime::now() > end) return false;
    if (!sdk.dispatcher.WaitForAction(RealTime::now() + 100ms)) Frame(0.1);
  }
  return true;
}

}  // namespace lumora::driver
