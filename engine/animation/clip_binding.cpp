/*
 * Connects the tracks of a clip to the live objects and components below one top object and
 * applies the clip to them. The ClipBinding constructor resolves each track into an AnimatedField
 * and hands it to OriginalNumbers, which keeps the present numbers before Show changes them. Show
 * samples the tracks at one moment, blending curves as numbers and setting steps as whole values;
 * Call separately runs the timed operations of an interval. Targets can vanish in between, so they
 * are held as references and tested again.
 */
#include "engine/animation/clip_binding.h"

#include <algorithm>
#include <cmath>

#include "base/log.h"

namespace lumora {
namespace {

using Property = AnimatedField::Property;

// AnimatedField::Find uses its match in this table without testing for a miss, so a track without
// a component must carry one of these names. ReadName refuses others while loading.
constexpr std::pair<std::string_view, Property> PropertyNames[] = {
    {"position", Property::Position}, {"rotation", Property::Rotation},
    {"scale", Property::Scale},       {"anchoredPosition", Property::AnchoredPosition},
    {"size", Property::Size},         {"pivot", Property::Pivot},
    {"active", Property::Active}};

// Gives the asset that the clip has found already.
class KeptAsset : public FieldReader {
 public:
  explicit KeptAsset(std::shared_ptr<Asset> asset) : asset(std::move(asset)) {}
  // Hands back what ReadKeys stored in the step, whatever the value says; null for a step without
  // an asset.
  std::shared_ptr<Asset> FindAsset(const Json&, bool (*)(Asset&), const std::string&) override { return asset; }

