#pragma once
#include <string>

namespace lumora {

class Game;

// What a change of scene has left behind: another scene's music or none, a counter with an old amount, a text in
// another language. Empty when there is nothing.
std::string FindStale(Game& game);

// The tracks of the music, or of the background, that can be heard now; `track` is one of the kind that is meant.
std::string HeardBeside(Game& game, const std::string& track);

}  // namespace lumora
