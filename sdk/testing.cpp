/*
 * Runs the SDK on a simulated device whose clock moves with its frames, and can shorten or hold
 * back chosen network calls. Open builds a World and an ApiController on it, Start and Launch go
 * on from there, and the waiting methods alternate between settling the network and stepping a
 * frame. Use makes a device current first, because the static facades answer for the current one.
 */
#include "sdk/testing.h"

#include <map>
#include <stdexcept>

#include "backend/rpc/server/request_processor.h"
#include "sdk/content/config/testing.h"
#include "sdk/session/login/qv_linker.h"

namespace lumora {
namespace {

// The network as it is, but for the calls whose addresses hold a text.
struct TestNetwork : backend::EngineWebRequestProcessor {
  // The client borrows the SDK's dispatcher without owning it, so the SDK must outlive its use.
  TestNetwork(SdkRuntime& sdk, std::string calls)
      : EngineWebRequestProcessor(std::make_shared<backend::HttpClient>(Unowned(sdk.dispatcher))),
        calls(std::move(calls)) {}
  bool Concerns(const std::string& url) const { return url.find(calls) != url.npos; }
  const std::string calls;
};

struct HurriedNetwork : TestNetwork {
  using TestNetwork::TestNetwork;
  backend::HttpRequest CreateEngineWebRequest(const backend::RequestProcessorInput& input) const override {
    backend::HttpRequest request = TestNetwork::CreateEngineWebRequest(input);
    // Counts for each URL apart: its first and second requests are hurried, and the third has its
    // whole time. Other calls are not counted.
    if (Concerns(request.url) && ++asked[request.url] <= 2) request.timeout /= 100;
    return request;
  }
  // Mutable because the overridden method is const.
  mutable std::map<std::string, int> asked;
};

struct HoldingNetwork : TestNetwork {
  using TestNetwork::TestNetwork;
  void ProcessRequest(backend::RequestProcessorInput input, Callback callback) override {
    if (!Concerns(input.Url)) return TestNetwork::ProcessRequest(std::move(input), std::move(callback));
    // The request is sent at once and just its answer is held. Whether to hold is decided when the
    // answer arrives, so one that comes after Release goes straight through.
    TestNetwork::ProcessRequest(std::move(input), [this, callback = std::move(callback)](const auto& output) {
      if (!isHolding) return callback(output);
      held.push_back([callback, output] { callback(output); });
    });
  }
  void Release() {
    isHolding = false;
    // The list is emptied before the answers run, so an answer that causes further calls cannot
    // disturb the loop.
    for (const auto& answer : std::exchange(held, {})) answer();
  }
  bool isHolding = true;
  std::vector<std::function<void()>> held;
};

}  // namespace

std::shared_ptr<General::Settings> ShippedSettings() {
  // The file is read and parsed once, and each caller gets a copy that it can change without
  // touching the others.
  static const General::Settings shipped = [] {
    Json document = Json::Parse(ReadFile("content/resources/QVSettings.json").value());
    document.Remove("class");
    General::Settings read;
    FieldReader reader;
    LayoutOf<General::Settings>().Read(static_cast<Described*>(&read), document, reader);
    return read;
  }();
  return std::make_shared<General::Settings>(shipped);
}

SdkSetup OfflineSdk(const Json& config) {
  return {.settings = ShippedSettings(), .backend = "", .config = ConfigOf(config)};
}

void HurryTimeOuts(SdkRuntime& sdk, const std::string& calls) {
  sdk.transports.SetRequestProcessor(std::make_shared<HurriedNetwork>(sdk, calls));
}

std::function<void()> HoldAnswers(SdkRuntime& sdk, const std::string& calls) {
  const auto network = std::make_shared<HoldingNetwork>(sdk, calls);
  sdk.transports.SetRequestProcessor(network);
  // Shares ownership of the network, so the answers can still be released after another processor
  // has taken its place.
  return [network] { network->Release(); };
}

// The new Guid keeps the folders of devices that run side by side apart.
TestFolder::TestFolder() : path(std::filesystem::temp_directory_path() / ("lumora_" + Guid::New().Text())) {
  std::filesystem::create_directories(path);
}
TestFolder::~TestFolder() { std::filesystem::remove_all(path); }

// The setup is filled from device, settings and appStore, which must stay declared before it in
// the class so that they exist by then.
TestDevice::TestDevice(std::string backend)
    : setup{.device = device, .settings = settings, .backend = std::move(backend), .appStore = appStore} {
  device.KeepDataIn(folder.path);
  device.utcNow = [this] { return DateTime(now, DateTime::Kind::Utc); };
}

TestDevice::~TestDevice() { Kill(); }

void TestDevice::Open() {
  Kill();
  world = std::make_unique<World>();
  sdk = std::make_unique<ApiController>(*world, setup);
}

void TestDevice::Start() {
  if (!sdk) Open();
  Use().Init(makeProfile ? makeProfile() : nullptr, {});
  if (!Until([this] { return sdk->isInitialized.load(); })) throw std::runtime_error("The SDK was not initialised");
}

void TestDevice::Launch() {
  if (!sdk || !sdk->isInitialized) Start();
  Use().Login({});
  if (!Until([this] { return sdk->isLoginCompleted.load(); })) throw std::runtime_error("The login did not end");
  Wait();
}

void TestDevice::SignIn() {
  Use();
  bool isLinked = false;
  // The link acts for the current device, hence the call of Use above.
  QVLinker::LinkFB("ann", "token", [&] { isLinked = true; }, {});
  if (!Until([&] { return isLinked; })) throw std::runtime_error("The account was not linked");
}

bool TestDevice::Quit() {
  // The result is kept because Kill destroys the controller.
  const bool isSaved = Use().Quit();
  Kill();
  return isSaved;
}

void TestDevice::Kill() {
  // The SDK was built on the world and has to go first.
  sdk.reset();
  world.reset();
}

void TestDevice::Reinstall() {
  Kill();
  std::filesystem::remove_all(device.persistentData);
  std::filesystem::create_directories(device.persistentData);
}

const std::filesystem::path& TestDevice::FilesAtRest() {
  if (sdk) sdk->files.BringHome();
  return device.persistentData;
}

ApiController& TestDevice::Use() {
  if (!sdk) throw std::logic_error("The device does not run");
  sdk->MakeCurrent();
  return *sdk;
}

void TestDevice::Step(double seconds) {
  Use();
  // The clock moves before the frame runs, so the frame already sees the new time.
  ShiftClock(std::chrono::duration_cast<TimeSpan>(std::chrono::duration<double>(seconds)));
  world->Step(seconds);
}

void TestDevice::Wait(double seconds) {
  // Rounding up keeps each frame within LongestStep: a wait of 2.5 such steps becomes three
  // shorter frames. A wait of 0 gives two frames without any time.
  const int frames = std::max(2, static_cast<int>(std::ceil(seconds / World::LongestStep)));
  for (int frame = 0; frame < frames; ++frame) {
    Use().Settle();
    Step(seconds / frames);
  }
  // Ends the calls that the last frame began.
  Use().Settle();
}

bool TestDevice::Until(const std::function<bool()>& holds, double seconds) {
  // Settles and checks before the first step, so no time passes if the condition already holds. It
  // is checked once more after the last step before giving up.
  for (double waited = 0; Use().Settle(), !holds(); waited += World::LongestStep) {
    if (waited >= seconds) return false;
    Step(World::LongestStep);
  }
  return true;
}

bool TestDevice::UntilHeard(const std::function<bool()>& holds) {
  using Clock = std::chrono::steady_clock;
  // Frames of zero length keep the device's clock still while real time runs, up to 20 seconds.
  for (const auto end = Clock::now() + std::chrono::seconds(20); Step(0), !holds();) {
    if (Clock::now() > end) return false;
    // Sleeps until an action arrives or two milliseconds pass, so the loop does not spin.
    sdk->dispatcher.WaitForAction(Clock::now() + std::chrono::milliseconds(2));
  }
  return true;
}

}  // namespace lumora
