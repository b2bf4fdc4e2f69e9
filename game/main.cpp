// The players' program.
#include "game/game.h"
#include "game/program.h"

int main(int count, char** arguments) {
  return lumora::RunProgram(count, arguments, lumora::Audience::Players, lumora::GameModules());
}
