#pragma once
#include <string>
#include <vector>

#include "engine/objects/describe.h"

// Makes the game's sounds from short recipes, so that they can be changed like any text. A recipe (a .sound file):
//
//   {
//     "tempo": 96,                                  // beats a minute
//     "room": 0.2,                                  // how much of the room is heard
//     "tracks": [
//       {"instrument": "kalimba", "step": 0.5, "notes": "C5 E5 . G5*2 | C5+E5+G5"}
//     ]
//   }
//
// Each note lasts one step (in beats) or "*" as many; "." is silence, "+" joins notes, "|" is only for the eye. The
// notes may also be a list, whose items are notes or names of "parts". Instruments stand in one file for all recipes.
namespace lumora {

// A tone is a sum of partials that die away, each at its own pace, with a breath of noise at its beginning.
struct Instrument {
  struct Partial {
    float ratio = 1, volume = 1, decay = 1;  // of the note's frequency; seconds until it is hardly heard
    void Describe(Fields& fields);
  };
  struct Noise {
    float volume = 0, decay = 0.05f;
    float from = 2000, to = 2000;  // middle of the band that is heard, moving within `decay`
    void Describe(Fields& fields);
  };
  std::vector<Partial> partials;
  Noise noise;
  float attack = 0.002f, release = 0.08f;  // seconds; the release begins when the note ends
  bool sustained = false;                  // keeps its partials up while the note lasts
  bool rings = false;                      // sounds on after the note's end, as a bell does
  float glide = 0, glideTime = 0.1f;       // begins so many half-tones off, and comes home
  float width = 0;                         // from 0, a point, to 1: two voices, slightly out of tune, left and right
  void Describe(Fields& fields);
};
using Instruments = OrderedMap<std::string, Instrument>;

struct Recipe {
  struct Track {
    std::string instrument;
    float volume = 1, pan = 0;  // from -1, left, to 1
    float step = 1, start = 0;  // in beats
    float swing = 0;            // delays every second step by this share of a step
    Json notes;
    void Describe(Fields& fields);
  };
  float tempo = 120;
  float volume = 0.7f;  // of the loudest moment
  float room = 0.15f;
  float beats = 0;    // length; 0: until everything has died away
  bool loop = false;  // the end flows into the beginning
  OrderedMap<std::string, std::string> parts;
  std::vector<Track> tracks;
  void Describe(Fields& fields);
};

inline constexpr int SoundRate = 44100;
struct Stereo {
  std::vector<float> left, right;
};

// Throws JsonError at the place of a mistake.
Stereo Synthesize(const Recipe& recipe, const Instruments& instruments);

std::string EncodeOgg(const Stereo& sound);

}  // namespace lumora