 private:
  std::shared_ptr<Asset> asset;
};

Component* FindComponent(const Object& object, std::string_view className) {
  for (const auto& component : object.Components())
    if (component->IsAlive() && component->Class().shortName == className) return component.get();
  return nullptr;
}

Object* FindObject(Object& top, const std::string& path) { return path.empty() ? &top : top.FindChild(path); }

}  // namespace

// --- fields

bool IsAnimatedProperty(std::string_view name) {
  return std::ranges::find(PropertyNames, name, &std::pair<std::string_view, Property>::first) !=
         std::end(PropertyNames);
}

AnimatedField AnimatedField::Find(const AnimationClip::Track& track, Object& top) {
  AnimatedField found;
  Object* object = FindObject(top, track.path);
  if (!object) return found;
  if (track.component.empty()) {
    const auto known = std::ranges::find(PropertyNames, track.field, &std::pair<std::string_view, Property>::first);
    found.object = object;
    found.property = known->second;
    return found;
  }
  Component* component = FindComponent(*object, track.component);
  const Layout::Field* field = component ? component->Class().layout().FindField(track.field) : nullptr;
  if (!field) return found;
  found.component = component;
  found.type = field->type;
  // A raw address inside the component, to be used only while the component reference beside it
  // holds, which operator bool tests.
  found.field = field->In(static_cast<Described*>(component));
  return found;
}

int AnimatedField::Count() const {
  switch (property) {
    case Property::None:
      return type->numbers;
    case Property::Active:
      return 1;
    case Property::Position:
    case Property::Rotation:
    case Property::Scale:
      return 3;
    default:
      return 2;
  }
}

void AnimatedField::Read(float* numbers) const {
  const auto give = [numbers](Vec3 v) { std::copy_n(&v.x, 3, numbers); };
  const auto give2 = [numbers](Vec2 v) { std::copy_n(&v.x, 2, numbers); };
  switch (property) {
    case Property::None:
      for (int i = 0; i < type->numbers; ++i) numbers[i] = type->getNumber(field, i);
      break;
    case Property::Position:
      return give(object->LocalPosition());
    case Property::Rotation:
      return give(object->LocalRotation().Euler());
    case Property::Scale:
      return give(object->LocalScale());
    case Property::AnchoredPosition:
      return give2(object->GetPlace().position);
    case Property::Size:
      return give2(object->GetPlace().size);
    case Property::Pivot:
      return give2(object->GetPlace().pivot);
    case Property::Active:
      numbers[0] = object->IsActiveSelf();
  }
}

void AnimatedField::Write(const float* numbers) {
  const auto three = [numbers] { return Vec3(numbers[0], numbers[1], numbers[2]); };
  RectPlace place;
  switch (property) {
    case Property::None:
      for (int i = 0; i < type->numbers; ++i) type->setNumber(field, i, numbers[i]);
      break;
    case Property::Position:
      return object->SetLocalPosition(three());
    case Property::Rotation:
      return object->SetLocalEuler(three());
    case Property::Scale:
      return object->SetLocalScale(three());
    case Property::AnchoredPosition:
      return object->SetAnchoredPosition({numbers[0], numbers[1]});
    case Property::Size:
      return object->SetSizeDelta({numbers[0], numbers[1]});
    case Property::Pivot:
      place = object->GetPlace();
      place.pivot = {numbers[0], numbers[1]};
      return object->SetPlace(place);
    case Property::Active:
      return object->SetActive(numbers[0] >= 0.5f);
  }
}

void OriginalNumbers::Keep(const AnimatedField& field) {
  if (!field || field.Count() == 0 || field.Count() > 4) return;
  // The property belongs to the key because position and scale of one object share its address. A
  // second Keep for a key changes nothing, so a clip bound later cannot replace the original with
  // an animated number.
  const auto [kept, isNew] = originals.try_emplace({field.Key(), field.property});
  if (!isNew) return;
  kept->second.field = field;
  field.Read(kept->second.numbers);
}

void OriginalNumbers::Restore() {
  // The map is emptied before the first write, so a Keep during the loop fills a new map instead
  // of the one being walked.
  for (auto& [key, original] : std::exchange(originals, {}))
    if (original.field) original.field.Write(original.numbers);
}

// --- clips

ClipBinding::ClipBinding(std::shared_ptr<const AnimationClip> played, Object& top, OriginalNumbers& originals)
    : clip(std::move(played)), top(top) {
  for (const AnimationClip::Track& track : clip->tracks) {
    AnimatedField field = AnimatedField::Find(track, top);
    if (!field) continue;
    // A clip may switch its own player off: that lasts.
    if (field.property != Property::Active || field.object != &top) originals.Keep(field);
    // The pointer into the clip's tracks stays valid because this binding shares ownership of the
    // clip.
    tracks.push_back({&track, std::move(field)});
  }
}

void ClipBinding::Show(float time, float weight) {
  for (Bound& bound : tracks) {
    if (!top || !top->IsActive()) return;  // the clip has just switched its own player off
    if (!bound.field) continue;            // it is gone meanwhile
    const AnimationClip::Track& track = *bound.track;
    if (!track.steps.empty()) {
      // Finds the first step later than the time and takes the one before it. With steps at 0, 0.5
      // and 1, a time of 0.5 gives index 2 - 1 = 1; a time before the first step is raised to
      // index 0.
      const auto next = std::ranges::upper_bound(track.steps, time, {}, &AnimationClip::Track::Step::time);
      const int step = std::max(0, static_cast<int>(next - track.steps.begin()) - 1);
      // Steps cannot blend, so they take effect from half the weight on. A step refused for its
      // weight is not remembered and can still come later, while one already shown is not written
      // again.
      if (step == bound.lastStep || weight < 0.5f) continue;
      bound.lastStep = step;
      const AnimationClip::Track::Step& shown = track.steps[step];
      if (bound.field.property == Property::Active) {
        bound.field.object->SetActive(shown.value.Bool());
      } else if (bound.field.property == Property::None) {
        KeptAsset reader(shown.asset);
        bound.field.type->read(bound.field.field, shown.value, reader);
      }
      continue;
    }
    // Half way from 350 to 10 degrees is 180 by numbers but 0 along the arc. With fewer curves or
    // full weight, the plain numbers below do.
    if (bound.field.property == Property::Rotation && track.curves.size() == 3 && weight < 1) {
      // Angles as numbers would go the long way round.
      const Vec3 angles{track.curves[0].At(time), track.curves[1].At(time), track.curves[2].At(time)};
      Object& object = *bound.field.object;
      object.SetLocalRotation(Slerp(object.LocalRotation(), Quaternion::FromEuler(angles), weight));
      continue;
    }
    const int count = bound.field.Count();
    float numbers[4];
    if (count == 0 || count > 4) continue;
    bound.field.Read(numbers);
    for (size_t i = 0; i < track.curves.size(); ++i) {
      // A track for "scale.y" has channel 1 and one curve: from (1, 1, 1), a curve value of 3 at
      // weight 0.5 gives (1, 2, 1). Without a channel, curve i drives number i, and surplus curves
      // are ignored.
      const int channel = track.channel >= 0 ? track.channel : static_cast<int>(i);
      if (channel < count) numbers[channel] = Lerp(numbers[channel], track.curves[i].At(time), weight);
    }
    bound.field.Write(numbers);
  }
}

void ClipBinding::Call(double from, double to, bool loops) const {
  if (clip->calls.empty()) return;
  const std::shared_ptr<const AnimationClip> kept = clip;  // a call may end the player
  const double length = std::max(kept->length, 1e-6f);
  const auto lastRound = static_cast<long>(loops ? std::floor(to) : 0);
  for (long round = loops ? std::max(0L, static_cast<long>(std::floor(from))) : 0; round <= lastRound; ++round) {
    for (const AnimationClip::TimedCall& call : kept->calls) {
      const double at = static_cast<double>(round) + std::min(1.0, call.time / length);
      // The interval leaves out its start and includes its end, so adjoining intervals run a call
      // once. In a looping clip of length 2, a call at 0.5 lies at 0.25, 1.25 and so on; going
      // from 0.9 to 1.3 runs the one at 1.25.
      if (at > from && at <= to) Invoke(call);
      if (!top || !top->IsActive()) return;
    }
  }
}

void ClipBinding::Invoke(const AnimationClip::TimedCall& call) const {
  const Object* object = FindObject(*top, call.path);
  if (!object) return;
  // Collected before anything runs, since an operation may change the object's components or
  // destroy a later target; each reference is tested again below.
  std::vector<Ref<Component>> targets;
  for (const auto& component : object->Components())
    if (call.component.empty() || component->Class().shortName == call.component) targets.emplace_back(*component);
  bool heard = false;
  for (const Ref<Component>& target : targets) {
    const Layout::Operation* operation = target ? target->Class().layout().FindOperation(call.operation) : nullptr;
    if (!operation) continue;
    heard = true;
    try {
      operation->call(*target, call.argument);
    } catch (const std::exception& error) {
      log::Error(clip->name + ": " + call.operation + " failed: " + error.what());
    }
  }
  if (!heard) log::Warning("The clip " + clip->name + " calls " + call.operation + ", which nothing answers");
}

}  // namespace lumora
