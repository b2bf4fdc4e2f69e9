// Makes a sound file from its recipe (see synthesizer.h):
//
//   sound INSTRUMENTS RECIPE OUT.ogg
#include <cstdio>

#include "base/files.h"
#include "tools/sound/synthesizer.h"

using namespace lumora;

namespace {

template <class T>
T Read(const char* file) {
  const auto text = ReadFile(file);
  if (!text) throw std::runtime_error(std::string(file) + ": cannot be read");
  try {
    T value;
    FieldReader reader;
    FieldTypeOf<T>().read(&value, Json::Parse(*text), reader);
    return value;
  } catch (const JsonError& error) {
    throw std::runtime_error(std::string(file) + ": " + error.what());
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) {
    std::fprintf(stderr, "usage: sound INSTRUMENTS RECIPE OUT.ogg\n");
    return 2;
  }
  try {
    const auto instruments = Read<Instruments>(arguments[1]);
    const auto recipe = Read<Recipe>(arguments[2]);
    try {
      if (WriteFile(arguments[3], EncodeOgg(Synthesize(recipe, instruments)))) return 0;
      std::fprintf(stderr, "%s: cannot be written\n", arguments[3]);
    } catch (const JsonError& error) {
      std::fprintf(stderr, "%s: %s\n", arguments[2], error.what());
    }
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
  }
  return 1;
}
