#include "tools/sound/synthesizer.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <random>

#include "base/text.h"

namespace lumora {

void Instrument::Partial::Describe(Fields& fields) {
  fields("ratio", ratio);
  fields("volume", volume);
  fields("decay", decay);
}
void Instrument::Noise::Describe(Fields& fields) {
  fields("volume", volume);
  fields("decay", decay);
  fields("from", from);
  fields("to", to);
}
void Instrument::Describe(Fields& fields) {
  fields("partials", partials);
  fields("noise", noise);
  fields("attack", attack);
  fields("release", release);
  fields("sustained", sustained);
  fields("rings", rings);
  fields("glide", glide);
  fields("glideTime", glideTime);
  fields("width", width);
}
void Recipe::Track::Describe(Fields& fields) {
  fields("instrument", instrument);
  fields("volume", volume);
  fields("pan", pan);
  fields("step", step);
  fields("start", start);
  fields("swing", swing);
  fields("notes", notes);
}
void Recipe::Describe(Fields& fields) {
  fields("tempo", tempo);
  fields("volume", volume);
  fields("room", room);
  fields("beats", beats);
  fields("loop", loop);
  fields("parts", parts);
  fields("tracks", tracks);
}

namespace {

constexpr float Silence = 0.001f;  // -60 dB
constexpr size_t GlideStep = 16;   // samples of one pitch

struct Note {
  double start = 0, length = 0;  // in seconds
  float frequency = 0;
  const Instrument* instrument = nullptr;
  float volume = 1, pan = 0;
};

// "C#5" or "Bb3"; A4 has 440 Hz.
float Frequency(const std::string& name, const Json& place) {
  constexpr std::string_view Letters = "C D EF G A B";
  const size_t letter = name.empty() || name[0] == ' ' ? Letters.npos : Letters.find(name[0]);
  size_t digits = 1;
  int halfTones = static_cast<int>(letter);
  if (name.size() > 1 && (name[1] == '#' || name[1] == 'b')) {
    halfTones += name[1] == '#' ? 1 : -1;
    ++digits;
  }
  if (letter == Letters.npos || name.size() != digits + 1 || !std::isdigit(static_cast<unsigned char>(name[digits])))
    place.Fail("expected a note like C#5, found \"" + name + '"');
  return 440 * std::exp2((static_cast<float>(halfTones) - 9) / 12 + static_cast<float>(name[digits] - '4'));
}

class Score {
 public:
  Score(const Recipe& recipe, const Instruments& instruments) : recipe(recipe), instruments(instruments) {
    for (const Recipe::Track& track : recipe.tracks) Read(track);
  }
  std::vector<Note> notes;
  double seconds = 0;  // until the last note ends

 private:
  void Read(const Recipe::Track& track) {
    const Instrument* instrument = instruments.Find(track.instrument);
    if (!instrument) track.notes.Fail("there is no instrument \"" + track.instrument + '"');
    std::vector<std::string> words;
    const auto add = [&](const Json& json) {
      const std::string* part = recipe.parts.Find(json.Text());
      for (std::string& word : Split(part ? *part : json.Text(), ' '))
        if (!word.empty() && word != "|") words.push_back(std::move(word));
    };
    if (track.notes.IsList()) {
      for (const Json& item : track.notes.Items()) add(item);
    } else {
      add(track.notes);
    }
    const double beat = 60 / recipe.tempo;
    double step = 0;
    for (const std::string& word : words) {
      const size_t star = word.find('*');
      const double steps = star == word.npos ? 1 : std::atof(word.c_str() + star + 1);
      if (steps <= 0) track.notes.Fail("expected a length after \"*\", found \"" + word + '"');
      const double delay = std::fmod(step, 2) == 1 ? track.swing : 0;
      for (const std::string& name : Split(word.substr(0, star), '+')) {
        if (name == ".") continue;
        notes.push_back({(track.start + (step + delay) * track.step) * beat, steps * track.step * beat,
                         Frequency(name, track.notes), instrument, track.volume, track.pan});
      }
      step += steps;
    }
    seconds = std::max(seconds, (track.start + step * track.step) * beat);
  }

