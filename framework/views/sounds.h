#pragma once
#include <memory>
#include <string>

#include "base/ordered_map.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/views.h"

namespace lumora {

// A button that is heard.
class PlayButtonClick final : public Component {
 public:
  Ref<Button> button;            // none: the one on its own object
  std::string OverrideSoundKey;  // empty: the usual one

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Enabled() override;
  void Disabled() override { click.End(); }
  void PlaySound();

 private:
  void ReportSilence() const;

  std::shared_ptr<IAudioManager> audioManager;
  Subscription click;
};

// Plays sounds that templates and animations name. A replacement serves once.
class ShotSound final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void PlaySound(const std::string& key);
  void ReplaceSound(const std::string& key, const std::string& by);  // throws while there is another for this key

 private:
  std::shared_ptr<IAudioManager> audioManager;
  OrderedMap<std::string, std::string> sounds;
};

}  // namespace lumora
