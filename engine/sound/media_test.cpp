/*
 * Steps a world by hand and checks which voices, volumes and positions reach a recording output,
 * then decodes good and broken files without a world. The fixture sets an output, so Play()
 * fetches clips on another thread there, while the plain AudioClip tests read on their own thread.
 * Expected positions allow for a voice standing still in the frame in which it began.
 */
#include "engine/sound/media.h"

#include <gmock/gmock.h>

#include <thread>

#include "base/log_recorder.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::FloatNear;

// One sixteenth of a second.
const std::string ShortWav("RIFF....WAVEfmt \x10\0\0\0\1\0\2\0\x10\0\0\0\0\0\0\0\0\0\x10\0data\4\0\0\0abcd", 48);

// Writes down what would be heard.
struct Listener : ISoundOutput {
  std::vector<float> volumes;
  std::vector<double> positions;
  void Play(std::span<const Voice> voices) override {
    volumes.clear();
    positions.clear();
    for (const Voice& voice : voices) {
      volumes.push_back(voice.volume);
      positions.push_back(voice.position);
    }
  }
};

struct SoundTest : ::testing::Test {
  SoundTest() { sound.output = listener; }
  // One channel at 1000 samples a second, all zero, and nothing to fetch or unpack.
  static std::shared_ptr<AudioClip> ClipOf(double seconds) {
    return std::make_shared<AudioClip>(1000, 1, AudioClip::Samples(static_cast<size_t>(seconds * 1000)));
  }
  AudioSource& Source() { return world.Create("Source").Add<AudioSource>(); }
  void Wait(double seconds) {
    // Rounded, because 0.15 / 0.05 may come out just below 3 and would lose a step if cut off.
    for (int i = 0; i < std::lround(seconds / 0.05); ++i) world.Step(0.05);
  }

  World world;
  Sound& sound = world.Use<Sound>();
  std::shared_ptr<Listener> listener = std::make_shared<Listener>();
};

TEST_F(SoundTest, ASoundEndsWithItsClipInRealTime) {
  AudioSource& source = Source();
  source.clip = ClipOf(1);
  // Slows the game's time but must not stretch the sound, which follows real time.
  world.clock.scale = 0.25;
  source.Play();
  EXPECT_TRUE(source.IsPlaying());
  Wait(0.9);
  EXPECT_TRUE(source.IsPlaying());
  Wait(0.15);
  EXPECT_FALSE(source.IsPlaying());

  source.pitch = 2;
  source.Play();
  Wait(0.6);
  EXPECT_FALSE(source.IsPlaying());

  source.loop = true;
  source.Play();
  Wait(3.1);
  EXPECT_TRUE(source.IsPlaying());
  // 62 steps move the voice by 0.1 each at double pitch, except for the first: 6.1 seconds, which
  // is 0.1 into the seventh round.
  EXPECT_NEAR(listener->positions.at(0), 0.1, 0.001);
  source.loop = false;
  Wait(0.5);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundTest, ASoundBeginsOnceItsFileIsThere) {
  std::promise<std::string> file;
  AudioSource& source = Source();
  // Blocks the pool thread until the test hands over the file, while the world goes on stepping.
  source.clip = AudioClip::DecodeLater([&file] { return file.get_future().get(); });
  source.Play();
  Wait(1);
  EXPECT_TRUE(source.IsPlaying());
  file.set_value(ShortWav);
  while (source.clip->IsOnItsWay()) std::this_thread::yield();
  // The clip lasts 0.0625 seconds: one step of 0.05 leaves it playing, the second ends it.
  Wait(0.05);
  EXPECT_TRUE(source.IsPlaying());
  Wait(0.05);
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundTest, ALoopGoesOnWhereItWasStopped) {
  AudioSource& source = Source();
  source.clip = ClipOf(5);
  for (const bool loops : {true, false}) {
    source.loop = loops;
    source.Play();
    Wait(2);
    source.Stop();
    Wait(1);
    source.Play();
    Wait(0.5);
    // The tolerance covers the first step after each Play(), which does not count: 1.95 + 0.45 =
    // 2.4 for the loop, 0.45 for the other.
    EXPECT_NEAR(listener->positions.at(0), loops ? 2.5 : 0.5, 0.11);
    source.Stop();
  }
}

TEST_F(SoundTest, OnceSoundsOverWhatPlaysAndAllStopTogether) {
  AudioSource& source = Source();
  source.clip = ClipOf(5);
  source.volume = 0.5f;
  source.Play();
  source.PlayOnce(ClipOf(1), 0.5f);
  source.Play();  // anew: the old one ends
  Wait(0.05);
  // The single sound comes first, at 0.5 * 0.5, because the second Play() put the clip at the end
  // of the list.
  EXPECT_THAT(listener->volumes, ElementsAre(0.25f, 0.5f));
  source.Stop();
  Wait(0.05);
  EXPECT_THAT(listener->volumes, ElementsAre());
  EXPECT_FALSE(source.IsPlaying());

  source.Play();
  source.Owner().SetActive(false);
  EXPECT_FALSE(source.IsPlaying());
  // Start() turns away a source that is switched off.
  source.Play();
  EXPECT_FALSE(source.IsPlaying());
}

