/*
 * Answers questions about screen density, processor speed and free space by the means of each
 * system. EditorPlatform returns what the engine has put into Device; the Android and iPhone
 * variants override what they can learn better and fall back on it. All keep a reference to Device
 * and read it anew at each call, so later changes to it take effect.
 */
#include "sdk/session/native_controller.h"

#include <limits>

#include "engine/device/android_bridge.h"
#include "engine/device/device.h"
#include "sdk/core/logging/qv_debug.h"

namespace lumora {
namespace {

// Every system but the phones'.
class EditorPlatform : public IPlatform {
 public:
  explicit EditorPlatform(const Device& device) : device(device) {}
  float GetDPI() const override { return device.screenDensity; }
  int GetProcessorFrequency() const override { return device.processorMegahertz; }
  float GetAvailableSpace() const override { return std::numeric_limits<float>::max(); }

 protected:
  const Device& device;
};

struct AndroidPlatform : EditorPlatform {
  using EditorPlatform::EditorPlatform;

  float GetDPI() const override {
    try {
      // A bridge call that throws ends in the handler below, so a caller gets the engine's density
      // instead of an exception.
      AndroidBridge& android = *device.android;
      const Json activity = android.CurrentActivity(), metrics = android.New("android.util.DisplayMetrics");
      const Json display = android.Call(android.Call(activity, "getWindowManager"), "getDefaultDisplay");
      // getMetrics fills the object passed to it, so it must run before the fields are read.
      android.Call(display, "getMetrics", {metrics});
      return (android.Field(metrics, "xdpi").Float() + android.Field(metrics, "ydpi").Float()) * 0.5f;
    } catch (const std::exception& error) {
      QVDebug::AppFlow.LogError(std::string("AndroidPlatform:: Can't get DPI. Exception: ") + error.what());
      return EditorPlatform::GetDPI();
    }
  }

  float GetAvailableSpace() const override {
    try {
      AndroidBridge& android = *device.android;
      const Json folder = android.CallStatic("android.os.Environment", "getDataDirectory");
      const Json disk = android.New("android.os.StatFs", {android.Call(folder, "getAbsolutePath")});
      const int64_t blocks = android.Call(disk, "getAvailableBlocksLong").Int64();
      // The product is formed in 64 bits before it becomes a float: 2^24 blocks of 4096 bytes are
      // 2^36 bytes, too many for 32 bits. Dividing by 1024 twice gives 65536 MiB.
      return static_cast<float>(blocks * android.Call(disk, "getBlockSizeLong").Int64()) / 1024 / 1024;
    } catch (const std::exception&) {
      // Unlike a failed density, this is not logged; the largest float stands for no known limit.
      return EditorPlatform::GetAvailableSpace();
    }
  }
};

struct IosPlatform : EditorPlatform {
  using EditorPlatform::EditorPlatform;

  int GetProcessorFrequency() const override {
    // A model is a family and one digit, as in "iPhone9,3".
    static constexpr struct {
      // digits is a set of permitted last characters, not a number. A family may appear twice with
      // different sets, and for two-digit models it includes the first digit, as in "iPad6,1".
      std::string_view family, digits;
      int megahertz;
    } Models[] = {{"iPhone1,", "1", 400},      {"iPhone1,", "2", 412},        {"iPhone2,", "1", 600},
                  {"iPhone3,", "123", 800},    {"iPhone4,", "1", 800},        {"iPhone5,", "1234", 1300},
                  {"iPhone6,", "12", 1300},    {"iPhone7,", "12", 1400},      {"iPhone8,", "124", 1850},
                  {"iPhone9,", "1234", 2340},  {"iPhone10,", "123456", 2100}, {"iPad1,", "12", 1000},
                  {"iPad2,", "1234567", 1000}, {"iPad3,", "123", 1000},       {"iPad3,", "456", 1400},
                  {"iPad4,", "123", 1400},     {"iPad4,", "456789", 1300},    {"iPad5,", "1234", 1500},
                  {"iPad6,", "478", 2260},     {"iPad6,1", "12", 1850},       {"iPad7,", "1234", 2340}};
    // A speed reported by the engine takes precedence over the table.
    if (device.processorMegahertz != 0) return device.processorMegahertz;
    const std::string& model = device.model;
    for (const auto& [family, digits, megahertz] : Models) {
      // The length is compared first, so back() is never called on an empty model. It also keeps
      // "iPad6,14" from matching "iPad6," by its final 4, which would give 2260 instead of the
      // default.
      if (model.size() == family.size() + 1 && model.starts_with(family) && digits.find(model.back()) != digits.npos)
        return megahertz;
    }
    return 1500;
  }
};

}  // namespace

std::unique_ptr<IPlatform> NativeController::Platform(const Device& device) {
  // The enum needs its namespace here, because the method's own name, Platform, hides it.
  if (device.platform == lumora::Platform::Android) return std::make_unique<AndroidPlatform>(device);
  if (device.platform == lumora::Platform::Iphone) return std::make_unique<IosPlatform>(device);
  return std::make_unique<EditorPlatform>(device);
}

}  // namespace lumora
