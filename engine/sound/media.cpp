/*
 * Keeps a list of playing voices for a world and moves it along by the clock, with or without an
 * output. Sources add voices through Sound::Start and take theirs out of the list directly. Each
 * frame Advance moves the positions and drops what has ended, and Send hands the most important
 * voices to the output with their volumes worked out afresh. Changes to a source's volume, pitch
 * or group are therefore heard while it plays.
 */
#include "engine/sound/media.h"

#include <algorithm>

#include "engine/objects/world.h"

namespace lumora {

void AudioSource::Describe(Fields& fields) {
  fields("clip", clip);
  fields("volume", volume);
  fields("pitch", pitch);
  fields("loop", loop);
  fields("priority", priority);
  fields("group", group);
  fields("playsWhenEnabled", playsWhenEnabled);
  fields.Operation("Play", &AudioSource::Play);
  fields.Operation("Stop", &AudioSource::Stop);
}

void AudioSource::Enabled() {
  if (playsWhenEnabled) Play();
}

void AudioSource::Play() {
  Sound& sound = GetWorld().Use<Sound>();
  // Ends the source's earlier clip but leaves what PlayOnce() started.
  std::erase_if(sound.playing, [this](const auto& voice) { return voice.isClip && voice.source == this; });
  sound.Start(*this, clip, 1, true, loop ? stoppedAt : 0);
}

void AudioSource::PlayOnce(std::shared_ptr<AudioClip> once, float volumeScale) {
  GetWorld().Use<Sound>().Start(*this, std::move(once), volumeScale, false);
}

void AudioSource::Stop() {
  std::erase_if(GetWorld().Use<Sound>().playing, [this](const auto& voice) {
    if (voice.source != this) return false;
    // Noted for a loop that is played again later.
    if (voice.isClip) stoppedAt = voice.position;
    return true;
  });
}

bool AudioSource::IsPlaying() const {
  return std::ranges::any_of(GetWorld().Use<Sound>().playing,
                             [this](const auto& voice) { return voice.source == this; });
}

Sound::Sound(World& world)
    : world(world),
      advancing(world.On(Phase::Input, [this] { Advance(); })),
      sending(world.On(Phase::Draw, [this] { Send(); })) {}

void Sound::Start(AudioSource& source, std::shared_ptr<AudioClip> clip, float scale, bool isClip, double position) {
  if (!clip || !clip->IsAlive() || !source.IsWorking()) return;
  // Without an output the file is not fetched ahead, and the first question about the length reads
  // it.
  if (output) clip->Fetch();
  Playing voice;
  voice.id = ++lastId;
  voice.clip = std::move(clip);
  voice.position = position;
  voice.source = source;
  voice.scale = scale;
  voice.isClip = isClip;
  voice.frame = world.clock.frame;
  playing.push_back(std::move(voice));
}

void Sound::Advance() {
  for (Playing& voice : playing) {
    // A voice does not move in the frame in which it began, nor while its file is being read;
    // asking for its length then would block the frame.
    if (!voice.source || voice.frame == world.clock.frame || voice.clip->IsOnItsWay()) continue;
    voice.loop = voice.isClip && voice.source->loop;
    voice.position += world.clock.realDelta * std::max(voice.source->pitch, 0.0f);
    const double length = voice.clip->Seconds();
    // A position of 1.25 in a clip of 1 second becomes 0.25. A clip of length 0, such as a damaged
    // one, is not wrapped and ends below even if it loops.
    if (voice.loop && length > 0) voice.position = std::fmod(voice.position, length);
  }
  std::erase_if(playing, [](const Playing& voice) {
    if (!voice.source || !voice.clip->IsAlive()) return true;
    return !voice.clip->IsOnItsWay() && voice.position >= voice.clip->Seconds();
  });
}

void Sound::Send() {
  if (!output) return;
  std::vector<const Playing*> audible;
  for (const Playing& voice : playing)
    if (voice.source) audible.push_back(&voice);
  // Among equal priorities the older voices come first, so the newest are cut. Those cut stay in
  // the list and go on in silence.
  std::ranges::stable_sort(audible, {}, [](const Playing* voice) { return voice->source->priority; });
  if (audible.size() > MostVoices) audible.resize(MostVoices);

  std::vector<ISoundOutput::Voice> voices;
  const float master = Volume("Master");
  for (const Playing* from : audible) {
    const AudioSource& source = *from->source;
    // Copies just the part of the voice that the output knows.
    ISoundOutput::Voice& voice = voices.emplace_back(*from);
    voice.volume = Clamp01(source.volume) * from->scale * Volume(source.group) * master;
    voice.pitch = source.pitch;
    voice.loop = from->isClip && source.loop;
  }
  output->Play(voices);
}

void Sound::MoveTo(const MixerSnapshot& snapshot, float seconds) {
  for (const auto& [name, volume] : snapshot.volumes) {
    // Taken before the group is overwritten, so a move that interrupts another starts from the
    // level reached so far.
    const float now = Volume(name);
    groups[name] = {now, volume, world.clock.real, seconds};
  }
}

float Sound::Volume(std::string_view name) const {
  const Group* group = groups.Find(name);
  if (!group) return 1;
  const double passed = world.clock.real - group->start;
  // A move over 0 seconds ends here at once, before the division.
  return passed >= group->seconds ? group->to
                                  : Lerp(group->from, group->to, static_cast<float>(passed / group->seconds));
}

}  // namespace lumora
