/*
 * Gives game code abstract access to translations, sound, cameras, frame counts and two panels, so
 * that callers depend on none of the implementations. The managers are called directly, while the
 * signals at the end travel over the SignalBus and are declared in signals.cpp.
 */
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/interface.h"
#include "engine/geometry/math.h"
#include "framework/contracts/callbacks.h"

// Sound, localized texts, cameras and settings as views ask for them.
namespace lumora {

class Camera;
class Curve;

struct ILocalizationManager : Interface {
  // Carries no argument, so a listener has to ask CurrentLanguage() for the new value;
  // LanguageChangedSignal brings the language along.
  Event<> OnLanguageChanged;
  virtual std::string CurrentLanguage() = 0;
  virtual void SetCurrentLanguage(const std::string& language) = 0;
  virtual std::vector<std::string> GetAllLanguages() = 0;
  virtual std::string GetTranslation(const std::string& term) = 0;
  virtual std::string ApplyLocalizationParams(const std::string& translation, bool allowLocalizedParameters) = 0;
};

enum class AudioVolume { Enabled, Disabled };
enum class AudioManagerState { none, fadeOut };

struct IAudioManager : Interface {
  struct Play {
    bool OverridePitch = false;
    float Pitch = 1, VolumeScale = 1;
    bool Loop = false;
    // A plain pointer: a Play neither copies nor frees the curve, so its owner must keep it alive.
    // Null means no automation.
    const Curve* Automation = nullptr;  // of the volume, over the time of the sound
    float TimeScale = 1;
  };
  virtual bool IsMusicEnabled() = 0;
  virtual bool IsFxEnabled() = 0;
  virtual void ChangeMusicVolumeAndSave(AudioVolume volume) = 0;
  virtual void ChangeFxVolumeAndSave(AudioVolume volume) = 0;
  // An empty optional lets the implementation tell a fade time that was not given from one of zero
  // seconds.
  virtual void FadeInMusic(const std::string& key, std::optional<float> seconds = {}) = 0;
  virtual void FadeOutMusic(std::optional<float> seconds = {}) = 0;
  virtual void FadeInAmbient(const std::string& key, std::optional<float> seconds = {}) = 0;
  virtual void FadeOutAmbient(std::optional<float> seconds = {}) = 0;
  virtual void PlaySound(const std::string& key) = 0;
  virtual void PlaySound(const std::string& key, const Play& how) = 0;
  virtual void StopSound(const std::string& key, float fadeOutSeconds) = 0;
  virtual AudioManagerState GetState() = 0;
};

struct ICameraViewManager : Interface {
  virtual Camera* FindCamera(const std::string& name) = 0;
  virtual void MoveTo(Vec3 position, float seconds, Callback onComplete, const std::string& camera) = 0;
};

struct IFPSCounter : Interface {
  struct Frames {
    // Both start at zero, whereas OnMissionCompletedSignal in story.h marks uncounted frames with
    // -1.
    double Average = 0, Minimum = 0;  // a second, since the start
  };
  virtual void StartFPSCounter() = 0;
  virtual Frames StopFPSCounter() = 0;
};

// The bar with currencies and lives at the top of the screen.
struct ITopPanelViewManager : Interface {
  // GameStatesFlowManager only ever passes true, when regions or the map are entered.
  virtual void SetActive(bool active) = 0;
};
struct ISettingsViewManager : Interface {
  virtual void Show() = 0;
};

// --- signals

struct OpenSettingsButtonClickedSignal {};
struct LanguageChangedSignalEntity {
  std::string Language;
};
struct LanguageChangedSignal {
  // The member has the name of its type, hence the lumora:: in front of the type.
  lumora::LanguageChangedSignalEntity LanguageChangedSignalEntity;
};

}  // namespace lumora