  const Recipe& recipe;
  const Instruments& instruments;
};

// One voice of a note, added to a channel. In a loop what sounds past the end sounds at the beginning.
void Render(const Note& note, float detune, float volume, unsigned seed, std::vector<float>& channel) {
  const Instrument& how = *note.instrument;
  float longest = how.noise.volume > 0 ? how.noise.decay : 0;
  for (const auto& partial : how.partials) longest = std::max(longest, partial.decay);
  const double held = how.rings ? longest : note.length;
  const double total = how.sustained ? held + how.release : std::min<double>(longest, held + how.release);
  const auto count = static_cast<size_t>(total * SoundRate);
  const auto first = static_cast<size_t>(note.start * SoundRate);

  // Each partial turns by a fixed angle from sample to sample, and shrinks if it dies away.
  struct Turning {
    std::complex<float> now, step;
  };
  std::vector<Turning> turning;
  const auto tune = [&](float frequency) {
    for (size_t p = 0; p < turning.size(); ++p) {
      const auto& partial = how.partials[p];
      const float shrink = how.sustained ? 1 : std::pow(Silence, 1 / (partial.decay * SoundRate));
      turning[p].step = std::polar(shrink, 2 * Pi * frequency * partial.ratio / SoundRate);
    }
  };
  const float home = note.frequency * detune;
  for (const auto& partial : how.partials)
    if (home * partial.ratio < SoundRate * 0.45f) turning.push_back({partial.volume, 1});
  tune(home);

  std::minstd_rand random(seed);
  std::uniform_real_distribution<float> white(-1, 1);
  float low = 0, band = 0;  // of the filter that colours the noise
  for (size_t i = 0; i < count; ++i) {
    const auto time = static_cast<float>(i) / SoundRate;
    if (how.glide != 0 && i % GlideStep == 0)
      tune(home * std::exp2(how.glide * std::exp(-5 * time / how.glideTime) / 12));
    float sample = 0;
    for (Turning& partial : turning) {
      partial.now *= partial.step;
      sample += partial.now.imag();
    }
    if (how.noise.volume > 0 && time < how.noise.decay) {
      const float share = time / how.noise.decay;
      const float middle = how.noise.from * std::pow(how.noise.to / how.noise.from, share);
      const float speed = 2 * std::sin(Pi * std::min(middle, 7000.0f) / SoundRate);
      low += speed * band;
      band += speed * (white(random) - low - 0.7f * band);
      sample += how.noise.volume * band * (1 - share) * (1 - share);
    }
    const float rise = std::min(1.0f, time / how.attack);
    const float fall = time < held ? 1 : std::max(0.0f, 1 - static_cast<float>(time - held) / how.release);
    channel[(first + i) % channel.size()] += volume * sample * rise * fall;
  }
}

// A small room: echoes that feed themselves, smeared by filters that let all frequencies pass.
std::vector<float> Room(const std::vector<float>& dry, int spread, int rounds) {
  struct Line {
    std::vector<float> kept;
    size_t at = 0;
    float damped = 0;
    explicit Line(int length) : kept(static_cast<size_t>(length)) {}
  };
  std::vector<Line> combs, passes;
  for (const int length : {1557, 1617, 1491, 1422, 1277, 1356}) combs.emplace_back(length + spread);
  for (const int length : {225, 556, 441}) passes.emplace_back(length + spread);
  std::vector<float> wet(dry.size());
  for (int round = 0; round < rounds; ++round) {  // the last one counts: it knows what came before
    for (size_t i = 0; i < dry.size(); ++i) {
      float sum = 0;
      for (Line& comb : combs) {
        float& kept = comb.kept[comb.at++ % comb.kept.size()];
        sum += kept;
        comb.damped = kept * 0.6f + comb.damped * 0.4f;
        kept = dry[i] * 0.1f + comb.damped * 0.82f;
      }
      for (Line& pass : passes) {
        float& kept = pass.kept[pass.at++ % pass.kept.size()];
        const float delayed = kept;
        kept = sum + delayed * 0.5f;
        sum = delayed - kept * 0.5f;
      }
      wet[i] = sum;
    }
  }
  return wet;
}

}  // namespace

Stereo Synthesize(const Recipe& recipe, const Instruments& instruments) {
  const Score score(recipe, instruments);
  const double tail = recipe.loop || recipe.beats > 0 ? 0 : 2.5;
  const double seconds = recipe.beats > 0 ? recipe.beats * 60 / recipe.tempo : score.seconds + tail;
  const size_t count = std::max<size_t>(1, static_cast<size_t>(std::lround(seconds * SoundRate)));
  Stereo sound{std::vector<float>(count), std::vector<float>(count)};
  unsigned seed = 1;
  for (const Note& note : score.notes) {
    const float side = (note.pan + 1) * Pi / 4, width = note.instrument->width;
    Render(note, 1 - 0.002f * width, note.volume * std::cos(side), seed, sound.left);
    Render(note, 1 + 0.002f * width, note.volume * std::sin(side), width > 0 ? seed + 1 : seed, sound.right);
    seed += 2;
  }
  int spread = 0;
  for (std::vector<float>* channel : {&sound.left, &sound.right}) {
    const std::vector<float> wet = Room(*channel, spread, recipe.loop ? 2 : 1);
    for (size_t i = 0; i < count; ++i) (*channel)[i] += recipe.room * wet[i];
    spread = 23;
  }

  float peak = 0;
  for (const auto* channel : {&sound.left, &sound.right})
    for (const float sample : *channel) peak = std::max(peak, std::abs(sample));
  if (peak == 0) return sound;
  for (auto* channel : {&sound.left, &sound.right})
    for (float& sample : *channel) sample *= recipe.volume / peak;
  if (recipe.loop || recipe.beats > 0) return sound;
  const auto silent = [&](size_t i) { return std::abs(sound.left[i]) + std::abs(sound.right[i]) < Silence; };
  size_t end = count;
  while (end > 1 && silent(end - 1)) --end;
  sound.left.resize(end);
  sound.right.resize(end);
  return sound;
}

}  // namespace lumora
