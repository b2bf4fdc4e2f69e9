#include "story/missions/nodes/sound_nodes.h"

#include <algorithm>
#include <optional>

#include "engine/geometry/curve.h"
#include "engine/objects/world.h"
#include "framework/contracts/views.h"
#include "framework/module_frame/module.h"
#include "story/missions/nodes/story_node.h"

namespace lumora {
namespace {

// The ports of a fade that may take the audio's usual time.
struct SoundFade {
  void Register(Ports& ports, const char* usesDefaultId, const char* secondsId) {
    ports.In(usesDefaultId, usesDefault);
    ports.In(secondsId, seconds);
  }
  std::optional<float> operator()() const { return usesDefault() ? std::nullopt : std::optional(seconds()); }

  ValueInput<bool> usesDefault;
  ValueInput<float> seconds = 0.5f;
};

class SoundNode : public BaseVarovUvazedeNode {
 public:
  void Inject(Injector& needs) override { needs(audioManager); }

 protected:
  // When "Out" is called. If at once, "Out Delayed" follows the sound.
  enum class Out { AtOnce, AfterSound };

  void RegisterFlow(Ports& ports, Out when) {
    if (when == Out::AtOnce) ports.Out("Out", atOnce);
    ports.Out(when == Out::AtOnce ? "Out Delayed" : "Out", afterSound);
    ports.In("Delay", delay);
    ports.In("In", [this] {
      if (atOnce.Exists()) atOnce.Call();
      Run([this] { return DelayRoutine(); });
    });
  }
  virtual void Sound(IAudioManager& audio) = 0;

 private:
  Routine DelayRoutine() {
    for (double waited = 0; waited < delay();) {
      waited += GetWorld().clock.delta;
      co_await NextFrame();
    }
    Sound(*audioManager);
    afterSound.Call();
  }

  std::shared_ptr<IAudioManager> audioManager;
  ValueInput<float> delay;
  FlowOutput atOnce, afterSound;
};

class PlayMusicNode : public SoundNode {
 protected:
  void Register(Ports& ports, Out when, const char* keyId) {
    RegisterFlow(ports, when);
    ports.In(keyId, key);
    fade.Register(ports, "Use Default Fade In", "Fade In Duration");
  }
  void RegisterPorts(Ports& ports) override { Register(ports, Out::AfterSound, "Music Key"); }
  void Sound(IAudioManager& audio) override { audio.FadeInMusic(key(), fade()); }

  ValueInput<std::string> key;
  SoundFade fade;
};

class PlayAmbientNode final : public PlayMusicNode {
  void RegisterPorts(Ports& ports) override { Register(ports, Out::AtOnce, "Ambient Sound Key"); }
  void Sound(IAudioManager& audio) override { audio.FadeInAmbient(key(), fade()); }
};

class StopMusicNode : public SoundNode {
 protected:
  void RegisterPorts(Ports& ports) override {
    RegisterFlow(ports, Out::AfterSound);
    fade.Register(ports, "Use Default Duration", "Fade Out Duration");
  }
  void Sound(IAudioManager& audio) override { audio.FadeOutMusic(fade()); }

  SoundFade fade;
};

class StopAmbientNode final : public StopMusicNode {
  void Sound(IAudioManager& audio) override { audio.FadeOutAmbient(fade()); }
};

class PlaySFXNode final : public SoundNode {
 public:
  void Describe(Fields& fields) override {
    fields("overridePitch", overridePitch);
    fields("useVolumeAutomation", useVolumeAutomation);
  }

 private:
  void RegisterPorts(Ports& ports) override {
    RegisterFlow(ports, Out::AtOnce);
    ports.In("SFX Key", key);
    ports.In("Loop SFX", loop);
    if (overridePitch) ports.In("Pitch", pitch);
    ports.In("Volume", volume);
    if (!useVolumeAutomation) return;
    ports.In("volume_automation", automation);
    ports.In("automation_scale", timeScale);
  }
  void Sound(IAudioManager& audio) override {
    timeScale.stored = std::clamp(timeScale(), 0.1f, 99.f);
    automation.stored = automation();
    audio.PlaySound(key(), {overridePitch, pitch(), volume(), loop(),
                            useVolumeAutomation ? &automation.stored : nullptr, timeScale.stored});
  }

  bool overridePitch = false, useVolumeAutomation = false;
  ValueInput<std::string> key;
  ValueInput<bool> loop;
  ValueInput<float> pitch = 1, volume = 1, timeScale = 1;
  ValueInput<Curve> automation;
};

class StopSFXNode final : public SoundNode {
  void RegisterPorts(Ports& ports) override {
    RegisterFlow(ports, Out::AtOnce);
    ports.In("SFX Key", key);
    fade.Register(ports, "Use Default FadeOut", "Fade Out Duration");
  }
  void Sound(IAudioManager& audio) override { audio.StopSound(key(), fade().value_or(-1)); }

  ValueInput<std::string> key;
  SoundFade fade;
};

}  // namespace

void AddSoundNodes(ModuleLibrary& library) {
  library.Add<PlayMusicNode>();
  library.Add<StopMusicNode>();
  library.Add<PlayAmbientNode>();
  library.Add<StopAmbientNode>();
  library.Add<PlaySFXNode>();
  library.Add<StopSFXNode>();
}

}  // namespace lumora
