#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/geometry/curve.h"
#include "engine/objects/object.h"

// Things that change smoothly over time.
//
//   tween::Move(chip, target, 0.3f).With(Ease::OutBack).OnComplete([=] { Land(); });
//
//   Tween batch = tweens.Timeline();
//   batch.Insert(0.2, tween::Fade(image, 0, 0.5f));
//   batch.Append([=] { button->Show(); });
//
// Nothing happens while a tween is made. It starts by itself in the next tween phase of the frame, reads then where the
// change begins, and ends quietly when its target is destroyed.
namespace lumora {

enum class Ease {
  Linear,
  InSine,
  OutSine,
  InOutSine,
  InQuad,
  OutQuad,
  InOutQuad,
  InCubic,
  OutCubic,
  InOutCubic,
  InBack,
  OutBack,
  InOutBack
};
template <>
inline constexpr std::string_view EnumNames<Ease>[] = {"Linear",  "InSine",    "OutSine",  "InOutSine", "InQuad",
                                                       "OutQuad", "InOutQuad", "InCubic",  "OutCubic",  "InOutCubic",
                                                       "InBack",  "OutBack",   "InOutBack"};
float Eased(Ease ease, float progress);

class Tweens;

// One running change, or a timeline of several. Copies stand for the same one; an empty one ignores whatever it is
// told.
class Tween {
 public:
  Tween() = default;

  // --- how it runs; to be said before it starts
  const Tween& With(Ease ease) const;  // OutQuad, if nothing is said
  const Tween& With(Curve ease) const;
  const Tween& After(double seconds) const;  // starts that much later
  const Tween& Repeat(int times) const;      // each round begins anew; -1: without end
  const Tween& Yoyo(int times) const;        // every other round runs backwards; not for timelines
  const Tween& Unscaled() const;             // follows real time, not the game's
  // Likewise, but behind its first moment it waits until the display has all pictures: for what opens, or it would have
  // begun before it shows.
  const Tween& Opening() const;
  // Ends quietly when this is destroyed, and with Tweens::Kill(thing). Tweens of objects and components do so anyway.
  const Tween& LivesWith(const Alive& thing) const;
  const Tween& OnStart(std::function<void()> call) const;   // just before it reads where it begins
  const Tween& OnUpdate(std::function<void()> call) const;  // after every change
  const Tween& OnComplete(std::function<void()> call) const;

  // --- a timeline's items. They may be added while it runs, too. A tween that became an item follows the timeline
  // alone; it may still be killed, which changes nothing for the others.
  const Tween& Insert(double at, const Tween& item) const;
  const Tween& Insert(double at, std::function<void()> call) const;  // calls of one time run in the order of inserting
  const Tween& Append(const Tween& item) const;                      // where the timeline ended so far
  const Tween& Append(std::function<void()> call) const;
  const Tween& Join(const Tween& item) const;  // together with the tween added last
  const Tween& Gap(double seconds) const;      // nothing happens for a while

  // --- control
  void Kill(bool complete = false) const;  // where it stands; or else it jumps to its end, and all is called on the way
  void Pause() const;
  void Play() const;
  bool IsActive() const;    // has neither ended nor been killed
  bool IsPlaying() const;   // active and not paused: from the moment it is made
  bool IsComplete() const;  // ran to its end
  double Duration() const;  // with its delay and all rounds
  explicit operator bool() const { return state != nullptr; }
  friend bool operator==(const Tween&, const Tween&) = default;

 private:
  friend class Tweens;
  struct State;
  std::shared_ptr<State> state;
};

// For routines:  co_await Done(tween::Move(chip, target, 0.3));
inline Wait Done(Tween tween) {
  return Done([tween = std::move(tween)] { return !tween.IsActive(); });
}

// All tweens of a world:  GetWorld().Use<Tweens>()
class Tweens {
 public:
  explicit Tweens(World& world);
  ~Tweens();

  // A timeline without items ends in the next tween phase.
  Tween Timeline();
  Tween Wait(double seconds);  // changes nothing: for its length, start and end
  Tween Call(double seconds, std::function<void()> call);

  // Any change. `begin` runs at the start and gives what shows the progress from 0 to 1.
  using Change = std::function<void(float progress)>;
  Tween Make(double seconds, const Alive* target, std::function<Change()> begin);
  template <class T>
  Tween Value(std::function<T()> get, std::function<void(T)> set, T to, double seconds, const Alive* target = nullptr) {
    return Make(seconds, target, [=, get = std::move(get), set = std::move(set)]() -> Change {
      return [set, to, from = get()](float progress) { set(Lerp(from, to, progress)); };
    });
  }

  // Without completing them. Those within timelines count, too.
  void Kill(const Alive& target);
  void KillAll();
  size_t Count() const { return roots.size(); }

 private:
  void Step();
  Tween Add(std::shared_ptr<Tween::State> state);

  double SecondsFor(Tween::State& tween);  // in this frame

  World& world;
  std::vector<std::shared_ptr<Tween::State>> roots;
  Subscription frames;
};

namespace tween {

Tween Move(Object& object, Vec3 to, double seconds);  // in the world
Tween MoveX(Object& object, float to, double seconds);
Tween MoveY(Object& object, float to, double seconds);
Tween MoveLocal(Object& object, Vec3 to, double seconds);
Tween MoveAnchored(Object& object, Vec2 to, double seconds);
Tween Scale(Object& object, Vec3 to, double seconds);
inline Tween Scale(Object& object, float to, double seconds) { return Scale(object, Vec3(to, to, to), seconds); }
Tween ScaleX(Object& object, float to, double seconds);
Tween ScaleY(Object& object, float to, double seconds);
Tween Rotate(Object& object, Vec3 degrees, double seconds);       // the short way, in the space of the parent
Tween RotateFully(Object& object, Vec3 degrees, double seconds);  // as the numbers say: -360 is one whole turn

// Along a smooth curve through all points, evenly fast before easing. The object jumps to the first one.
Tween Path(Object& object, std::vector<Vec3> points, double seconds);  // in the space of its parent
float PathLength(const std::vector<Vec3>& points);

// Trembles about where it is: `vibrato` times a second, turning by up to `randomness` degrees from one time to the
// next.
struct Shaking {
  double seconds = 1;
  Vec3 strength{1, 1, 1};
  int vibrato = 10;
  float randomness = 90;
  bool fadesOut = true;
  bool snaps = false;  // to whole units
};
Tween ShakeScale(Object& object, const Shaking& how);
Tween ShakePosition(Object& object, const Shaking& how);

// A field of a component:  tween::Field(slider, &Slider::value, 1, 0.5)
template <class Base, class T, std::derived_from<Base> C>
Tween Field(C& component, T Base::*field, std::type_identity_t<T> to, double seconds) {
  C* target = &component;
  return component.GetWorld().template Use<Tweens>().template Value<T>(
      [=] { return target->*field; }, [=](T value) { target->*field = value; }, to, seconds, target);
}

// The opacity of anything that has a colour or an alpha.
template <class C>
Tween Fade(C& component, float alpha, double seconds) {
  C* target = &component;
  const auto opacity = [](C& c) -> float& {
    if constexpr (requires { c.alpha; }) {
      return c.alpha;
    } else {
      return c.color.a;
    }
  };
  return component.GetWorld().template Use<Tweens>().template Value<float>(
      [=] { return opacity(*target); }, [=](float value) { opacity(*target) = value; }, alpha, seconds, target);
}

}  // namespace tween
}  // namespace lumora
