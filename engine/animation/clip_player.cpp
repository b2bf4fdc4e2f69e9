/*
 * Moves animators and clip players on once per frame and plays one clip at a time for each player.
 * Enabled and Disabled enter and remove a player in Animations, whose Step calls Advance; that
 * shows the new moment first and then runs the calls passed on the way.
 */
#include "base/log.h"
#include "engine/animation/animations.h"
#include "engine/animation/clip_binding.h"

namespace lumora {

// --- everything that is animated

Animations::Animations(World& world) : clock(world.clock), frames(world.On(Phase::Animators, [this] { Step(); })) {}

void Animations::Step() {
  // Walked by index because an Advance may add entries. Empty slots are skipped and erased only
  // after both loops, so no index shifts meanwhile.
  for (size_t i = 0; i < animators.size(); ++i)
    if (Animator* animator = animators[i]) animator->Advance(animator->unscaled ? clock.realDelta : clock.delta);
  for (size_t i = 0; i < players.size(); ++i)
    if (players[i]) players[i]->Advance(clock.delta);
  std::erase(animators, nullptr);
  std::erase(players, nullptr);
}

// --- clip players

struct ClipPlayer::Playing {
  std::string name;
  ClipBinding clip;
  double time = 0;     // in rounds
  // Starts below zero so that a call at time 0 lies after it and runs in the first Advance.
  double called = -1;  // up to here
};

AnimationClip* ClipPlayer::FindClip(std::string_view name) const {
  const std::shared_ptr<AnimationClip>* found = clips.Find(name);
  return found ? found->get() : nullptr;
}

bool ClipPlayer::Play() {
  if (!defaultClip.empty()) return Play(defaultClip);
  return clips.begin() != clips.end() && Play(clips.begin()->first);
}

bool ClipPlayer::Play(std::string_view name) {
  const std::shared_ptr<AnimationClip>* found = clips.Find(name);
  if (!found || !*found) {
    log::Warning("The clip player of " + Owner().name + " has no clip \"" + std::string(name) + '"');
    return false;
  }
  if (!IsWorking()) return false;
  // Nothing restores these, so after Stop the objects stay as the clip last showed them.
  OriginalNumbers unused;
  const auto started = std::make_shared<Playing>(Playing{std::string(name), ClipBinding(*found, Owner(), unused)});
  playing = started;
  started->clip.Show(0);
  return true;
}

void ClipPlayer::Stop() { playing.reset(); }
bool ClipPlayer::IsPlaying(std::string_view name) const { return playing && playing->name == name; }

void ClipPlayer::Advance(double seconds) {
  const std::shared_ptr<Playing> now = playing;  // a call may start another one
  if (!now) return;
  const AnimationClip& clip = now->clip.Clip();
  now->time += clip.length > 0 ? seconds / clip.length : 1;
  const double reached = now->time + Almost;
  const bool over = !clip.loop && reached >= 1;
  // A finished clip shows exactly its end, where the fraction of 1.0 would jump back to the start.
  // A looping one at 2.25 rounds shows 0.25.
  const double share = over ? 1 : now->time - std::floor(now->time);
  now->clip.Show(static_cast<float>(share) * clip.length);
  now->clip.Call(std::exchange(now->called, reached), reached, clip.loop);
  // If a call has started another clip, that one must stay.
  if (over && playing == now) playing.reset();
}

void ClipPlayer::Enabled() {
  GetWorld().Use<Animations>().Add(*this);
  if (playsOnEnable) Play();
}
void ClipPlayer::Disabled() {
  GetWorld().Use<Animations>().Remove(*this);
  Stop();
}

void ClipPlayer::Describe(Fields& fields) {
  fields("clips", clips);
  fields("defaultClip", defaultClip);
  fields("playsOnEnable", playsOnEnable);
  fields.Operation("Play", &ClipPlayer::PlayClip);
  fields.Operation("Stop", &ClipPlayer::Stop);
}

}  // namespace lumora
