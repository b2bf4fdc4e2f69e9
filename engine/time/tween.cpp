#include "engine/time/tween.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/log.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/time/frame_pace.h"

namespace lumora {
namespace {

constexpr double Never = std::numeric_limits<double>::infinity();
constexpr double Rounding = 1e-9;  // frame lengths add up to a little less or more than they should

void Call(const std::function<void()>& call) {
  if (call) log::Guarded(call);
}

}  // namespace

// A single tween has a change, a timeline has items. Times count from the start of the tween, its delay included.
struct Tween::State {
  struct Item {
    double at;
    std::shared_ptr<State> tween;  // or a call
    std::function<void()> call;
    double End() const { return at + tween->Total(); }
  };

  Tweens::Change change;
  std::function<Tweens::Change()> begin;  // runs once, also when rounds repeat
  Ref<const Alive> target;
  bool hasTarget = false;
  Ease ease = Ease::OutQuad;
  std::unique_ptr<Curve> curve;
  std::function<void()> onStart, onUpdate, onComplete;

  double time = 0, delay = 0;
  double length = 0;  // of one round
  int rounds = 1;     // below 0: without end
  bool yoyo = false, unscaled = false, isOpening = false, paused = false, nested = false;
  bool started = false, done = false, killed = false;

  bool isTimeline = false;
  std::vector<Item> items;      // in the order of time
  size_t next = 0;              // the first that has not begun in this round
  std::vector<size_t> running;  // tweens that have begun and not ended
  double soonestEnd = Never;    // of the running ones, or earlier
  double lastAdded = 0;
  int round = 0;
  State* above = nullptr;  // the timeline that this is an item of, and its place there
  double place = 0;

  ~State() { Release(); }

  // Lets go of everything when all is over: calls often hold the very tween that they belong to.
  void Release() {
    begin = nullptr;
    change = nullptr;
    onStart = onUpdate = onComplete = nullptr;
    for (const Item& item : std::exchange(items, {})) {
      if (!item.tween) continue;
      item.tween->above = nullptr;
      item.tween->Release();
    }
  }

  bool Ended() const { return done || killed; }
  bool IsOrphan() const { return hasTarget && !target; }
  double Total() const { return rounds < 0 ? Never : delay + length * rounds; }

  // A timeline always lasts as long as its longest item, however late that one grows.
  void Grow(double to) {
    length = std::max(length, to);
    if (above) above->Grow(place + Total());
  }

  // Brings it to a time, with everything that happens on the way. Calls may end it or add to it meanwhile.
  void GoTo(double now) {
    if (Ended() || now < delay) return;
    if (IsOrphan()) return Kill();
    if (!std::exchange(started, true)) {
      Call(onStart);
      if (Ended()) return;
      if (begin && !change) Guard([this] { change = begin(); });
    }
    if (isTimeline) {
      Play(now);
    } else if (change) {
      Show(now);
    }
    if (Ended()) return;
    Call(onUpdate);
    if (Ended() || now < Total()) return;
    done = true;
    Call(onComplete);
  }

  // Which round a time falls into, the last one at the end.
  int RoundAt(double now) const {
    if (now >= Total() || length <= 0) return std::max(rounds, 1) - 1;
    const int full = static_cast<int>((now - delay) / length);
    return rounds < 0 ? full : std::min(full, rounds - 1);
  }

  void Show(double now) {
    const int full = RoundAt(now);
    const bool over = now >= Total() || length <= 0;
    const double share = over ? 1 : std::min((now - delay) / length - full, 1.0);
    Show(static_cast<float>(yoyo && full % 2 ? 1 - share : share));
  }
  void Show(float progress) {
    Guard([=, this] { change(curve ? curve->At(progress) : Eased(ease, progress)); });
  }
  // A change that fails ends its own tween and no other.
  template <class Change>
  void Guard(Change run) {
    try {
      run();
    } catch (const std::exception& error) {
      log::Exception(error);
      Kill();
    }
  }

  void Play(double now) {
    while (round < RoundAt(now) && !Ended()) {
      PlayRound(length);
      Rewind();
      ++round;
    }
    PlayRound(now == Never ? Never : now >= Total() ? length : now - delay - length * round);
  }

