/*
 * Plays a rig's animations on numbered tracks and draws the result. Update moves the entries'
 * times on and then tells listeners which have ended; the pose is worked out only when asked for,
 * from the rest and the entries on the tracks. The renderer's Arranged turns that pose into
 * matrices, attachments and colors, and both Bounds and Draw go through it, so they agree on what
 * is shown.
 */
#include "engine/rigs/rig_player.h"

#include <algorithm>
#include <utility>

#include "base/log.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"

namespace lumora {

// --- playing

bool RigEntry::Advance(float seconds) {
  // A step may use up the delay and still play: with delay 0.25, a step of 1 second and timeScale
  // 2, time rises by 1.5. The step must not be negative.
  const float waited = std::clamp(delay, 0.0f, seconds);
  delay -= waited;
  if (delay > 0) return false;
  time += (seconds - waited) * timeScale;
  if (loops) {
    // Wraps both ways: with duration 2, time 5 becomes 1 and -0.5 becomes 1.5. A duration of 0
    // would divide by zero.
    time = duration > 0 ? time - std::floor(time / duration) * duration : 0;
    return false;
  }
  time = std::clamp(time, 0.0f, duration);
  // The clamp yields exactly the duration at the end, so comparing with == holds. An entry of
  // duration 0 is there at its first step after the delay.
  const bool wasAtEnd = std::exchange(atEnd, time == duration);
  return atEnd && !wasAtEnd && timeScale > 0;
}

void RigPlayer::Describe(Fields& fields) {
  fields("rig", rig);
  fields("skin", skin);
  fields("animation", animation);
  fields("loop", loop);
}

void RigPlayer::CheckContent(ContentCheck& check) const {
  if (!rig) return;
  if (!skin.empty() && !rig->skins.Contains(skin)) check.Refuse(*this, rig->name + " has no skin \"" + skin + '"');
  if (!animation.empty() && !rig->animations.Contains(animation))
    check.Refuse(*this, rig->name + " has no animation \"" + animation + '"');
}

RigRenderer& RigPlayer::GetRenderer() { return Owner().GetOrAdd<RigRenderer>(); }

void RigPlayer::Created() { GetRenderer(); }

void RigPlayer::Start() {
  // Something played on track 0 before the start is kept.
  if (rig && !animation.empty() && !Current(0)) Play(0, animation, loop);
}

void RigPlayer::SetRig(std::shared_ptr<Rig> other) {
  if (other == rig) return;
  rig = std::move(other);
  // Entries carry durations from the old rig, and a held pose follows the order of its bones, so
  // neither may outlive it.
  tracks.clear();
  holdsPose = false;
}

std::shared_ptr<RigEntry> RigPlayer::Play(int track, const std::string& name, bool loops) {
  // An unknown name still gets an entry, so callers need not test for null. It has duration 0 and
  // moves nothing.
  if (!rig || !rig->animations.Contains(name))
    log::Error("The rig of " + Owner().name + " has no animation \"" + name + '"');
  const auto entry = std::make_shared<RigEntry>();
  entry->animation = name;
  entry->duration = rig ? rig->Duration(name) : 0;
  entry->loops = loops;
  holdsPose = false;
  return tracks[track] = entry;
}

std::shared_ptr<RigEntry> RigPlayer::Current(int track) const {
  const auto found = tracks.find(track);
  return found == tracks.end() ? nullptr : found->second;
}

void RigPlayer::ClearTrack(int track) {
  if (!tracks.contains(track)) return;
  // Erasing the last track directly would let the next Pose fall back to the rest; ClearTracks
  // holds the figure where it stands.
  if (tracks.size() == 1) {
    ClearTracks();
  } else {
    tracks.erase(track);
  }
}

void RigPlayer::ClearTracks() {
  if (tracks.empty()) return;
  // Must run before the tracks go, as it fills the pose that is then held.
  Pose();
  holdsPose = true;
  tracks.clear();
}

void RigPlayer::Update() {
  // Listeners may play or clear tracks, so they are called after the walk over them. The list
  // shares ownership of the entries.
  std::vector<std::pair<int, std::shared_ptr<RigEntry>>> ended;
  for (const auto& [track, entry] : tracks)
    if (entry->Advance(static_cast<float>(GetWorld().clock.delta))) ended.emplace_back(track, entry);
  const Ref<RigPlayer> self = this;
  // An earlier listener may have removed the player or put another entry on the track; then this
  // one's end is not reported.
  for (const auto& [track, entry] : ended)
    if (self && Current(track) == entry) entry->completed.Fire(*entry);
}

// Returns the player's one stored pose, which a later call may overwrite. Entries still waiting
// out their delay have no effect.
const RigPose& RigPlayer::Pose() const {
  if (!rig) return pose = {};
  if (holdsPose) return pose;
  pose.Rest(*rig);
  for (const auto& [track, entry] : tracks)
    if (const RigAnimation* moves = rig->animations.Find(entry->animation); moves && entry->delay <= 0)
      pose.Apply(*rig, *moves, entry->time, entry->alpha);
  return pose;
}

// --- showing

void RigRenderer::Describe(Fields& fields) {
  Renderer::Describe(fields);
  fields("color", color);
  fields("slotMaterials", slotMaterials);
}

std::vector<RigRenderer::Shown> RigRenderer::Arranged() const {
  const RigPlayer* player = Owner().Get<RigPlayer>();
  if (!player || !player->GetRig() || !player->GetRig()->IsAlive()) return {};
  const Rig& rig = *player->GetRig();
  const RigPose& pose = player->Pose();

  const Matrix whole = Owner().WorldMatrix() * Matrix::Make({}, {}, {rig.scale, rig.scale, 1});
  std::vector<Matrix> bones;
  // A bone that is not found, as with a root's empty parent, gets its count as index and so hangs
  // on the whole rig.
  const auto carrier = [&](const std::string& bone) {
    const size_t place = rig.BoneIndex(bone);
    return place < bones.size() ? bones[place] : whole;
  };
  // The number of matrices built so far is also the index of the current bone in the pose.
  for (const auto& [name, bone] : rig.bones)
    bones.push_back(carrier(bone.parent) * pose.bones[bones.size()].ToMatrix());

  std::vector<Shown> shown;
  auto posed = pose.slots.begin();
  for (const auto& [name, slot] : rig.slots) {
    const auto& [wanted, alpha] = *posed++;
    // The worn skin comes first and the default one fills its gaps, so a skin need hold only what
    // differs.
    auto attachment = rig.FindAttachment(player->skin, name, wanted);
    if (!attachment) attachment = rig.FindAttachment(Rig::DefaultSkin, name, wanted);
    if (!attachment || !attachment->sprite || !attachment->sprite->IsDrawable() || alpha <= 0) continue;
    shown.push_back(
        {name, attachment, carrier(slot.bone) * attachment->ToMatrix(), slot.color * color * Color{1, 1, 1, alpha}});
  }
  return shown;
}

Rect RigRenderer::Bounds() const {
  // Starts without a rectangle, so that the origin is not drawn into the bounds.
  std::optional<Rect> all;
  for (const Shown& shown : Arranged()) {
    const auto add = [&](const Rect& area) {
      const Rect seen = shown.matrix.Around(area);
      all = all ? all->With(seen) : seen;
    };
    if (shown.attachment->points.empty()) add(shown.attachment->sprite->Area());
    for (const Vec2 point : shown.attachment->points) add(Rect::Between(point, point));
  }
  return all.value_or(Owner().WorldMatrix().Around({}));
}

void RigRenderer::Draw(DrawList& list) {
  for (const Shown& shown : Arranged()) {
    const RigAttachment& attachment = *shown.attachment;
    const std::shared_ptr<Material>* ofSlot = slotMaterials.Find(shown.slot);
    // The slot's material goes before the attachment's, and that before the shared one; a null
    // entry for a slot counts as none.
    const Material* material = ofSlot && *ofSlot     ? ofSlot->get()
                               : attachment.material ? attachment.material.get()
                                                     : &SharedMaterial();
    list.Use(attachment.sprite->texture.get(), material, block.Empty() ? nullptr : &block);
    const Rect uv = attachment.sprite->Uv();
    const Pixel tint = Pixel::Of(shown.color);
    if (attachment.points.empty()) {
      list.AddRect(shown.matrix, attachment.sprite->Area(), uv, tint);
      continue;
    }
    const std::span<Vertex> corners = list.Triangles(attachment.points.size(), attachment.triangles);
    // The uvs are shares of the sprite's part of the texture: with a part starting at 0.5 and 0.25
    // wide, a share of 0.4 lands on 0.6.
    for (size_t i = 0; i < corners.size(); ++i)
      corners[i] = {shown.matrix.Point(attachment.points[i]), uv.Min() + attachment.uvs[i] * uv.Size(), tint};
  }
}

}  // namespace lumora
