#pragma once
#include <future>
#include <map>
#include <memory>
#include <span>
#include <tuple>
#include <vector>

#include "base/thread_pool.h"
#include "engine/sound/media.h"

struct ALCdevice_struct;
struct ALCcontext_struct;

namespace lumora {

// Makes a world's sounds audible:
//
//   world.Use<Sound>().output = OpenAlSound::Speakers();
//
// OpenAL makes its callers wait for each other and for the mixing, so only a thread of its own calls it.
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
  // What OpenAL has of a clip; for its thread.
  struct Buffer {
    int rate, channels;
    std::shared_future<AudioClip::Samples> samples;  // until they are copied
    unsigned name = 0;
  };
  struct Heard {
    long id;
    std::shared_ptr<Buffer> buffer;
    double position;
    float volume, pitch;
    bool loop;
    // OpenAL knows by itself how far it is.
    bool operator==(const Heard& other) const {
      return std::tie(id, volume, pitch, loop) == std::tie(other.id, other.volume, other.pitch, other.loop);
    }
  };
  OpenAlSound(ALCdevice_struct* device, ALCcontext_struct* context, int rate = 0, int channels = 0);
  std::shared_ptr<Buffer> BufferOf(const std::shared_ptr<AudioClip>& clip);  // null: not yet

  // --- on its thread
  void Follow(const std::vector<Heard>& all);
  void Begin(const Heard& heard);
  static void Adjust(unsigned source, const Heard& heard);
  void Fill(const std::shared_ptr<Buffer>& buffer);

  ALCdevice_struct* device;
  ALCcontext_struct* context;
  int rate, channels;  // of a recorder
  std::map<std::weak_ptr<AudioClip>, std::shared_ptr<Buffer>, std::owner_less<>> known;
  std::vector<Heard> told;
  // --- of its thread
  std::map<long, unsigned> sounding;             // sources, by the id of the voice
  std::vector<unsigned> idle;                    // sources that nobody uses
  std::vector<std::shared_ptr<Buffer>> buffers;  // that are filled
  ThreadPool thread{1};                          // the last member: it ends before the others
};

}  // namespace lumora
