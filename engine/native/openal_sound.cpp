#define AL_ALEXT_PROTOTYPES
#include "engine/native/openal_sound.h"

#include <AL/al.h>
#include <AL/alc.h>
#include <AL/alext.h>

#include <algorithm>

#include "base/log.h"

namespace lumora {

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
    : device(device), context(context), rate(rate), channels(channels) {
  thread.Run([context] { alcSetThreadContext(context); });
}

OpenAlSound::~OpenAlSound() {
  known.clear();
  told.clear();
  thread.Run([this] {
    Follow({});
    alDeleteSources(static_cast<int>(idle.size()), idle.data());
    alcSetThreadContext(nullptr);
    alcDestroyContext(context);
    alcCloseDevice(device);
  });
}

void OpenAlSound::Play(std::span<const Voice> voices) {
  const auto gone = std::erase_if(known, [](const auto& entry) { return entry.first.expired(); });
  std::vector<Heard> all;
  for (const Voice& voice : voices)
    if (const auto buffer = BufferOf(voice.clip))
      all.push_back({voice.id, buffer, voice.position, voice.volume, voice.pitch, voice.loop});
  if (all == told && !gone) return;  // or the thread would wake in every frame
  told = all;
  thread.Run([this, all = std::move(all)] { Follow(all); });
}

std::shared_ptr<OpenAlSound::Buffer> OpenAlSound::BufferOf(const std::shared_ptr<AudioClip>& clip) {
  if (const auto found = known.find(clip); found != known.end()) return found->second;
  if (!clip->IsReady()) return nullptr;
  const auto buffer = std::make_shared<Buffer>(clip->Rate(), clip->Channels(), clip->Unpack());
  clip->Forget();  // OpenAL gets a copy of its own
  return known[clip] = buffer;
}

void OpenAlSound::Follow(const std::vector<Heard>& all) {
  std::erase_if(sounding, [&](const auto& entry) {
    const auto [id, source] = entry;
    if (std::ranges::count(all, id, &Heard::id)) return false;
    alSourceStop(source);
    alSourcei(source, AL_BUFFER, 0);
    idle.push_back(source);
    return true;
  });
  std::erase_if(buffers, [](const std::shared_ptr<Buffer>& buffer) {
    if (buffer.use_count() > 1) return false;  // its clip is alive
    alDeleteBuffers(1, &buffer->name);
    return true;
  });
  for (const Heard& heard : all) {
    if (const auto found = sounding.find(heard.id); found != sounding.end())
      Adjust(found->second, heard);
    else
      Begin(heard);
  }
}

void OpenAlSound::Adjust(unsigned source, const Heard& heard) {
  alSourcef(source, AL_GAIN, heard.volume);
  alSourcef(source, AL_PITCH, std::max(heard.pitch, 0.01f));
  alSourcei(source, AL_LOOPING, heard.loop);
}

void OpenAlSound::Begin(const Heard& heard) {
  if (!heard.buffer->name) Fill(heard.buffer);
  unsigned source = 0;
  if (idle.empty()) {
    alGetError();
    alGenSources(1, &source);
    if (alGetError() != AL_NO_ERROR) return;  // the device has no more
  } else {
    source = idle.back();
    idle.pop_back();
  }
  alSourcei(source, AL_BUFFER, static_cast<int>(heard.buffer->name));
  Adjust(source, heard);
  // For headphones OpenAL would put what was mixed for two ears into a room, as if it came from loudspeakers. Elsewhere
  // it must mix: a single loudspeaker has neither a left side nor a right one, and would stay silent.
  ALCint forHeadphones = 0;
  alcGetIntegerv(device, ALC_HRTF_SOFT, 1, &forHeadphones);
  if (alIsExtensionPresent("AL_SOFT_direct_channels")) alSourcei(source, AL_DIRECT_CHANNELS_SOFT, forHeadphones);
  constexpr double Unnoticed = 0.2;  // seconds: a clip that had to be unpacked comes this late rather than cut
  alSourcef(source, AL_SEC_OFFSET, heard.position < Unnoticed ? 0 : static_cast<float>(heard.position));
  alSourcePlay(source);
  sounding[heard.id] = source;
}

void OpenAlSound::Fill(const std::shared_ptr<Buffer>& buffer) {
  const AudioClip::Samples& samples = buffer->samples.get();
  alGenBuffers(1, &buffer->name);
  alBufferData(buffer->name, buffer->channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, samples.data(),
               static_cast<int>(samples.size() * sizeof samples[0]), buffer->rate);
  buffer->samples = {};
  buffers.push_back(buffer);
}

AudioClip::Samples OpenAlSound::Render(double seconds) {
  ThreadPool::Settle();
  const int count = static_cast<int>(seconds * rate);
  AudioClip::Samples heard(static_cast<size_t>(count * channels));
  alcRenderSamplesSOFT(device, heard.data(), count);
  return heard;
}

}  // namespace lumora
