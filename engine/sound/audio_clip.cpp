/*
 * Turns WAV and Ogg Vorbis files into 16-bit samples, doing the slow parts as late as it can. A
 * clip passes through stages: a function that reads the file, a future with its bytes, the facts
 * from its headers, and the samples. Facts() brings it to the third stage and Unpack() to the
 * last, on a pool thread for Ogg; WAV samples are copied at once when the file is decoded. The
 * const methods move the clip along through mutable fields without a lock.
 */
#include <vorbis/vorbisfile.h>

#include <cstring>
#include <functional>

#include "base/little_endian.h"
#include "base/log.h"
#include "base/thread_pool.h"
#include "engine/sound/media.h"

namespace lumora {
namespace {

// An Ogg file in memory, read through the functions of vorbisfile.
class OggReader {
 public:
  explicit OggReader(std::shared_ptr<const std::string> bytes) : bytes(std::move(bytes)) {
    // The reader passes itself as the data source, so its address must stay the same until
    // ov_clear; that is why it cannot be copied. There is no close function, as the bytes belong
    // to the shared pointer.
    const ov_callbacks callbacks{Read, Seek, nullptr, Tell};
    if (ov_open_callbacks(this, &file, nullptr, 0, callbacks) != 0) throw std::runtime_error("not an Ogg Vorbis file");
  }
  ~OggReader() { ov_clear(&file); }
  OggReader(const OggReader&) = delete;

  AudioClip::Samples Samples() {
    AudioClip::Samples samples(static_cast<size_t>(ov_pcm_total(&file, -1)) * ov_info(&file, -1)->channels);
    size_t filled = 0;  // in bytes
    const size_t size = samples.size() * sizeof(int16_t);
    while (filled < size) {
      int section = 0;
      // Asks for little-endian, two-byte, signed samples, at most 65536 bytes at a time. The call
      // may return less, hence the loop.
      const long count = ov_read(&file, reinterpret_cast<char*>(samples.data()) + filled,
                                 static_cast<int>(std::min<size_t>(size - filled, 1 << 16)), 0, 2, 1, &section);
      // The stream ended before its stated length; the rest stays zero, which is silence.
      if (count == 0) break;
      // A hole is skipped. After any other error the library would work on with tables that it could not build.
      if (count < 0 && count != OV_HOLE) throw std::runtime_error("damaged Ogg Vorbis file");
      filled += static_cast<size_t>(std::max(count, 0L));
    }
    return samples;
  }

 private:
  static size_t Read(void* to, size_t size, size_t count, void* self) {
    auto& reader = *static_cast<OggReader*>(self);
    // Seek keeps the position within the file, so this subtraction cannot wrap around.
    const size_t taken = std::min(size * count, reader.bytes->size() - reader.position);
    std::memcpy(to, reader.bytes->data() + reader.position, taken);
    reader.position += taken;
    return taken / size;
  }
  static int Seek(void* self, ogg_int64_t offset, int whence) {
    auto& reader = *static_cast<OggReader*>(self);
    const size_t base = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? reader.position : reader.bytes->size();
    const int64_t target = static_cast<int64_t>(base) + offset;
    if (target < 0 || target > static_cast<int64_t>(reader.bytes->size())) return -1;
    reader.position = static_cast<size_t>(target);
    return 0;
  }
  static long Tell(void* self) { return static_cast<long>(static_cast<OggReader*>(self)->position); }