TEST_F(SoundTest, ASnapshotMovesOnlyTheGroupsItNames) {
  for (const char* group : {"Music", "Effects"}) {
    AudioSource& source = Source();
    source.group = group;
    source.clip = ClipOf(10);
    source.Play();
  }
  MixerSnapshot musicOff, quiet;
  musicOff.volumes["Music"] = 0;
  quiet.volumes["Master"] = 0.5f;
  Wait(0.05);
  sound.MoveTo(musicOff, 0.2f);
  Wait(0.1);
  // Halfway from 1 to 0 after 0.1 of 0.2 seconds.
  EXPECT_THAT(listener->volumes, ElementsAre(FloatNear(0.5f, 0.001f), 1));
  Wait(0.1);
  EXPECT_THAT(listener->volumes, ElementsAre(FloatNear(0, 0.001f), 1));
  sound.MoveTo(quiet, 0);
  Wait(0.05);
  // "Master" halves both groups, and "Music" stays at 0 because the second snapshot does not name
  // it.
  EXPECT_THAT(listener->volumes, ElementsAre(FloatNear(0, 0.001f), 0.5f));
}

TEST_F(SoundTest, TooManySoundsDropTheLeastImportant) {
  AudioSource &quiet = Source(), &loud = Source();
  quiet.priority = 200;
  quiet.volume = 0.1f;
  for (size_t i = 0; i < Sound::MostVoices; ++i) quiet.PlayOnce(ClipOf(1));
  // The 33rd voice, at the default priority of 128, goes ahead of those at 200 although it began
  // last.
  loud.PlayOnce(ClipOf(1));
  Wait(0.05);
  ASSERT_EQ(listener->volumes.size(), Sound::MostVoices);
  EXPECT_EQ(listener->volumes[0], 1);
  // One quiet voice is not sent, but still counts as playing.
  EXPECT_TRUE(quiet.IsPlaying());
}

TEST(AudioClip, BrokenFilesTellWhatIsWrong) {
  // The first two lack the Vorbis marker. The third ends before a chunk header is complete, and
  // the fourth has a header whose stated 16 bytes lead past the end of the file. The explicit
  // length of 20 keeps the zero bytes in the string.
  const std::pair<std::string, const char*> cases[] = {
      {"", "not an Ogg"},
      {"OggS and then nothing", "not an Ogg"},
      {"RIFF....WAVEfmt ", "no part \"fmt \""},
      {std::string("RIFF....WAVEfmt \x10\0\0\0", 20), "no part \"data\""},
  };
  for (const auto& [file, reason] : cases) {
    try {
      AudioClip::Decode(file);
      ADD_FAILURE() << reason;
    } catch (const std::runtime_error& error) {
      EXPECT_THAT(error.what(), ::testing::HasSubstr(reason));
    }
  }
}

// Its first page is read when it is loaded, the rest when it is first heard.
TEST(AudioClip, ADamagedFileIsSilent) {
  // The marker starts at byte 28, so the channel count is at 39 and the rate at 40. Its lower
  // bytes 44 and ac make 44100, and the zeros added by the resize complete it. That is enough for
  // the facts, but not for unpacking.
  std::string file = "OggS" + std::string(24, '\0') + "\1vorbis" + std::string(4, '\0') + '\2' + "\x44\xac";
  file.resize(58);
  const auto clip = AudioClip::Decode(file);
  EXPECT_EQ(clip->Channels(), 2);
  EXPECT_EQ(clip->Rate(), 44100);
  EXPECT_TRUE(clip->GetSamples().empty());
}

TEST(AudioClip, ReadsItsFileOnceItIsWanted) {
  int reads = 0;
  const auto later = [&reads](std::string file) {
    // The comma counts the read and then returns the file.
    return AudioClip::DecodeLater([&reads, file = std::move(file)] { return ++reads, file; });
  };
  const auto clip = later(ShortWav);
  EXPECT_EQ(reads, 0);
  EXPECT_EQ(clip->Rate(), 16);
  EXPECT_EQ(clip->GetSamples().size(), 2u);
  // Four bytes of data are two samples, one for each channel, at 16 a second.
  EXPECT_EQ(clip->Seconds(), 1.0 / 16);
  EXPECT_EQ(reads, 1);

  const log::Recorder errors;
  const auto damaged = later("nothing");
  damaged->name = "wind";
  EXPECT_TRUE(damaged->GetSamples().empty());
  // The clip keeps its placeholders after the failed load.
  EXPECT_EQ(damaged->Seconds(), 0);
  EXPECT_THAT(errors.Text(), ::testing::HasSubstr("sound \"wind\": not an Ogg"));
  // Called directly, Complete() lets the exception through instead of logging it.
  EXPECT_THROW(later("nothing")->Complete(), std::runtime_error);
}

}  // namespace
}  // namespace lumora