  // Begins and ends items in the order of time, however long the frame was. An end comes before a beginning at the same
  // time, so that what follows finds everything in place.
  void PlayRound(double now) {
    while (!Ended()) {
      const double start = next < items.size() ? items[next].at : Never;
      if (!running.empty() && soonestEnd <= std::min(start, now)) {
        const size_t first = *std::ranges::min_element(running, {}, [this](size_t i) { return items[i].End(); });
        soonestEnd = items[first].End();
        if (soonestEnd > std::min(start, now)) continue;
        const std::shared_ptr<State> ending = items[first].tween;
        ending->GoTo(ending->Total());
        if (ending->Ended()) std::erase(running, first);  // else it has grown
        soonestEnd = -Never;                              // to be looked up
      } else if (next < items.size() && start <= now) {
        const size_t index = next++;
        if (const std::shared_ptr<State> tween = items[index].tween) {
          running.push_back(index);
          soonestEnd = std::min(soonestEnd, items[index].End());
          tween->GoTo(0);
        } else {
          const std::function<void()> call = items[index].call;
          Call(call);
        }
      } else {
        break;
      }
    }
    for (size_t i = 0; i < running.size() && !Ended(); ++i) {
      const std::shared_ptr<State> tween = items[running[i]].tween;
      tween->GoTo(now - items[running[i]].at);
    }
  }

  // Back to the beginning of a round, with everything where it was then.
  void Rewind() {
    for (size_t i = items.size(); i-- > 0;) {
      State* tween = items[i].tween.get();
      if (!tween || tween->killed) continue;
      if (tween->change && !tween->IsOrphan()) tween->Show(0.0f);
      tween->Rewind();
      tween->started = tween->done = false;
      tween->round = 0;
    }
    std::ranges::stable_sort(items, {}, &Item::at);
    running.clear();
    next = 0;
    soonestEnd = Never;
  }

  void Insert(Item item) {
    if (Ended()) return log::Error("Something was added to a timeline that has ended");
    lastAdded = item.at;
    if (item.tween) {
      item.tween->nested = true;
      item.tween->above = this;
      item.tween->place = item.at;
    }
    Grow(item.tween ? item.End() : item.at);
    // What should have begun already begins at once.
    const auto where = std::ranges::upper_bound(items.begin() + next, items.end(), item.at, {}, &Item::at);
    items.insert(where, std::move(item));
  }

