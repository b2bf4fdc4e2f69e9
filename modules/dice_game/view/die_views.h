#pragma once
#include <memory>
#include <vector>

#include "engine/widgets/image.h"
#include "modules/dice_game/rules/dice.h"

namespace lumora {
class Container;
class Template;
}  // namespace lumora

namespace lumora::yatzy {

// A die with its place on the table. New faces are blurred for a moment, while it tumbles.
class DieHolderView final : public Component {
 public:
  void UpdateInitLockView(const DieHolder& holder);
  void Tumble();

  void Describe(Fields& fields) override;
  void Disabled() override { Land(); }

 private:
  void Land();

  Ref<Image> icon;
  Ref<Object> blurredDie, overlayImage;  // the latter marks a held die
  std::vector<std::shared_ptr<Sprite>> scoreSprites;
  Routines::Handle tumbling;
};

// Five dice, made when they are first shown.
class DiceHolderViewManager final : public Component {
 public:
  using Holders = std::array<DieHolder, 5>;
  Event<int> OnDieHolderClick;

  void UpdateView(const Holders& holders);
  void RollNewIcons(const Holders& holders);  // those that are not held tumble

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  std::shared_ptr<Container> container;
  std::shared_ptr<Template> die;
  std::vector<Ref<DieHolderView>> dieHolderViews;
};

}  // namespace lumora::yatzy
