#pragma once
#include <functional>
#include <stdexcept>
#include <string>

#include "engine/geometry/math.h"

namespace lumora {

class Game;
class Match3Controller;
class Object;
class Text;

// What did not happen although the player waited for it.
struct Disappointment : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// Somebody who plays the running game: knows what its screen shows, and does what a finger can do. Everything waits
// until it is possible, in the game's own time.
class Player {
 public:
  static constexpr double FrameTime = 1.0 / 60, Patience = 20;  // seconds

  explicit Player(Game& game) : game(game) {}

  void Wait(double seconds);
  void See(const std::string& text);
  void SeeNoMore(const std::string& text);
  void SeeScene(const std::string& name);
  void SeePopup(const std::string& id);
  void SeeNoPopup();
  void SeeMovesLeft(int moves);

  void Tap(const std::string& what);  // a text, or an object by its name
  void TapCell(int column, int row);  // of the board, from the lower left corner

  enum class Skill { Greedy, Hopeless };
  // Plays until a popup tells how the level ended, or makes only so many moves.
  void Play(Skill skill, int moves = -1);

 private:
  // Throws a Disappointment when it takes too long.
  void Until(const std::string& awaited, const std::function<bool()>& happened);
  const Text* Find(const std::string& text) const;
  Match3Controller& Board();  // at rest
  std::string Popup() const;  // its id; empty when there is none
  void Touch(Vec2 position);

  Game& game;
};

}  // namespace lumora
