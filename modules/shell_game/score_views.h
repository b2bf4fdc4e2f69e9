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
  virtual int ItemsCount() const = 0;

  void Describe(Fields&) override {}
  void Inject(Injector& needs) override;
  void Created() override;

 protected:
  virtual Event<>& ItemsCountChanged() = 0;
  virtual int ItemsMaxCount() const = 0;
  virtual std::shared_ptr<Template> ItemTemplate() const = 0;

  std::shared_ptr<GameController> game;
  std::shared_ptr<ToggleableGroupSettings> settings;

 private:
  void Initialize();
  void ShowCount();
  std::vector<Ref<ToggleableItem>> items;
};

// What was found. It counts a reward once that has flown here.
class CheckMarkGroup final : public ToggleableGroup {
 public:
  int ItemsCount() const override { return itemsCount; }
  void SetItemsCount(int count);
  void Created() override;

 private:
  Event<>& ItemsCountChanged() override { return changed; }
  int ItemsMaxCount() const override { return game->RewardsCountMax(); }
  std::shared_ptr<Template> ItemTemplate() const override { return settings->CheckMarkTemplate; }

  Event<> changed;
  int itemsCount = 0;
};

class MissGroup final : public ToggleableGroup {
 public:
  int ItemsCount() const override { return game->LivesCountMax() - game->LivesCount(); }

 private:
  Event<>& ItemsCountChanged() override { return game->LivesCountChanged; }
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
