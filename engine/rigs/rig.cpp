/*
 * Works out how a rig stands at a given time, along with the lookups and lengths this needs. A
 * pose is first set by Rest and then moved by Apply, once for each animation taking part, each
 * going on from what the one before left. Both calls need the same rig, because a pose holds no
 * names and is matched to bones and slots by order alone.
 */
#include "engine/rigs/rig.h"

#include <algorithm>

namespace lumora {

// The first two columns are the images of the x and y axes. With rotation 0, shearY 45 and scale
// (2, 1), x becomes (2, 2) and y stays (0, 1).
Matrix RigPlace::ToMatrix() const {
  const float cosine = std::cos(rotation * DegreesToRadians), sine = std::sin(rotation * DegreesToRadians);
  const Vec2 right{cosine, sine}, up{-sine, cosine};
  return {(right + up * std::tan(shearY * DegreesToRadians)) * scale.x, up * scale.y, {0, 0, 1}, position};
}

float RigAnimation::Duration() const {
  // A given length wins even when it is 0 or ends before the last key.
  if (length) return *length;
  float last = 0;
  for (const auto& [name, moves] : bones)
    for (const Curve* curve : {&moves.x, &moves.y, &moves.rotation, &moves.shearY, &moves.scaleX, &moves.scaleY})
      last = std::max(last, curve->Length());
  for (const auto& [name, moves] : slots)
    last = std::max({last, moves.alpha.Length(), moves.attachment.empty() ? 0 : moves.attachment.back().time});
  return last;
}

size_t Rig::BoneIndex(std::string_view bone) const {
  return std::ranges::find_if(bones, [bone](const auto& entry) { return entry.first == bone; }) - bones.begin();
}

float Rig::Duration(std::string_view animation) const {
  const RigAnimation* found = animations.Find(animation);
  return found ? found->Duration() : 0;
}

std::shared_ptr<RigAttachment> Rig::FindAttachment(std::string_view skin, std::string_view slot,
                                                   std::string_view name) const {
  const RigSkin* worn = skins.Find(skin);
  const auto* offered = worn ? worn->Find(slot) : nullptr;
  const auto* found = offered ? offered->Find(name) : nullptr;
  return found ? *found : nullptr;
}

std::shared_ptr<Rig> Rig::Copy() const {
  // This copies the skins but shares their attachments, so each is replaced below. The new
  // attachments still share sprites and materials with the old.
  auto copy = std::make_shared<Rig>(*this);
  for (auto& [skinName, skin] : copy->skins)
    for (auto& [slot, offered] : skin)
      for (auto& [name, attachment] : offered)
        if (attachment) attachment = std::make_shared<RigAttachment>(*attachment);
  return copy;
}

void RigPose::Rest(const Rig& rig) {
  bones.clear();
  slots.clear();
  // Only the RigPlace part of the bone is kept; parents stay in the rig.
  for (const auto& [name, bone] : rig.bones) bones.push_back(bone);
  for (const auto& [name, slot] : rig.slots) slots.push_back({slot.attachment});
}

void RigPose::Apply(const Rig& rig, const RigAnimation& animation, float time, float share) {
  // The goal is built from the rest, not from the current value, so animations do not add up. With
  // rest 10, key 5 and share 0.5, a value of 10 goes to 12.5; a scale with rest 2 and key 1.5 aims
  // at 3.
  const auto move = [&](float& value, const Curve& curve, float offset, float factor) {
    if (!curve.keys.empty()) value = Lerp(value, offset + curve.At(time) * factor, share);
  };
  auto bone = bones.begin();
  for (const auto& [name, rest] : rig.bones) {
    // Steps on before the continue below, so that bones without moves do not put the two lists out
    // of step.
    RigPlace& place = *bone++;
    const RigAnimation::BoneMoves* moves = animation.bones.Find(name);
    if (!moves) continue;
    move(place.position.x, moves->x, rest.position.x, 1);
    move(place.position.y, moves->y, rest.position.y, 1);
    move(place.rotation, moves->rotation, rest.rotation, 1);
    move(place.shearY, moves->shearY, rest.shearY, 1);
    move(place.scale.x, moves->scaleX, 0, rest.scale.x);
    move(place.scale.y, moves->scaleY, 0, rest.scale.y);
  }
  auto slot = slots.begin();
  for (const auto& [name, rest] : rig.slots) {
    Slot& shown = *slot++;
    const RigAnimation::SlotMoves* moves = animation.slots.Find(name);
    if (!moves) continue;
    move(shown.alpha, moves->alpha, 0, 1);
    // Names cannot be blended, so a switch counts from half a share on. The keys rise in time:
    // with switches at 0 and 0.5, time 0.7 ends on the second.
    for (const RigSwitch& change : moves->attachment)
      if (change.time <= time && share >= 0.5f) shown.attachment = change.attachment;
  }
}

}  // namespace lumora
