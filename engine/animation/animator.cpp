#include "engine/animation/animator.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"
#include "engine/animation/animations.h"
#include "engine/animation/clip_binding.h"

namespace lumora {

// --- layers

using Controller = AnimatorController;

struct Animator::Playing {
  struct Played {
    size_t state = 0;
    double time = 0;     // in rounds
    double called = -1;  // the clip's calls ran up to here
    std::unique_ptr<ClipBinding> clip{};
    bool isBound = false, isSettled = false;  // its end is shown, and stays without our help
  };
  const Controller::Layer* layer;
  Played now;
  std::optional<Played> next;
  float blendSeconds = 0, blended = 0;
  bool isEntered = false;

  const Controller::State& StateOf(const Played& played) const { return layer->states[played.state]; }
};

namespace {

bool IsOverridden(const Controller::State& state, const ClipBinding* clip) {
  return clip && state.clip && clip->Clip().name != state.clip->name;
}

// The seconds that one round of a state takes.
float LengthOf(const Controller::State& state, const ClipBinding* clip) {
  return IsOverridden(state, clip) ? clip->Clip().length : state.length;
}

bool Loops(const Controller::State& state, const ClipBinding* clip) {
  return IsOverridden(state, clip) ? clip->Clip().loop : state.loop;
}

}  // namespace

void Animator::Prepare() {
  if (prepared == controller) return;
  prepared = controller;
  behaviours.clear();
  originals = std::make_shared<OriginalNumbers>();
  if (controller) {
    for (size_t layer = 0; layer < controller->layers.size(); ++layer) {
      const auto& states = controller->layers[layer].states;
      for (size_t state = 0; state < states.size(); ++state) {
        for (const Controller::State::Behaviour& behaviour : states[state].behaviours) {
          const std::shared_ptr<Described> copy = behaviour.type->make();
          behaviour.type->layout().Copy(copy.get(), static_cast<const Described*>(behaviour.original.get()), {});
          behaviours.push_back({static_cast<int>(layer), state, std::dynamic_pointer_cast<StateBehaviour>(copy)});
        }
      }
    }
  }
  Reset();
}

// Everything as in the beginning. The first step enters the start states.
void Animator::Reset() {
  if (originals) originals->Restore();
  parameters.clear();
  layers.clear();
  if (!prepared) return;
  for (const Controller::Parameter& parameter : prepared->parameters) parameters.push_back(parameter.value);
  for (const Controller::Layer& layer : prepared->layers) {
    layers.push_back(std::make_shared<Playing>(Playing{&layer, {}, {}}));
    layers.back()->now.state = layer.start;
  }
}

void Animator::Rebind() {
  Prepare();
  Reset();
}

void Animator::Enabled() { GetWorld().Use<Animations>().Add(*this); }

void Animator::Disabled() {
  GetWorld().Use<Animations>().Remove(*this);
  if (!Owner().IsActive()) Reset();
}

// --- parameters

float* Animator::FindParameter(AnimatorId name, const char* use) {
  Prepare();
  if (prepared) {
    const auto found = std::ranges::find(prepared->parameters, name, &Controller::Parameter::name);
    if (found != prepared->parameters.end()) return &parameters[found - prepared->parameters.begin()];
  }
  log::Warning("The animator of " + Owner().name + " has no " + use + " \"" + name.Name() + '"');
  return nullptr;
}

void Animator::SetTrigger(AnimatorId name) {
  if (float* value = FindParameter(name, "trigger")) *value = 1;
}
void Animator::ResetTrigger(AnimatorId name) {
  if (float* value = FindParameter(name, "trigger")) *value = 0;
}
void Animator::SetBool(AnimatorId name, bool to) {
  if (float* value = FindParameter(name, "parameter")) *value = to;
}
void Animator::SetInt(AnimatorId name, int to) { SetFloat(name, static_cast<float>(to)); }
void Animator::SetFloat(AnimatorId name, float to) {
  if (float* value = FindParameter(name, "parameter")) *value = to;
}
float Animator::GetFloat(AnimatorId name) {
  const float* value = FindParameter(name, "parameter");
  return value ? *value : 0;
}
bool Animator::HasParameter(AnimatorId name) const {
  return controller && std::ranges::count(controller->parameters, name, &Controller::Parameter::name);
}

// --- states

// The layer that has a state: the given one, or the first; -1: none.
int Animator::LayerOf(AnimatorId state, int layer, size_t& index) const {
  for (int i = 0; i < LayerCount(); ++i) {
    if (layer >= 0 && layer != i) continue;
    const auto& states = controller->layers[i].states;
    const auto found = std::ranges::find(states, state, &Controller::State::name);
    if (found == states.end()) continue;
    index = static_cast<size_t>(found - states.begin());
    return i;
  }
  return -1;
}

bool Animator::HasState(AnimatorId state, int layer) const {
  size_t index;
  return LayerOf(state, layer, index) >= 0;
}

bool Animator::HasTag(AnimatorId tag) const {
  return LayerCount() > 0 &&
         std::ranges::any_of(controller->layers[0].states, [&](const auto& state) { return state.tag == tag; });
}

int Animator::LayerCount() const { return controller ? static_cast<int>(controller->layers.size()) : 0; }
AnimatorId Animator::LayerName(int layer) const {
  return layer >= 0 && layer < LayerCount() ? controller->layers[layer].name : AnimatorId();
}

StateInfo Animator::InfoOf(const Controller::State& state, const ClipBinding* clip, double time) const {
  const float rate = state.speed * (state.speedParameter ? parameters[*state.speedParameter] : 1);
  return {state.name, state.tag, LengthOf(state, clip) / (rate > 0 ? rate : 1), time, Loops(state, clip)};
}

StateInfo Animator::State(int layer) {
  Prepare();
  if (layer < 0 || layer >= LayerCount()) return {};
  const Playing& playing = *layers[layer];
  return InfoOf(playing.StateOf(playing.now), playing.now.clip.get(), playing.now.time);
}

std::optional<StateInfo> Animator::NextState(int layer) {
  Prepare();
  if (layer < 0 || layer >= LayerCount() || !layers[layer]->next) return std::nullopt;
  const Playing& playing = *layers[layer];
  return InfoOf(playing.StateOf(*playing.next), playing.next->clip.get(), playing.next->time);
}

float Animator::TransitionLength(int layer) {
  Prepare();
  return NextState(layer) ? layers[layer]->blendSeconds : 0;
}

void Animator::Play(AnimatorId state, int layer, float time) {
  Prepare();
  size_t index = 0;
  const int found = LayerOf(state, layer, index);
  if (found < 0) return log::Warning("The animator of " + Owner().name + " has no state \"" + state.Name() + '"');
  Switch(found, index, 0, time);
}

void Animator::CrossFade(AnimatorId state, float seconds, int layer) {
  Prepare();
  size_t index = 0;
  const int found = LayerOf(state, layer, index);
  if (found < 0) return log::Warning("The animator of " + Owner().name + " has no state \"" + state.Name() + '"');
  Switch(found, index, seconds, 0);
}

// --- the way from state to state

void Animator::Tell(int layer, size_t state, Callback callback, const StateInfo& info) {
  // One of them may bring another controller.
  std::vector<std::shared_ptr<StateBehaviour>> told;
  for (const Attached& attached : behaviours)
    if (attached.layer == layer && attached.state == state) told.push_back(attached.behaviour);
  for (const auto& behaviour : told) log::Guarded([&] { (behaviour.get()->*callback)(*this, info, layer); });
}

void Animator::Switch(int layer, size_t state, float blendSeconds, double time) {
  const std::shared_ptr<Playing> old = layers[layer];
  const auto now = std::make_shared<Playing>(Playing{old->layer, {}, {}});
  layers[layer] = now;
  now->now.state = state;
  now->now.time = time;
  now->now.called = time > 0 ? time : -1;
  if (!IsWorking() || !old->isEntered) return;  // the next step enters it

  now->isEntered = true;
  if (blendSeconds > 0) {
    now->next = std::move(now->now);
    now->now = std::move(old->now);
    now->blendSeconds = blendSeconds;
    return Tell(layer, state, &StateBehaviour::Enter, *NextState(layer));
  }
  const Playing::Played& left = old->now;
  Tell(layer, left.state, &StateBehaviour::Exit, InfoOf(old->StateOf(left), left.clip.get(), left.time));
  if (old->next) {
    const Playing::Played& second = *old->next;
    Tell(layer, second.state, &StateBehaviour::Exit, InfoOf(old->StateOf(second), second.clip.get(), second.time));
  }
  if (!IsAt(layer, now)) return;
  Show(*now);
  Tell(layer, state, &StateBehaviour::Enter, State(layer));
}

// Whether a layer still plays what it did before somebody was told something.
bool Animator::IsAt(int layer, const std::shared_ptr<Playing>& playing) const {
  return IsWorking() && layer < static_cast<int>(layers.size()) && layers[layer] == playing;
}

void Animator::Show(Playing& playing) {
  const auto show = [&](Playing::Played& played, float weight) {
    const Controller::State& state = playing.StateOf(played);
    if (!played.isBound) {
      played.isBound = true;
      std::shared_ptr<AnimationClip> clip = state.clip;
      if (const auto* instead = clip ? overrides.Find(clip->name) : nullptr) clip = *instead;
      if (clip) played.clip = std::make_unique<ClipBinding>(clip, Owner(), *originals);
    }
    if (!played.clip || (played.isSettled && !playing.next)) return;
    const bool over = !Loops(state, played.clip.get()) && played.time + Almost >= 1;
    const double share = over ? 1 : played.time - std::floor(played.time);
    played.clip->Show(static_cast<float>(share) * played.clip->Clip().length, weight);
    played.isSettled = over;
  };
  show(playing.now, 1);
  if (playing.next) show(*playing.next, Clamp01(playing.blended / playing.blendSeconds));
}

bool Controller::Condition::HoldsFor(float parameterValue) const {
  switch (test) {
    case Test::IsSet:
      return parameterValue != 0;
    case Test::IsNotSet:
      return parameterValue == 0;
    case Test::Greater:
      return parameterValue > value;
    case Test::Less:
      return parameterValue < value;
    case Test::Equal:
      return parameterValue == value;
    case Test::NotEqual:
      return parameterValue != value;
  }
  return false;
}

bool Controller::Allows(const Transition& transition, size_t from, const std::vector<float>& values) const {
  const auto isTrigger = [this](const Condition& condition) {
    return parameters[condition.parameter].kind == Kind::Trigger;
  };
  if (transition.from ? *transition.from != from
                      : transition.to == from && std::ranges::none_of(transition.when, isTrigger))
    return false;  // only a trigger starts a state anew from within
  return std::ranges::all_of(
      transition.when, [&](const Condition& condition) { return condition.HoldsFor(values[condition.parameter]); });
}

void Controller::UseTriggers(const Transition& transition, std::vector<float>& values) const {
  for (const Condition& condition : transition.when)
    if (parameters[condition.parameter].kind == Kind::Trigger) values[condition.parameter] = 0;
}

void Animator::Advance(double seconds) {
  Prepare();
  for (int layer = 0; layer < static_cast<int>(layers.size()) && IsWorking(); ++layer) Step(layer, seconds * speed);
}

void Animator::Step(int layer, double seconds) {
  const std::shared_ptr<Playing> playing = layers[layer];
  if (!std::exchange(playing->isEntered, true)) {
    Show(*playing);
    Tell(layer, playing->now.state, &StateBehaviour::Enter, State(layer));
    if (!IsAt(layer, playing)) return;
  }
  const auto move = [&](Playing::Played& played) {
    const float length = InfoOf(playing->StateOf(played), played.clip.get(), 0).length;
    if (seconds > 0) played.time += length > 0 ? seconds / length : 1;
  };
  move(playing->now);
  if (playing->next) {
    move(*playing->next);
    playing->blended += static_cast<float>(seconds);
  }
  Show(*playing);

  const auto live = [&](Playing::Played& played) {
    const Controller::State& state = playing->StateOf(played);
    const double reached = played.time + Almost;
    if (played.clip) played.clip->Call(std::exchange(played.called, reached), reached, Loops(state, played.clip.get()));
    if (IsAt(layer, playing))
      Tell(layer, played.state, &StateBehaviour::Update, InfoOf(state, played.clip.get(), played.time));
    return IsAt(layer, playing);
  };
  if (!live(playing->now) || (playing->next && !live(*playing->next))) return;

  if (playing->next) {
    if (playing->blended + Almost < playing->blendSeconds) return;
    const Playing::Played left = std::move(playing->now);
    playing->now = std::move(*playing->next);
    playing->next.reset();
    return Tell(layer, left.state, &StateBehaviour::Exit, InfoOf(playing->StateOf(left), left.clip.get(), left.time));
  }
  for (const Controller::Transition& transition : playing->layer->transitions) {
    if (playing->now.time + Almost < transition.exitTime) continue;
    if (!prepared->Allows(transition, playing->now.state, parameters)) continue;
    prepared->UseTriggers(transition, parameters);
    return Switch(layer, transition.to, transition.duration, 0);
  }
}

void Animator::Describe(Fields& fields) {
  fields("controller", controller);
  fields("speed", speed);
  fields("unscaled", unscaled);
  fields("overrides", overrides);
  fields.Operation("SetTrigger", &Animator::SetTrigger);
  fields.Operation("ResetTrigger", &Animator::ResetTrigger);
}

void AddAnimatorClasses(ClassTable& classes) {
  classes.Add<Animator>();
  classes.Add<ClipPlayer>();
}

}  // namespace lumora
