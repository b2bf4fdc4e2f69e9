#pragma once
#include <string>

namespace lumora {

class Game;
class LocalBackend;

// What the device and the server say differently about the player: each record of the profile, and each item. Empty
// when they agree.
std::string Disagreement(Game& game, const LocalBackend& server);

}  // namespace lumora