  void Kill() {
    if (!done) killed = true;
    for (const Item& item : items)
      if (item.tween) item.tween->Kill();
  }
  void KillOn(const Alive& thing) {
    if (hasTarget && target == &thing) Kill();
    for (const Item& item : items)
      if (item.tween) item.tween->KillOn(thing);
  }
};

// --- settings

const Tween& Tween::With(Ease ease) const {
  if (state) {
    state->ease = ease;
    state->curve.reset();
  }
  return *this;
}
const Tween& Tween::With(Curve ease) const {
  if (state) state->curve = std::make_unique<Curve>(std::move(ease));
  return *this;
}
const Tween& Tween::After(double seconds) const {
  if (state) {
    state->delay = seconds;
    state->Grow(0);
  }
  return *this;
}
const Tween& Tween::Repeat(int times) const {
  if (state) {
    state->rounds = times;
    state->Grow(0);
  }
  return *this;
}
const Tween& Tween::Yoyo(int times) const {
  if (state) state->yoyo = true;
  return Repeat(times);
}
const Tween& Tween::Unscaled() const {
  if (state) state->unscaled = true;
  return *this;
}
const Tween& Tween::Opening() const {
  if (state) state->isOpening = true;
  return Unscaled();
}
const Tween& Tween::LivesWith(const Alive& thing) const {
  if (state) {
    state->target = thing;
    state->hasTarget = true;
  }
  return *this;
}
const Tween& Tween::OnStart(std::function<void()> call) const {
  if (state) state->onStart = std::move(call);
  return *this;
}
const Tween& Tween::OnUpdate(std::function<void()> call) const {
  if (state) state->onUpdate = std::move(call);
  return *this;
}
const Tween& Tween::OnComplete(std::function<void()> call) const {
  if (state) state->onComplete = std::move(call);
  return *this;
}

// --- timelines

const Tween& Tween::Insert(double at, const Tween& item) const {
  if (state && item && item.state != state) state->Insert({at, item.state, {}});
  return *this;
}
const Tween& Tween::Insert(double at, std::function<void()> call) const {
  if (state) state->Insert({at, nullptr, std::move(call)});
  return *this;
}
const Tween& Tween::Append(const Tween& item) const { return state ? Insert(state->length, item) : *this; }
const Tween& Tween::Append(std::function<void()> call) const {
  return state ? Insert(state->length, std::move(call)) : *this;
}
const Tween& Tween::Join(const Tween& item) const { return state ? Insert(state->lastAdded, item) : *this; }
const Tween& Tween::Gap(double seconds) const {
  if (state) state->Grow(state->length + seconds);
  return *this;
}

// --- control

void Tween::Kill(bool complete) const {
  const std::shared_ptr<State> kept = state;  // a call may drop this very handle
  if (!kept || kept->Ended()) return;
  if (complete && kept->rounds >= 0) kept->GoTo(Never);
  if (!kept->Ended()) kept->Kill();
}
void Tween::Pause() const {
  if (state) state->paused = true;
}
void Tween::Play() const {
  if (state) state->paused = false;
}
bool Tween::IsActive() const { return state && !state->Ended(); }
bool Tween::IsPlaying() const { return IsActive() && !state->paused; }
bool Tween::IsComplete() const { return state && state->done; }
double Tween::Duration() const { return state ? state->Total() : 0; }

// --- the world's tweens

Tweens::Tweens(World& world) : world(world), frames(world.On(Phase::Tweens, [this] { Step(); })) {}
Tweens::~Tweens() {
  for (const auto& tween : roots)
    if (!tween->nested) tween->Release();
}

double Tweens::SecondsFor(Tween::State& tween) {
  constexpr double FirstMoment = 0.001;  // nobody sees it yet, but the display learns which pictures are needed
  const Clock& clock = world.clock;
  if (!tween.isOpening) return tween.unscaled ? clock.realDelta : clock.delta;
  if (tween.time == 0) return FirstMoment;
  if (!world.Use<Drawing>().IsWhole()) return 0;
  tween.isOpening = false;
  return std::min(clock.realDelta, FramePace::FrameTime);  // what opens may have taken long to make
}

void Tweens::Step() {
  const auto gone = [](const auto& tween) { return tween->Ended() || tween->nested; };
  // Those made meanwhile start in the next frame.
  for (size_t i = 0, count = roots.size(); i < count; ++i) {
    const std::shared_ptr<Tween::State> tween = roots[i];
    if (tween->paused || gone(tween)) continue;
    tween->time += SecondsFor(*tween);
    tween->GoTo(tween->time + Rounding);
  }
  for (const auto& tween : roots)
    if (tween->Ended() && !tween->nested) tween->Release();
  std::erase_if(roots, gone);
}

Tween Tweens::Add(std::shared_ptr<Tween::State> state) {
  roots.push_back(state);
  Tween tween;
  tween.state = std::move(state);
  return tween;
}

Tween Tweens::Timeline() {
  auto state = std::make_shared<Tween::State>();
  state->isTimeline = true;
  return Add(std::move(state));
}

Tween Tweens::Wait(double seconds) { return Make(seconds, nullptr, {}); }
Tween Tweens::Call(double seconds, std::function<void()> call) { return Wait(seconds).OnComplete(std::move(call)); }

Tween Tweens::Make(double seconds, const Alive* target, std::function<Change()> begin) {
  auto state = std::make_shared<Tween::State>();
  state->length = std::max(seconds, 0.0);
  state->target = target;
  state->hasTarget = target != nullptr;
  state->begin = std::move(begin);
  return Add(std::move(state));
}

void Tweens::Kill(const Alive& target) {
  for (const auto& tween : roots) tween->KillOn(target);
}
void Tweens::KillAll() {
  for (const auto& tween : roots) tween->Kill();
}

// --- eases

float Eased(Ease ease, float t) {
  constexpr float Overshoot = 1.70158f, Wide = Overshoot * 1.525f;
  const float back = 1 - t;
  switch (ease) {
    case Ease::Linear:
      return t;
    case Ease::InSine:
      return 1 - std::cos(t * Pi / 2);
    case Ease::OutSine:
      return std::sin(t * Pi / 2);
    case Ease::InOutSine:
      return (1 - std::cos(t * Pi)) / 2;
    case Ease::InQuad:
      return t * t;
    case Ease::OutQuad:
      return 1 - back * back;
    case Ease::InOutQuad:
      return t < 0.5f ? 2 * t * t : 1 - 2 * back * back;
    case Ease::InCubic:
      return t * t * t;
    case Ease::OutCubic:
      return 1 - back * back * back;
    case Ease::InOutCubic:
      return t < 0.5f ? 4 * t * t * t : 1 - 4 * back * back * back;
    case Ease::InBack:
      return t * t * ((Overshoot + 1) * t - Overshoot);
    case Ease::OutBack:
      return 1 - back * back * ((Overshoot + 1) * back - Overshoot);
    case Ease::InOutBack:
      return t < 0.5f ? 2 * t * t * ((Wide + 1) * 2 * t - Wide) : 1 - 2 * back * back * ((Wide + 1) * 2 * back - Wide);
  }
  return t;
}

}  // namespace lumora
