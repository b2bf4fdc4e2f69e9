#pragma once
#include <memory>

#include "base/event.h"
#include "base/interface.h"
#include "engine/geometry/math.h"

// What the rules of the shell game know of its chests.
namespace lumora {

class Object;

namespace shell_game {

struct IShellGameReward : Interface {
  Event<> IsVisibleChanged;
  virtual void Show() = 0;
  virtual void Hide() = 0;
  virtual bool IsVisible() const = 0;
  virtual bool IsEmpty() const = 0;  // of a chest without a reward
};

class Reward final : public IShellGameReward {
 public:
  explicit Reward(bool isEmpty) : isEmpty(isEmpty) {}
  void Show() override { SetVisible(true); }
  void Hide() override { SetVisible(false); }
  bool IsVisible() const override { return isVisible; }
  bool IsEmpty() const override { return isEmpty; }

 private:
  void SetVisible(bool visible) {
    isVisible = visible;
    IsVisibleChanged.Fire();
  }
  const bool isEmpty;
  bool isVisible = false;
};

struct IChest : Interface {
  Event<IChest&> Clicked, ClickedAnimationFinished;
  Event<IChest&> Closed;

  virtual void SetPosition(Vec3 position) = 0;  // in the world; ends a swap
  virtual Vec3 Position() const = 0;
  virtual void Init(Object& container, std::shared_ptr<IShellGameReward> reward) = 0;
  virtual bool HasReward() const = 0;
  virtual std::shared_ptr<IShellGameReward> Reward() const = 0;
  virtual Object* RewardObject() const = 0;  // what shows it

  virtual bool IsOpened() const = 0;  // by the player
  virtual void Open() = 0;
  virtual void ShowReward() = 0;
  virtual void Close() = 0;                                       // unless the player has opened it
  virtual void SwapWith(const IChest& other, float seconds) = 0;  // sets out for the place where the other is now
  virtual void Reset() = 0;                                       // nobody hears of it any more
  virtual void Destroy() = 0;
};

}  // namespace shell_game
}  // namespace lumora
