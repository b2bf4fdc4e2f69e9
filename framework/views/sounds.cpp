#include "framework/views/sounds.h"

#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"

namespace lumora {

void PlayButtonClick::Describe(Fields& fields) {
  fields("button", button);
  fields("OverrideSoundKey", OverrideSoundKey);
  fields.Operation("PlaySound", &PlayButtonClick::PlaySound);
}

void PlayButtonClick::Inject(Injector& needs) { needs(audioManager); }

void PlayButtonClick::Enabled() {
  if (!button) button = Owner().Get<Button>();
  if (button) click = button->onClick.On([this] { PlaySound(); });
}

void PlayButtonClick::PlaySound() {
  if (!audioManager) return ReportSilence();
  audioManager->PlaySound(OverrideSoundKey.empty() ? "Button" : OverrideSoundKey);
}

void PlayButtonClick::ReportSilence() const {
  World& world = GetWorld();
  const auto tell = [](const std::string& line) { ZemblaLogger::CrashlyticsLogRequired().Fire(line); };
  tell("Dependencies injected: False");
  tell("Button name: " + Owner().name);
  tell("Loaded scene: " + world.Use<Scenes>().ActiveName());
  tell(std::string("IsApplicationQuitting: ") + (world.IsQuitting() ? "True" : "False"));
  ZemblaLogger::LogError("PlayButtonClick:: audioManager is null");
}

void ShotSound::Describe(Fields& fields) { fields.Operation("PlaySound", &ShotSound::PlaySound); }

void ShotSound::Inject(Injector& needs) { needs.Optional(audioManager); }

void ShotSound::PlaySound(const std::string& key) {
  if (!audioManager) return ZemblaLogger::LogError("ShotSound of " + Owner().name + " cannot play " + key);
  const std::string* const replacement = sounds.Find(key);
  const std::string played = replacement && !replacement->empty() ? *replacement : key;
  if (played != key) sounds.Remove(key);
  audioManager->PlaySound(played);
}

void ShotSound::ReplaceSound(const std::string& key, const std::string& by) {
  if (sounds.Contains(key)) throw std::invalid_argument("The sound " + key + " is replaced already");
  sounds[key] = by;
}

}  // namespace lumora