  std::shared_ptr<const std::string> bytes;
  size_t position = 0;
  OggVorbis_File file;
};

// Chunks of four letters, a length and as many bytes.
std::string_view Chunk(std::string_view file, std::string_view name) {
  // The first 12 bytes are "RIFF", a length and "WAVE".
  for (size_t at = 12; at + 8 <= file.size();) {
    const size_t size = NumberAt<uint32_t>(file, at + 4);
    if (file.substr(at, 4) == name) return file.substr(at + 8, size);
    // Chunks are padded to an even length: one of 5 bytes takes 8 + 5 + 1 = 14.
    at += 8 + size + size % 2;
  }
  throw std::runtime_error("the WAV file has no part \"" + std::string(name) + '"');
}

// What the first page and the last one of an Ogg file tell. All sounds are loaded before the first frame, and OggReader
// would take a hundred times as long for each: it prepares to unpack.
struct OggFacts {
  explicit OggFacts(std::string_view file) {
    constexpr std::string_view Page = "OggS", Vorbis = "\1vorbis";
    const size_t last = file.rfind(Page), first = file.find(Vorbis);
    if (!file.starts_with(Page) || first == file.npos) throw std::runtime_error("not an Ogg Vorbis file");
    // The identification header has 7 bytes of marker and 4 of version before the channel count,
    // and the rate follows it.
    channels = NumberAt<uint8_t>(file, first + 11);
    rate = NumberAt<int32_t>(file, first + 12);
    if (channels < 1 || channels > 2) throw std::runtime_error("expected one or two channels");
    if (rate < 1) throw std::runtime_error("not an Ogg Vorbis file");
    // Six bytes into a page stands the number of samples per channel up to its end: 88200 at a
    // rate of 44100 make 2 seconds. It is -1 on a page where no packet ends, which counts as 0
    // here.
    seconds = static_cast<double>(std::max<int64_t>(0, NumberAt<int64_t>(file, last + 6))) / rate;
  }
  int channels, rate;
  double seconds;
};

// Errors are caught here because this runs on a pool thread, and would otherwise come out of the
// future at whoever asks for the samples.
AudioClip::Samples UnpackOgg(const std::shared_ptr<const std::string>& file, const std::string& name) {
  try {
    return OggReader(file).Samples();
  } catch (const std::exception& error) {
    log::Error("Cannot play the sound \"" + name + "\": " + error.what());
    return {};
  }
}

std::shared_ptr<AudioClip> DecodeWav(std::string_view file) {
  const std::string_view format = Chunk(file, "fmt "), data = Chunk(file, "data");
  const int channels = NumberAt<uint16_t>(format, 2), rate = NumberAt<int32_t>(format, 4);
  if (NumberAt<uint16_t>(format, 0) != 1 || NumberAt<uint16_t>(format, 14) != 16 || channels < 1 || channels > 2 ||
      rate < 1)
    throw std::runtime_error("expected a WAV file with 16 bits and one or two channels");
  // An odd byte at the end is dropped.
  AudioClip::Samples samples(data.size() / sizeof(int16_t));
  std::memcpy(samples.data(), data.data(), samples.size() * sizeof(int16_t));
  return std::make_shared<AudioClip>(rate, channels, std::move(samples));
}

}  // namespace

AudioClip::AudioClip(int rate, int channels, Samples all)
    : known{rate, channels, static_cast<double>(all.size()) / channels / rate, {}, {}} {
  // Samples that are there from the start are wrapped in a finished future, so that Unpack() and
  // IsReady() need no second path.
  std::promise<Samples> ready;
  ready.set_value(std::move(all));
  known.samples = ready.get_future();
}

std::shared_ptr<AudioClip> AudioClip::Decode(std::string file) {
  if (file.starts_with("RIFF")) return DecodeWav(file);
  const OggFacts facts(file);
  auto clip = std::make_shared<AudioClip>(facts.rate, facts.channels, Samples());
  clip->known.seconds = facts.seconds;
  clip->known.packed = std::make_shared<const std::string>(std::move(file));
  // This needs the packed bytes set above. It drops the finished but empty samples from the
  // constructor; if they stayed, Unpack() would take them for the real ones and the clip would be
  // silent.
  clip->Forget();
  return clip;
}

std::shared_ptr<AudioClip> AudioClip::DecodeLater(std::function<std::string()> read) {
  // Placeholders that also serve if the file cannot be loaded: no samples and a length of 0
  // seconds. The ones avoid a division by zero.
  auto clip = std::make_shared<AudioClip>(1, 1, Samples());
  clip->read = std::move(read);
  return clip;
}

static bool IsThere(const auto& future) {
  return future.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

// On threads that stay: who takes a result of std::async waits until its thread has ended. Files and samples have
// threads of their own, so that no effect is late because music is being unpacked.
template <class Result>
static std::future<Result> Later(std::function<Result()> work) {
  static ThreadPool threads(4);
  // A packaged_task cannot be copied, so the lambda shares it. What the work throws is kept in the
  // future and comes out of get().
  const auto task = std::make_shared<std::packaged_task<Result()>>(std::move(work));
  threads.Run([task] { (*task)(); });
  return task->get_future();
}

void AudioClip::Fetch() const {
  // Emptying the function makes further calls do nothing, and tells Complete() to wait for the
  // future instead of reading.
  if (read) fetched = Later(std::exchange(read, nullptr));
}

bool AudioClip::IsOnItsWay() const { return fetched.valid() && !IsThere(fetched); }

// Reads on the calling thread if Fetch() was never called, and otherwise waits for its result.
// Both sources are used up before decoding starts, so a bad file throws once and is not tried
// again.
void AudioClip::Complete() const {
  if (read) known = Decode(std::exchange(read, nullptr)())->known;
  if (fetched.valid()) known = Decode(fetched.get())->known;
}

// Unlike Complete(), this logs a failure and goes on with the placeholders.
AudioClip::Known& AudioClip::Facts() const {
  try {
    Complete();
  } catch (const std::exception& error) {
    log::Error("Cannot load the sound \"" + name + "\": " + error.what());
  }
  return known;
}

const std::shared_future<AudioClip::Samples>& AudioClip::Unpack() const {
  Known& facts = Facts();
  if (!facts.samples.valid())
    facts.samples = Later<Samples>([file = facts.packed, name = name] { return UnpackOgg(file, name); });
  return facts.samples;
}

void AudioClip::Forget() const {
  // Samples without packed bytes, as from a WAV file, could not be made again and are kept.
  if (known.packed) known.samples = {};
}

// The order matters: Unpack() would wait for a file that is still being read. It also starts the
// unpacking, so asking repeatedly is enough to get the samples.
bool AudioClip::IsReady() const { return !IsOnItsWay() && IsThere(Unpack()); }

}  // namespace lumora
