#pragma once
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/geometry/math.h"
#include "engine/objects/alive.h"

namespace lumora {

class BasePopup;
class Control;
class Game;
class Match3Controller;
class Object;
class Text;

// What did not happen although the player waited for it.
struct Disappointment : std::runtime_error {
  using std::runtime_error::runtime_error;
};

// The game wants to start anew: this one is over, and who goes on needs another player for the next.
struct StartsAnew {};

// Somebody who plays the running game: knows only what its screen shows (tests/players/sight.h), and does only what a
// finger can do. Everything waits until it is possible, in the game's own time, and throws a Disappointment when the
// patience is used up. tests/words tells what each step means.
class Player {
 public:
  static constexpr double FrameTime = 1.0 / 60;  // seconds

  explicit Player(Game& game);

  double patience = 20;           // seconds
  bool takesGifts = false;        // those of the day, at a start; else they stay beside the map
  bool closesSales = false;       // that come up between two steps, and so in the way of the next
  bool SettleOffer();             // a gift of the day or a sale that has come up; false when there is none
  void ShowTutorials(bool show);  // those of the map; he knows them all unless he is told to be a newcomer

  std::function<double()> pace = [] { return FrameTime; };  // how long the next frame lasts
  std::function<void(double seconds)> step;                 // runs it; by the clock it may last longer
  double Frame();                                           // the seconds that it takes of the game's time
  void Wait(double seconds);
  void See(const std::string& text);
  void SeeNoMore(const std::string& text);
  void SeeScene(const std::string& name);
  void SeeNothingStale();
  void Hear(const std::string& track);
  void SeePopup(const std::string& id);
  void SeeNoPopup();
  void SeeLoadingScreen(const std::string& name);
  void SeePicture(int width, int height);
  void SeeSwitch(const std::string& name, bool on);
  void SeeMovesLeft(int moves);
  void WatchTutorial(int passes);
  void SeeTheEnd();
  void SeeWholeBoard();
  void SeeOnBoard(const std::string& part);  // of what LookAtBoard answers
  std::string LookAtBoard();                 // once it is at rest: all that the rules hold, as a text

  void Tap(const std::string& what);  // a text, or an object by its name
  void CannotTap(const std::string& what);
  void TapCell(int column, int row);  // of the board, from the lower left corner
  void PressBooster(const std::string& name);
  void MissBooster(const std::string& name);
  void Type(const std::string& text);  // into the field that waits for it
  void LookFirst();                    // at what has come up by itself, until it takes taps
  void TapBeside();                    // the popup, at the edge of the screen
  void TapHighestNumber();
  void StepThroughMove();

  enum class Skill { Attentive, Hopeless };
  // Plays until a popup tells how the level ended, or makes only so many moves. Poor moves win the first levels, too:
  // who plays hopelessly to the end has no more of them just before he would win.
  void Play(Skill skill, int moves = -1);

  // --- what further steps are made of
  // Steps the game until nothing is amiss: `complaint` tells what still is, or gives an empty text.
  void Until(const std::function<std::string()>& complaint);
  bool CanRead(const std::string& words) const { return !Read(words).empty(); }
  bool CanTap(const std::string& what) const { return FindToTap(what) != nullptr; }
  Vec2 PlaceToTap(const std::string& what);  // once it can be pressed there and holds still
  const BasePopup* Popup() const;            // that has the focus
  bool IsInFront(const std::string& popupId) const;
  bool IsSaleInFront() const;
  // All that a finger could press now: buttons with the names of what they stand in, and where they are.
  struct Target {
    std::string name;
    Vec2 place;
  };
  std::vector<Target> Targets() const;
  void Touch(Vec2 position, double seconds = 0.05);
  void Drag(Vec2 from, Vec2 to, double restingSeconds = 0);  // without a rest it is a fling
  static Vec2 MiddleOf(const Object& widget);                // on the screen

 private:
  std::vector<Text*> Find(const std::string& words) const;  // wherever they stand; first the texts that say no more
  std::vector<Text*> Read(const std::string& term) const;   // where they are seen. English will do in any language
  const Control* ControlAt(Vec2 position) const;            // that a finger would press
  template <class Fits>  // the object, and the text that says so; null when that is its name
  const Object* FindReached(const std::string& what, Fits fits) const;  // whether it is seen or not
  const Object* FindToTap(const std::string& what) const;
  std::string Cover() const;              // what lies over the scene; empty when nothing does
  const char* WayIntoLevel() const;       // the button that closes a tutorial or the offer of boosters
  Match3Controller* BoardAtRest() const;  // null while there is none

  Game& game;
  mutable Ref<Match3Controller> board;  // that was found last
};

}  // namespace lumora
