#pragma once
#include <functional>
#include <string>

#include "tests/players/player.h"

namespace lumora {

class MapObjectBubbleView;
class UpgradableMapObject;
class World;
struct IBubbleTarget;
struct IServices;

// The player on the story's map. What is off the screen he drags into sight.
class StoryPlayer {
 public:
  StoryPlayer(Player& player, World& world) : player(player), world(world) {}

  std::function<void()> onNoLives;  // lets some hours pass
  std::function<void()> onLoss;     // has the next game dealt otherwise
  std::function<void()> onMoment;   // worth a picture: a line of a dialog, a choice, each second between them

  void SeeStars(int count);
  void SeeBubble(const std::string& mission);
  void SeeNoBubble(const std::string& mission);
  void SeeLook(const std::string& object, const std::string& look);
  void SeeWorn(const std::string& item);     // on the player's own figure, wherever it is
  void SeePeople(const std::string& names);  // such as "Odile Wren"; nobody else is on the map
  void SeeSpeaker();                         // of a dialog's line: neither cut off nor behind something
  void SeeWhatIsNext();                      // a bubble that can be tapped where it is, if any mission is offered
  std::string OfferedMission();  // once the HUD shows; one that does not repeat, and empty when there is none

  void Arrive();  // closes the welcome, and listens to what the story has to say first
  void TapBubble(const std::string& mission);
  Vec2 PlaceOfBubble(const std::string& mission);  // once it can be tapped there
  void PressObject(const std::string& object, double seconds);
  void Drag(Vec2 way);        // in shares of the screen, through its middle
  void Pinch(float spreads);  // above 1 it zooms in
  // Taps through dialogs, until a choice is offered (true), the HUD is back, a tutorial speaks, or these words are
  // read. Asked who he is, he takes the first figure and name that are proposed.
  bool Listen(const std::string& until = "");
  void TapLine();         // of a dialog
  void Pick(int option);  // from 1
  bool IsAsked() const;   // a riddle, not for a look
  // From its bubble until the HUD is back. He takes second looks, and tries answers from left to right.
  void PlayMission(const std::string& mission);
  // All that are offered until this one is, but for those that repeat.
  void PlayMissionsBefore(const std::string& mission);
  void SeeMissionThrough(int look = 2);  // once it has been tapped
  void WinLevel();                       // the next one, in as many tries as it takes
  void SeeGuide();                       // of a tutorial of the map, once all that it shows is there
  // Does what a tutorial of the map shows: taps or drags where the hand points, or taps anywhere.
  void FollowHand();
  bool EntersLevel() const;  // or is refused
  void EnterLevel();         // whose button he has tapped
  void WinEnteredLevel();
  bool SeesGuide() const;  // a tutorial speaks to him

 private:
  void WaitForLives();
  bool SeesFace(const Object& person, IBubbleTarget& head) const;
  IServices& Services() const;
  MapObjectBubbleView* BubbleOf(const std::string& mission) const;  // null while it is not offered
  Vec2 MiddleOfBubble(const std::string& mission);
  UpgradableMapObject& ObjectOf(const std::string& id) const;
  Vec2 Screen() const;
  void StartLevel(const std::string& button);  // and rests when there is no life for it
  void BringIntoSight(const std::function<Vec2()>& place);

  Player& player;
  World& world;
};

}  // namespace lumora
