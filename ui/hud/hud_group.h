#pragma once
#include <memory>

#include "engine/objects/object.h"
#include "engine/services/container.h"

namespace lumora {

// A part of the HUD that slides in and out as the HUD's animator switches it. It stays active meanwhile, so that what
// flies from or to it finds it.
class HudGroup final : public Component {
 public:
  bool isShown = false;
  Vec2 away;    // from its place to where it hides
  Vec2 across;  // from its place to that on a screen held across

  void Describe(Fields& fields) override;
  void Created() override;
  void LateUpdate() override;

 private:
  void Show();

  Vec2 home;
  float share = 0;  // of its way in
};

class HudViewManager;

// For a group on a canvas of its own: it comes and goes with the buttons that the HUD shows on the map. In a game
// without a HUD it stays.
class FollowsHud final : public Component {
 public:
  void Describe(Fields&) override {}
  void Inject(Injector& needs) override { needs.Optional(hudModule, "HudModuleContainer"); }
  void LateUpdate() override;

 private:
  std::shared_ptr<Container> hudModule;
  Ref<HudViewManager> hud;
};

}  // namespace lumora
