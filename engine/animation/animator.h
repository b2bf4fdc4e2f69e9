#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/geometry/curve.h"
#include "engine/objects/object.h"

// Movement that content describes: clips, single players for them, and state machines that choose between them.
namespace lumora {

class Animator;
class Assets;
class ClipBinding;
class OriginalNumbers;
struct TemplateSources;

// A change of fields over time, as a document tells it:
//
//   {
//     "class": "AnimationClip", "length": 0.5, "loop": false,
//     "tracks": {
//       "Panel.scale": [[0, [0.8, 0.8, 1]], [0.5, [1, 1, 1]]],
//       "Panel/Title:Text.color.a": [[0, 0], [0.3, 1, "Linear"]],
//       "Panel/Icon:Image.sprite": [[0, {"asset": "art/closed"}], [0.2, {"asset": "art/open"}]],
//       "Panel.active": [[0, true]]
//     },
//     "calls": [{"time": 0.5, "call": "OnAnimationEvent", "argument": "AnimationCompleted"}]
//   }
//
// A track is named by the path of a child and one of the object's own properties (position, rotation, scale,
// anchoredPosition, size, pivot, active) or, after a colon, "Component.field"; ".x", ".y", ".z", ".r", ".g", ".b" or
// ".a" picks one number of it. Numbers flow from key to key as in a Curve, everything else jumps. A call goes to every
// component of the player's own object that has the operation, or to "path:Component.Operation".
class AnimationClip final : public Asset {
 public:
  struct Track {
    std::string path, component, field;  // no component: a property of the object
    int channel = -1;                    // -1: all of them
    std::vector<Curve> curves;           // one for each number
    struct Step {
      float time;
      Json value;
      std::shared_ptr<Asset> asset;
    };
    std::vector<Step> steps;  // or these, for what is no number
  };
  struct TimedCall {
    float time = 0;
    std::string path, component, operation;
    Json argument;
  };
  std::vector<Track> tracks;
  std::vector<TimedCall> calls;  // in the order of time
  float length = 0;              // seconds; the last key or call, if the document does not say
  bool loop = false;
};

// A name of an animator's parameter, state, layer or tag as a number. Compares quickly and can be kept:
//   static const AnimatorId Open = "Open";
class AnimatorId {
 public:
  AnimatorId() = default;  // the empty name
  AnimatorId(std::string_view name);
  AnimatorId(const char* name) : AnimatorId(std::string_view(name)) {}
  AnimatorId(const std::string& name) : AnimatorId(std::string_view(name)) {}
  static AnimatorId OfHash(int hash);

  int Hash() const { return hash; }  // always the same for a name, so that it may be saved; 0 for the empty one
  std::string Name() const;          // the number, if nobody has used the name yet
  auto operator<=>(const AnimatorId&) const = default;

 private:
  int hash = 0;
};

template <>
struct FieldTraits<AnimatorId> {
  static void Read(AnimatorId& field, const Json& json, FieldReader&) { field = json.Text(); }
  static void Write(const AnimatorId& field, JsonWriter& out) { out.Text(field.Name()); }
};

struct StateInfo {
  AnimatorId name, tag;
  float length = 0;  // seconds of one round
  double time = 0;   // rounds since it was entered: 1 is the end of the first, and it grows on
  bool loop = false;

  bool Is(AnimatorId other) const { return name == other; }
};

// Behaviour of a state: attached to it in the controller's document, made anew for each animator, and found there by
// its class.
class StateBehaviour : public Described {
 public:
  std::string label;  // to tell several of one class apart

  virtual void Enter(Animator&, const StateInfo&, int /*layer*/) {}
  virtual void Update(Animator&, const StateInfo&, int /*layer*/) {}
  virtual void Exit(Animator&, const StateInfo&, int /*layer*/) {}
  void Describe(Fields& fields) override { fields("label", label); }
};

// A state machine, as a document tells it:
//
//   {
//     "class": "AnimatorController",
//     "parameters": {"Open": "Trigger", "Visible": false, "Count": 0, "Speed": 1.0},
//     "layers": [{
//       "name": "Base", "start": "Hidden",
//       "states": {
//         "Hidden": {},
//         "Intro": {"clip": "ui/intro", "speed": "Speed"},
//         "Idle": {"clip": "ui/idle", "tag": "Rest", "behaviours": [{"class": "Blink", "label": "eyes"}]}
//       },
//       "transitions": [
//         {"from": "Hidden", "to": "Intro", "when": ["Open", "Count > 0"]},
//         {"from": "Intro", "to": "Idle"},
//         {"to": "Hidden", "when": ["!Visible"], "duration": 0.2}
//       ]
//     }]
//   }
//
// A state lasts as long as its clip and loops like it, unless it says "length" and "loop" itself; without any of them
// it is over at once. A transition without "from" leads from every state. All its conditions must hold, and "exitTime"
// rounds must have passed: 1 where there are no conditions, else 0. The first one that fits is taken, one in each
// frame. A duration blends the numbers of both clips. A whole number or one with a decimal point makes an integer or a
// float parameter.
class AnimatorController final : public Asset {
 public:
  enum class Kind { Trigger, Bool, Int, Float };
  struct Parameter {
    AnimatorId name;
    Kind kind = Kind::Trigger;
    float value = 0;  // at the start
  };
  struct Condition {
    enum class Test { IsSet, IsNotSet, Greater, Less, Equal, NotEqual } test = Test::IsSet;
    size_t parameter = 0;
    float value = 0;
    bool HoldsFor(float parameterValue) const;
  };
  struct State {
    AnimatorId name, tag;  // several states may have one tag
    std::shared_ptr<AnimationClip> clip;
    float length = 0;  // the clip's, if the document does not say
    bool loop = false;
    float speed = 1;
    std::optional<size_t> speedParameter;  // times this one
    struct Behaviour {
      const ClassInfo* type;
      std::shared_ptr<const StateBehaviour> original;
    };
    std::vector<Behaviour> behaviours;
  };
  struct Transition {
    std::optional<size_t> from;  // none: any state
    size_t to = 0;
    std::vector<Condition> when;
    float exitTime = 0, duration = 0;
  };
  struct Layer {
    AnimatorId name;
    size_t start = 0;
    std::vector<State> states;
    std::vector<Transition> transitions;
  };
  std::vector<Parameter> parameters;
  std::vector<Layer> layers;

