#include "framework/contracts/views.h"
#include "game/testing.h"

namespace lumora {
namespace {

class Saving : public GameTest {
 protected:
  // A game with something unsaved in both of its files.
  Saving() {
    Device::Current().store = std::make_shared<KeyValueStore>(storeFile);
    Launch();
    for (int frame = 0; frame < 60; ++frame) game->world.Step(0.02);
    Device::Current().store->SetText("Note", "unsaved");
    Get<IAudioManager>()->ChangeFxVolumeAndSave(AudioVolume::Disabled);
    std::filesystem::remove(profileFile);
  }
  bool IsSaved() const { return KeyValueStore(storeFile).Has("Note") && game->Sdk().files.Has(profileFile); }

  const std::filesystem::path storeFile = Device::Current().persistentData / "store.json";
  const std::filesystem::path profileFile = Device::Current().persistentData / "saveControllerState.qv";
};

TEST_F(Saving, HappensWhenTheFocusIsLost) {
  ASSERT_FALSE(IsSaved());
  game->world.SetFocus(false);
  EXPECT_TRUE(IsSaved());
}

TEST_F(Saving, HappensOnQuitting) {
  game->Quit();
  EXPECT_TRUE(IsSaved());
}

}  // namespace
}  // namespace lumora
