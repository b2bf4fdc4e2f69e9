#pragma once
// For tests of single animations.
#include <map>
#include <memory>
#include <typeindex>

#include "engine/time/tween.h"
#include "puzzle/animations/animation.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/pieces/testing.h"

namespace lumora {

// A board at rest, with plain views. One result at a time happens on it:
//
//   Stage stage;
//   stage.Play<PlayRotateRocketAnimation>({.RocketPosition = {1, 2}});
//   stage.Wait(0.1);
struct Stage : TestBoard {
  explicit Stage(const Bindings& bind = {}) : TestBoard(puzzle::GenerateTestLevel("TopLineGenericLevel_8x8", 7), bind) {
    Rest();
  }
  void Wait(double seconds) {
    for (const double end = world.clock.now + seconds - Frame / 2; world.clock.now < end;) Step();
  }

  // Times in seconds. The batch starts with the next frame.
  template <class TAnimation>
  Tween Play(const typename TAnimation::ViewResult& value, double start = 0, double duration = 0) {
    using Result = typename TAnimation::ViewResult;
    const auto milliseconds = [](double seconds) { return static_cast<int32_t>(seconds * 1000 + 0.5); };
    std::shared_ptr<BaseAnimation>& animation = animations[typeid(TAnimation)];
    if (!animation) animation = container->Make<TAnimation>();
    const puzzle::ViewResultOf<Result> result{
        {&puzzle::ViewResultOf<Result>::kType, milliseconds(start), milliseconds(duration)}, value};
    Tween batch = world.Use<Tweens>().Timeline();
    animation->AddToSequence(batch, result, Field());
    return batch;
  }
  ChipViewContainer* ChipAt(Vec2Int slot) { return Field().GetSlotViewBySlot(slot)->Chip.Get(); }
  Vec3 PlaceOf(Vec2Int slot) { return Field().SlotPositionToWorldPosition(slot); }

 private:
  std::map<std::type_index, std::shared_ptr<BaseAnimation>> animations;  // one of each kind, as in the game
};

}  // namespace lumora
