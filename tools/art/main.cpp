// make_art CONTENT OUTPUT
//
// Paints the things and builds the people of the story, as tools/art/studio.h tells.
#include <cstdio>
#include <exception>

#include "tools/art/studio.h"

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "usage: make_art CONTENT OUTPUT\n");
    return 2;
  }
  try {
    lumora::art::MakeArt(arguments[1], arguments[2]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
