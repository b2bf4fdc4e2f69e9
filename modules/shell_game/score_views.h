#pragma once
#include <memory>
#include <vector>

#include "engine/draw/camera.h"
#include "engine/widgets/text.h"
#include "modules/shell_game/scene_settings.h"

// What the player has found and missed, at the top of the scene.
namespace lumora::shell_game {

class ToggleableItem final : public Component {
 public:
  void SetFilled(bool filled);
  bool IsFilled() const { return isFilled; }

  void Describe(Fields& fields) override { fields("fill", fill); }
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Object> fill;
  bool isFilled = false;
};

// As many items side by side as can be reached, the first of them filled.
class ToggleableGroup : public Component {
 public:
  const std::vector<Ref<ToggleableItem>>& Items() const { return items; }
  virtual int ItemsCount() const { return itemsCount; }
  void SetItemsCount(int count);

  void Describe(Fields&) override {}
  void Inject(Injector& needs) override;
  void Created() override;

 protected:
  virtual int ItemsMaxCount() const = 0;
  virtual std::shared_ptr<Template> ItemTemplate() const = 0;
  void ShowCount();

  std::shared_ptr<GameController> game;
  std::shared_ptr<ToggleableGroupSettings> settings;

 private:
  void Initialize();

  std::vector<Ref<ToggleableItem>> items;
  int itemsCount = 0;
};

// What was found. It counts a reward once that has flown here.
class CheckMarkGroup final : public ToggleableGroup {
  int ItemsMaxCount() const override { return game->RewardsCountMax(); }
  std::shared_ptr<Template> ItemTemplate() const override { return settings->CheckMarkTemplate; }
};

class MissGroup final : public ToggleableGroup {
 public:
  int ItemsCount() const override { return game->LivesCountMax() - game->LivesCount(); }
  void Created() override;

 private:
  int ItemsMaxCount() const override { return game->LivesCountMax(); }
  std::shared_ptr<Template> ItemTemplate() const override { return settings->CrossTemplate; }
};

// Lets each reward that was found fly to its check mark, on the same object.
class RewardFlyAnimation final : public Component {
 public:
  void Describe(Fields&) override {}
  void Inject(Injector& needs) override;
  void Created() override;

 private:
  Routine Fly(Ref<Object> model);
  void DropAll();

  std::shared_ptr<GameController> game;
  std::shared_ptr<RewardFlyAnimationSettings> settings;
  std::vector<Ref<Object>> flying;
};

}  // namespace lumora::shell_game
