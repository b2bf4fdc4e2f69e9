#pragma once
#include <functional>
#include <future>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "base/ordered_map.h"
#include "engine/assets/asset.h"
#include "engine/objects/object.h"

// Sounds. All that can be asked, such as whether something still plays, follows the world's clock in real time; the
// output only makes it audible, and tests need none.
namespace lumora {

class AudioClip final : public Asset {
 public:
  using Samples = std::vector<int16_t>;  // left and right in turn, if there are two channels

  AudioClip(int rate, int channels, Samples samples);
  // Ogg Vorbis, or WAV with 16 bits. Throws std::runtime_error that says what is wrong with the file.
  static std::shared_ptr<AudioClip> Decode(std::string file);
  // Asks for the file when something of it is wanted: the game loads all its sounds before it shows anything, and may
  // never play them. One that turns out to be damaged is logged then, and silent.
  static std::shared_ptr<AudioClip> DecodeLater(std::function<std::string()> read);

  // Has another thread read the file. Until that is done, whatever is asked below would wait for the disk.
  void Fetch() const;
  bool IsOnItsWay() const;
  int Rate() const { return Facts().rate; }  // samples a second
  int Channels() const { return Facts().channels; }
  double Seconds() const { return Facts().seconds; }
  // A clip is unpacked when it is first wanted, on another thread: false as long as GetSamples() would have to wait.
  bool IsReady() const;
  const Samples& GetSamples() const { return Unpack().get(); }
  const std::shared_future<Samples>& Unpack() const;  // copies keep the samples, whatever the clip forgets
  void Forget() const;  // the samples, of which a minute takes ten megabytes, until they are wanted again
  void Complete() const override;

 private:
  struct Known {
    int rate, channels;
    double seconds;
    std::shared_ptr<const std::string> packed;  // null: there are only the samples
    std::shared_future<Samples> samples;
  };
  Known& Facts() const;

  mutable Known known;
  mutable std::function<std::string()> read;  // as long as nobody has wanted the file
  mutable std::future<std::string> fetched;   // on its way, as long as nothing is known
};

// Volumes of mixer groups. Groups that it does not name stay as they are.
class MixerSnapshot final : public Asset {
 public:
  OrderedMap<std::string, float> volumes;  // {"Music": 0}
  void Describe(Fields& fields) override { fields("volumes", volumes); }
};

// Plays sounds for an object; silent while the object or the component is switched off.
class AudioSource final : public Component {
 public:
  std::shared_ptr<AudioClip> clip;
  float volume = 1, pitch = 1;  // both may change while it plays
  bool loop = false;
  int priority = 128;  // 0 is the most important, 256 the least: too many sounds at once drop the least
  std::string group;   // of the mixer; all belong to "Master", too
  bool playsWhenEnabled = false;
  void Describe(Fields& fields) override;

  void Play();  // the clip, from its beginning; a loop goes on where it was stopped
  void PlayOnce(std::shared_ptr<AudioClip> sound, float volumeScale = 1);  // over whatever plays
  void Stop();
  bool IsPlaying() const;

  void Enabled() override;
  void Disabled() override { Stop(); }

 private:
  double stoppedAt = 0;  // seconds
};

// Makes sounds audible, or not, in tests.
class ISoundOutput {
 public:
  struct Voice {
    long id = 0;  // the same from frame to frame
    std::shared_ptr<AudioClip> clip;
    double position = 0;  // in seconds from the clip's beginning
    float volume = 1, pitch = 1;
    bool loop = false;
  };
  virtual ~ISoundOutput() = default;
  // Once a frame: all that sounds now. A voice that is not among them any more ends.
  virtual void Play(std::span<const Voice> voices) = 0;
};

// Everything that sounds in a world, and the mixer: GetWorld().Use<Sound>().MoveTo(*musicOff, 0.2f)
class Sound {
 public:
  static constexpr size_t MostVoices = 32;  // audible at once

  explicit Sound(World& world);

  std::shared_ptr<ISoundOutput> output;  // none: silence

  // Takes the mixer there over some seconds of real time.
  void MoveTo(const MixerSnapshot& snapshot, float seconds);
  float Volume(std::string_view group) const;  // without that of "Master"

 private:
  friend class AudioSource;
  struct Playing : ISoundOutput::Voice {
    Ref<AudioSource> source;
    float scale = 1;
    bool isClip = false;  // started by Play(), not by PlayOnce()
    long frame = 0;       // in which it began
  };
  struct Group {
    float from = 1, to = 1;
    double start = 0, seconds = 0;
  };
  void Start(AudioSource& source, std::shared_ptr<AudioClip> clip, float scale, bool isClip, double position = 0);
  void Advance();
  void Send();

  World& world;
  long lastId = 0;
  std::vector<Playing> playing;  // in the order in which they began
  OrderedMap<std::string, Group> groups;
  Subscription advancing, sending;
};

}  // namespace lumora
