#pragma once
#include <memory>

#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/text.h"
#include "framework/contracts/views.h"
#include "modules/shell_game/scene_settings.h"

namespace lumora::shell_game {

// The scene's one camera. It sees at least so much of the world on any screen.
class MainCamera final : public Component {
 public:
  static MainCamera* Instance();
  lumora::Camera& Camera() const { return *camera; }

  void Describe(Fields& fields) override;
  void Created() override;
  void LateUpdate() override { Fit(); }

 private:
  void Fit();
  Ref<lumora::Camera> camera;
  Vec2 sight{10.8f, 19.2f};
};

// The host, who cheers and sighs with the player.
class CharacterHolder final : public Component {
 public:
  void Describe(Fields&) override {}
  void Inject(Injector& needs) override;
  void Start() override;

 private:
  std::shared_ptr<GameController> game;
  std::shared_ptr<ShellGameSettings> settings;
};

// What nobody in particular makes a sound of: the lids together, and each swap.
class ShellGameSounds final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;

 private:
  std::shared_ptr<RewardsManager> rewardsManager;
  std::shared_ptr<Shuffler> shuffler;
  std::shared_ptr<IAudioManager> audioManager;
  std::string lids, swap;
};

// --- for those who work on the game

// Unused in this game.
class RestartButton final : public Component {
 public:
  void Describe(Fields& fields) override { fields("button", button); }
  void Inject(Injector& needs) override { needs(game); }
  void Created() override;

 private:
  std::shared_ptr<GameController> game;
  Ref<Button> button;
};

// Unused in this game.
class DebugInfo final : public Component {
 public:
  void Describe(Fields& fields) override { fields("text", text); }
  void Inject(Injector& needs) override { needs(game); }
  void Created() override;

 private:
  void ShowInfo();
  std::shared_ptr<GameController> game;
  Ref<Text> text;
};

// Ends the game by hand. Unused in this game.
class GameFinishView final : public Component {
 public:
  static constexpr double CLICK_PREVENTION_DELAY = 1;  // seconds

  void Show();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(game); }
  void Created() override;

 private:
  void Hide();
  std::shared_ptr<GameController> game;
  Ref<Object> victoryContainer, failureContainer;
  Ref<Button> confirmButton;
  double shownAt = 0;
};

}  // namespace lumora::shell_game