  // Whether a transition may be taken from a state, as far as the parameters' values say.
  bool Allows(const Transition& transition, size_t from, const std::vector<float>& values) const;
  void UseTriggers(const Transition& transition, std::vector<float>& values) const;
};

// Both throw JsonError at the place of a mistake.
std::shared_ptr<AnimationClip> ReadClip(const Json& document, const TemplateSources& sources);
std::shared_ptr<AnimatorController> ReadController(const Json& document, const TemplateSources& sources);

// Runs a state machine over its object and the children. Starts anew whenever its object becomes active. Unknown names
// are logged, and nothing else happens.
class Animator final : public Component {
 public:
  std::shared_ptr<AnimatorController> controller;
  float speed = 1;
  bool unscaled = false;  // follows real time, not the game's
  // Shown instead of other clips, by the name of the clip that a state asks for. Each brings its length, and whether it
  // loops.
  OrderedMap<std::string, std::shared_ptr<AnimationClip>> overrides;

  // --- parameters. A trigger stays set until a transition uses it.
  void SetTrigger(AnimatorId name);
  void ResetTrigger(AnimatorId name);
  void SetBool(AnimatorId name, bool value);
  void SetInt(AnimatorId name, int value);
  void SetFloat(AnimatorId name, float value);
  bool GetBool(AnimatorId name) { return GetFloat(name) != 0; }
  int GetInt(AnimatorId name) { return static_cast<int>(GetFloat(name)); }
  float GetFloat(AnimatorId name);
  bool HasParameter(AnimatorId name) const;

  // --- states
  void Play(AnimatorId state, int layer = -1, float time = 0);  // at once; -1: the first layer that has it
  void CrossFade(AnimatorId state, float seconds, int layer = -1);
  bool HasState(AnimatorId state, int layer = -1) const;
  bool HasTag(AnimatorId tag) const;  // on a state of its first layer
  StateInfo State(int layer = 0);
  std::optional<StateInfo> NextState(int layer = 0);  // while it blends into another one
  float TransitionLength(int layer = 0);              // of this blending, in seconds
  int LayerCount() const;
  AnimatorId LayerName(int layer) const;

  // Moves on by so many seconds now; 0 shows the present state at once.
  void Advance(double seconds);
  // Back to the start of all layers, parameters and animated fields; children are looked up again.
  void Rebind();

  // --- the behaviours of its states, in the order of the document; they live as long as the animator
  template <class T>
  std::vector<T*> Behaviours() {
    Prepare();
    std::vector<T*> found;
    for (const Attached& attached : behaviours)
      if (T* fits = dynamic_cast<T*>(attached.behaviour.get())) found.push_back(fits);
    return found;
  }
  template <class T>
  T* Behaviour(std::string_view label = {}) {
    for (T* behaviour : Behaviours<T>())
      if (label.empty() || behaviour->label == label) return behaviour;
    return nullptr;
  }

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override;

 private:
  friend class Animations;
  struct Playing;
  struct Attached {
    int layer;
    size_t state;
    std::shared_ptr<StateBehaviour> behaviour;
  };
  using Callback = void (StateBehaviour::*)(Animator&, const StateInfo&, int);

  void Prepare();
  void Reset();
  float* FindParameter(AnimatorId name, const char* use);
  int LayerOf(AnimatorId state, int layer, size_t& index) const;
  StateInfo InfoOf(const AnimatorController::State& state, const ClipBinding* clip, double time) const;
  bool IsAt(int layer, const std::shared_ptr<Playing>& playing) const;
  void Step(int layer, double seconds);
  void Switch(int layer, size_t state, float blendSeconds, double time);
  void Show(Playing& playing);
  void Tell(int layer, size_t state, Callback callback, const StateInfo& info);

  std::shared_ptr<AnimatorController> prepared;
  std::vector<Attached> behaviours;
  std::vector<float> parameters;
  std::vector<std::shared_ptr<Playing>> layers;
  std::shared_ptr<OriginalNumbers> originals;
};

// Plays single clips by name.
class ClipPlayer final : public Component {
 public:
  OrderedMap<std::string, std::shared_ptr<AnimationClip>> clips;
  std::string defaultClip;  // none: the first one
  bool playsOnEnable = false;

  bool Play();                       // the default clip
  bool Play(std::string_view name);  // from its beginning
  void PlayClip(std::string name) { Play(name); }
  void Stop();  // where it stands
  bool IsPlaying() const { return playing != nullptr; }
  bool IsPlaying(std::string_view name) const;
  void AddClip(std::string name, std::shared_ptr<AnimationClip> clip) { clips[std::move(name)] = std::move(clip); }
  AnimationClip* FindClip(std::string_view name) const;

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override;

 private:
  friend class Animations;
  struct Playing;
  void Advance(double seconds);
  std::shared_ptr<Playing> playing;
};

// Makes documents know the components of this header, and assets the clips and controllers.
void AddAnimatorClasses(ClassTable& classes);
void AddAnimatorLoaders(Assets& assets);

}  // namespace lumora
