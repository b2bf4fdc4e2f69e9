#define AL_ALEXT_PROTOTYPES
#include "engine/native/openal_sound.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>
#include <chrono>

#include "base/log.h"

namespace lumora {

static void Adjust(unsigned source, const ISoundOutput::Voice& voice) {
  alSourcef(source, AL_GAIN, voice.volume);
  alSourcef(source, AL_PITCH, std::max(voice.pitch, 0.01f));
  alSourcei(source, AL_LOOPING, voice.loop);
}

std::shared_ptr<OpenAlSound> OpenAlSound::Speakers() {
  ALCdevice* device = alcOpenDevice(nullptr);
  ALCcontext* context = device ? alcCreateContext(device, nullptr) : nullptr;
  if (!context) {
    if (device) alcCloseDevice(device);
    log::Warning("This machine makes no sound");
    return nullptr;
  }
  return std::shared_ptr<OpenAlSound>(new OpenAlSound(device, context));
}

std::shared_ptr<OpenAlSound> OpenAlSound::Recorder(int rate, Device kind) {
  const int channels = kind == Device::OneLoudspeaker ? 1 : 2;
  const ALCint format[] = {ALC_FORMAT_CHANNELS_SOFT,
                           channels == 1 ? ALC_MONO_SOFT : ALC_STEREO_SOFT,
                           ALC_FORMAT_TYPE_SOFT,
                           ALC_SHORT_SOFT,
                           ALC_FREQUENCY,
                           rate,
                           ALC_HRTF_SOFT,
                           kind == Device::Headphones,
                           0};
  ALCdevice* device = alcLoopbackOpenDeviceSOFT(nullptr);
  ALCcontext* context = device ? alcCreateContext(device, format) : nullptr;
  if (!context) throw std::runtime_error("OpenAL cannot play into memory");
  return std::shared_ptr<OpenAlSound>(new OpenAlSound(device, context, rate, channels));
}

OpenAlSound::OpenAlSound(ALCdevice* device, ALCcontext* context, int rate, int channels)
    : device(device), context(context), rate(rate), channels(channels) {}

OpenAlSound::~OpenAlSound() {
  alcMakeContextCurrent(context);
  for (const auto& [id, source] : sounding) idle.push_back(source.source);
  alDeleteSources(static_cast<int>(idle.size()), idle.data());
  for (const auto& [clip, buffer] : buffers) {
    if (buffer.filling.valid()) buffer.filling.wait();
    alDeleteBuffers(1, &buffer.buffer);
  }
  alcMakeContextCurrent(nullptr);
  alcDestroyContext(context);
  alcCloseDevice(device);
}

void OpenAlSound::Play(std::span<const Voice> voices) {
  if (alcGetCurrentContext() != context) alcMakeContextCurrent(context);
  for (auto it = sounding.begin(); it != sounding.end();) {
    const bool goesOn = std::ranges::any_of(voices, [&](const Voice& voice) { return voice.id == it->first; });
    if (!goesOn) {
      alSourceStop(it->second.source);
      alSourcei(it->second.source, AL_BUFFER, 0);
      idle.push_back(it->second.source);
    }
    it = goesOn ? std::next(it) : sounding.erase(it);
  }
  TidyBuffers();
  for (const Voice& voice : voices) {
    if (const auto found = sounding.find(voice.id); found != sounding.end())
      Adjust(found->second.source, voice);
    else if (const unsigned buffer = BufferOf(voice.clip))
      Begin(voice, buffer);
  }
}

void OpenAlSound::Begin(const Voice& voice, unsigned buffer) {
  unsigned source = 0;
  if (idle.empty()) {
    alGetError();
    alGenSources(1, &source);
    if (alGetError() != AL_NO_ERROR) return;  // the device has no more
  } else {
    source = idle.back();
    idle.pop_back();
  }
  alSourcei(source, AL_BUFFER, static_cast<int>(buffer));
  Adjust(source, voice);
  // For headphones OpenAL would put what was mixed for two ears into a room, as if it came from loudspeakers. Elsewhere
  // it must mix: a single loudspeaker has neither a left side nor a right one, and would stay silent.
  ALCint forHeadphones = 0;
  alcGetIntegerv(device, ALC_HRTF_SOFT, 1, &forHeadphones);
  if (alIsExtensionPresent("AL_SOFT_direct_channels")) alSourcei(source, AL_DIRECT_CHANNELS_SOFT, forHeadphones);
  constexpr double Unnoticed = 0.2;  // seconds: a clip that had to be unpacked comes this late rather than cut
  alSourcef(source, AL_SEC_OFFSET, voice.position < Unnoticed ? 0 : static_cast<float>(voice.position));
  alSourcePlay(source);
  sounding[voice.id] = {source, voice.clip};
}

unsigned OpenAlSound::BufferOf(const std::shared_ptr<AudioClip>& clip) {
  if (const auto found = buffers.find(clip.get()); found != buffers.end())
    return found->second.filling.valid() ? 0 : found->second.buffer;
  if (!clip->IsReady()) return 0;

  Buffer& buffer = buffers[clip.get()];
  alGenBuffers(1, &buffer.buffer);
  buffer.clip = clip;
  const AudioClip::Samples& samples = clip->GetSamples();
  const auto fill = [clip, &samples, name = buffer.buffer] {
    // Piece by piece, for whoever begins another sound meanwhile waits for each.
    constexpr int Piece = 1 << 18;
    const int format = clip->Channels() == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16;
    const int size = static_cast<int>(samples.size() * sizeof samples[0]);
    alBufferData(name, format, nullptr, size, clip->Rate());
    for (int at = 0; at < size; at += Piece)
      alBufferSubDataSOFT(name, format, reinterpret_cast<const char*>(samples.data()) + at, at,
                          std::min(Piece, size - at));
  };
  constexpr size_t Short = 1 << 19;  // samples: to copy more would be felt
  if (samples.size() > Short) {
    buffer.filling = std::async(std::launch::async, fill);
    return 0;
  }
  fill();
  clip->Forget();  // the device has its own copy
  return buffer.buffer;
}

void OpenAlSound::TidyBuffers() {
  for (auto& [key, buffer] : buffers) {
    if (!buffer.filling.valid() || buffer.filling.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
      continue;
    const std::shared_ptr<AudioClip> clip = buffer.clip.lock();  // which the other thread holds until now
    buffer.filling.get();
    clip->Forget();
  }
  // Sources hold their clips, so a buffer without a clip is in no use.
  std::erase_if(buffers, [](const auto& entry) {
    if (!entry.second.clip.expired()) return false;
    alDeleteBuffers(1, &entry.second.buffer);
    return true;
  });
}

AudioClip::Samples OpenAlSound::Render(double seconds) {
  const int count = static_cast<int>(seconds * rate);
  AudioClip::Samples heard(static_cast<size_t>(count * channels));
  alcRenderSamplesSOFT(device, heard.data(), count);
  return heard;
}

}  // namespace lumora
