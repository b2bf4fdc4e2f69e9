/*
 * Checks what the platforms answer when the system can be asked, when it cannot, and when only the
 * model is known. A scripted Android bridge stands in for the system, with its answers listed by
 * the text of the call. Each test makes a platform once and then changes the Device behind it,
 * relying on the reference that the platform keeps.
 */
#include "sdk/session/native_controller.h"

#include <gtest/gtest.h>

#include <limits>

#include "base/log_recorder.h"
#include "engine/device/device.h"
#include "sdk/session/scripted_android.h"

namespace lumora {
namespace {

TEST(NativePlatforms, AndroidIsAskedItselfAndTheEngineAnswersWhenThatFails) {
  const log::Recorder quiet;
  const log::Errors errors;
  Device device;
  device.platform = Platform::Android;
  const auto platform = NativeController::Platform(device);
  EXPECT_EQ(platform->GetDPI(), device.screenDensity);
  EXPECT_EQ(platform->GetAvailableSpace(), std::numeric_limits<float>::max());
  // Both questions have failed by now, but only the one for the density writes an error.
  EXPECT_EQ(errors.size(), 1u);

  const std::string disk = "android.os.StatFs(android.os.Environment.getDataDirectory().getAbsolutePath())";
  // The bridge is put in after the platform was made and must still be used. The two densities
  // differ, so that returning either one instead of their mean would be noticed.
  device.android =
      std::make_shared<ScriptedAndroid>(std::map<std::string, Json>{{"android.util.DisplayMetrics().xdpi", 400.0},
                                                                    {"android.util.DisplayMetrics().ydpi", 421.0},
                                                                    {disk + ".getAvailableBlocksLong()", 1 << 24},
                                                                    {disk + ".getBlockSizeLong()", 4096}});
  EXPECT_EQ(platform->GetDPI(), 410.5f);
  EXPECT_EQ(platform->GetAvailableSpace(), 65536.0f);
}

TEST(NativePlatforms, AnIphoneThatTellsNoClockIsKnownByItsModel) {
  Device device;
  device.model = "iPhone9,3";
  // Without the iPhone platform the model is ignored, and the engine's 0 comes back unchanged.
  EXPECT_EQ(NativeController::Platform(device)->GetProcessorFrequency(), 0);

  device.platform = Platform::Iphone;
  const auto platform = NativeController::Platform(device);
  // The pairs include the traps of the table: "iPhone10,1" must not be taken for "iPhone1,",
  // "iPad6,11" has two digits, and "iPad6,1" and the empty model fall to the default.
  for (const auto& [model, megahertz] : {std::pair("iPhone9,3", 2340),
                                         {"iPhone1,1", 400},
                                         {"iPhone10,1", 2100},
                                         {"iPad6,11", 1850},
                                         {"iPad6,1", 1500},
                                         {"iPad4,4", 1300},
                                         {"", 1500}}) {
    device.model = model;
    EXPECT_EQ(platform->GetProcessorFrequency(), megahertz) << model;
  }
  // The last model still stands, but a speed told by the engine wins over it.
  device.processorMegahertz = 3000;
  EXPECT_EQ(platform->GetProcessorFrequency(), 3000);
}

}  // namespace
}  // namespace lumora
