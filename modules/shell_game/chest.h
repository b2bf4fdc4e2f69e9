#pragma once
#include <memory>
#include <optional>

#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "engine/geometry/collider.h"
#include "modules/shell_game/input_manager.h"
#include "modules/shell_game/scene_settings.h"
#include "ui/hud/state_complete.h"

namespace lumora::shell_game {

// The way of a chest to another one's cell, past it on one side.
class SwapOperation {
 public:
  SwapOperation(Vec3 from, Vec3 to, float seconds) : startPosition(from), targetPosition(to), duration(seconds) {}
  // Where the chest is after so many more seconds.
  Vec3 Advance(float seconds, const ShuffleAnimationSettings& settings);
  bool IsFinished() const { return share >= 1; }

 private:
  Vec3 startPosition, targetPosition;
  float duration, share = 0;
};

struct IRewardSceneObject : Interface {
  virtual void Init(std::shared_ptr<IShellGameReward> reward) = 0;
  virtual Object& Model() const = 0;
};

// Shows a chest's reward. It lies there from the beginning, so a closed chest has to hide it.
class RewardSceneObject final : public Component, public IRewardSceneObject {
 public:
  void Init(std::shared_ptr<IShellGameReward> shown) override;
  Object& Model() const override { return *model; }

  void Describe(Fields& fields) override { fields("model", model); }
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Object> model;
  std::shared_ptr<IShellGameReward> reward;
};

// A chest on the table. Its animator closes it in the state "chest_closed", and opens it for the player in
// "click_chest_with_prize" or "click_empty_chest"; each tells its end through an OnStateCompleteBehaviour of that
// label.
class Chest final : public Component, public IChest {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Start() override;
  void Update() override;
  void Destroyed() override { Reset(); }

  void SetPosition(Vec3 position) override;
  Vec3 Position() const override { return Owner().Position(); }
  void Init(Object& container, std::shared_ptr<IShellGameReward> content) override;
  bool HasReward() const override { return !reward->IsEmpty(); }
  std::shared_ptr<IShellGameReward> Reward() const override { return reward; }
  Object* RewardObject() const override { return &rewardObject->Model(); }

  bool IsOpened() const override { return isOpened; }
  void Open() override;
  void ShowReward() override { animator->SetTrigger("open_chest"); }
  void Close() override;
  void SwapWith(const IChest& other, float seconds) override;
  void Reset() override;
  void Destroy() override;

 private:
  OnStateCompleteBehaviour* FindHook(const char* label) const;
  void OnTouchDown(const Touch& touch);
  void PlayClick(const char* label);

  Ref<Animator> animator;
  Ref<RewardSceneObject> rewardObject;
  Ref<Collider> collider;

  std::shared_ptr<ShuffleAnimationSettings> animationSettings;
  std::shared_ptr<GameController> game;
  std::shared_ptr<IInputManager> input;
  std::shared_ptr<Camera> camera;
  std::shared_ptr<IShellGameReward> reward;
  std::optional<SwapOperation> swap;
  Subscription touches, closes, clickEnds;
  bool isOpened = false;
};

}  // namespace lumora::shell_game
