#pragma once
#include <future>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "engine/sound/media.h"

struct ALCdevice_struct;
struct ALCcontext_struct;

namespace lumora {

// Makes a world's sounds audible:
//
//   world.Use<Sound>().output = OpenAlSound::Speakers();
class OpenAlSound final : public ISoundOutput {
 public:
  // Null, and a line in the log, when the machine has no sound.
  static std::shared_ptr<OpenAlSound> Speakers();
  // Plays into memory what such a device would get, for tests and recordings: time passes in Render() only.
  enum class Device { TwoLoudspeakers, OneLoudspeaker, Headphones };
  static std::shared_ptr<OpenAlSound> Recorder(int rate = 44100, Device kind = Device::TwoLoudspeakers);
  ~OpenAlSound() override;

  void Play(std::span<const Voice> voices) override;

  // What a recorder hears next, left and right in turn if there are two sides.
  AudioClip::Samples Render(double seconds);

 private:
  struct Source {
    unsigned source = 0;
    std::shared_ptr<AudioClip> clip;
  };
  struct Buffer {
    unsigned buffer = 0;
    std::weak_ptr<AudioClip> clip;
    std::future<void> filling{};  // as long as another thread copies the samples
  };
  OpenAlSound(ALCdevice_struct* device, ALCcontext_struct* context, int rate = 0, int channels = 0);
  void Begin(const Voice& voice, unsigned buffer);
  unsigned BufferOf(const std::shared_ptr<AudioClip>& clip);  // 0: not yet
  void TidyBuffers();

  ALCdevice_struct* device;
  ALCcontext_struct* context;
  int rate, channels;               // of a recorder
  std::map<long, Source> sounding;  // by the id of the voice
  std::vector<unsigned> idle;       // sources that nobody uses
  std::map<const AudioClip*, Buffer> buffers;
};

}  // namespace lumora
