/*
 * Builds a small tree of objects in the fixture, then tries paths, a tutorial and the list of
 * tutorials on the checks, with slips that each must be refused for their own reason.
 */
#include "game/checks/tutorial_check.h"

#include <gmock/gmock.h>

#include "base/text.h"
#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "engine/widgets/image.h"
#include "framework/contracts/signals.h"
#include "modules/map_tutorials/story_triggers.h"

namespace lumora {
namespace {

class TutorialContent : public testing::Test {
 protected:
  // SceneNames takes the names and touches as they are at the moment of Add, so the tree has to be
  // complete before the last line. Play can be tapped and the Label below it cannot, which the
  // slip about touches relies on.
  TutorialContent() {
    DeclareContractSignals(signals);
    Object& hud = world.Create("HudCanvas");
    Object& play = world.Create("Play", &world.Create("PlayGroup", &hud));
    world.Create("Label", &play).Add<Image>().takesTouches = false;
    play.Add<Image>();
    Object& bubble = world.Create("MapObjectBubble");
    world.Create("Bubble", &bubble).Add<Image>();
    for (const Object* top : {&hud, &bubble, &world.Create("hearth"), &world.Create("Journal")}) names.Add(*top);
  }
  World world;
  SignalBus signals;
  SceneNames names;
};

TEST_F(TutorialContent, NamesOnlyWhatCanBeOnTheScreen) {
  // In turn: repeated clone marks, a start in the middle of the tree, a leading slash, a top
  // alone, a bubble over an object that exists, and a top below another parent.
  for (const char* path : {"HudCanvas(Clone)(Clone)/PlayGroup/Play", "PlayGroup/Play", "/HudCanvas", "hearth",
                           "MapObjectBubble_hearth/Bubble", "PlayGroup/Journal(Clone)"})
    EXPECT_TRUE(names.CanHold(path)) << path;
  // No segment, the order reversed, a level left out, a bubble over an unknown object, and a
  // misspelt name.
  for (const char* path : {"", "Play/PlayGroup", "HudCanvas/Play", "MapObjectBubble_heart/Bubble", "Ply"})
    EXPECT_FALSE(names.CanHold(path)) << path;
}

TEST_F(TutorialContent, IsRefusedAtItsMistake) {
  // The line breaks matter: the slips expect the paths on the second line of this text, the anchor
  // on the third and the signal on the fourth.
  const std::string tutorial = R"({"Steps": [{
    "DontBlockedButtonsDuringStep": ["PlayGroup/Play"],
    "Elements": [{"Placement": {"AnchorSceneObject": "hearth"}}],
    "EndStepCondition": {"SignalFullname": "OnMissionStartedSignal"}}]})";
  CheckTutorial(Json::Parse(tutorial), names, signals);
  const struct {
    const char *text, *with, *told;
    int line;
  } slips[] = {{"Group/Play", "Group/Pay", "can hold \"PlayGroup/Pay\"", 2},
               {"Group/Play", "Group/Play/Label", "takes no touches", 2},
               {"hearth", "heart", "can hold \"heart\"", 3},
               {"OnMission", "AtMission", "no signal \"AtMissionStartedSignal\"", 4}};
  for (const auto& slip : slips) {
    SCOPED_TRACE(slip.with);
    try {
      CheckTutorial(Json::Parse(Replace(tutorial, slip.text, slip.with)), names, signals);
      ADD_FAILURE() << "it is accepted";
    } catch (const JsonError& error) {
      EXPECT_THAT(error.reason, testing::HasSubstr(slip.told));
      EXPECT_EQ(error.line, slip.line);
    }
  }
}

TEST_F(TutorialContent, HasAllThatTriggersAskFor) {
  std::map<std::string, std::string> ids;
  std::string list;
  // Should two triggers ask for the same tutorial, emplace keeps it from being listed twice, which
  // the check would refuse.
  for (const std::string& id : TutorialsOfTriggers())
    if (ids.emplace(id, id).second) list += (list.empty() ? "\"" : ", \"") + id + '"';
  CheckTutorialList(Json::Parse(R"({"Tutorials": [)" + list + "]}"), ids);
  const auto check = [&](const std::string& text) {
    // The text is copied, as the function that is returned runs after `check` has ended.
    return [&ids, text] { CheckTutorialList(Json::Parse(R"({"Tutorials": [)" + text + "]}"), ids); };
  };
  // Finds the name by the comma before it, so ChestTutorial must not be the first in the list.
  EXPECT_THAT(check(Replace(list, ", \"ChestTutorial\"", "")),
              testing::ThrowsMessage<JsonError>(testing::HasSubstr("\"ChestTutorial\", which a trigger asks for")));
  EXPECT_THAT(check(list + ", \"ChestTutorial\""),
              testing::ThrowsMessage<JsonError>(testing::HasSubstr("another tutorial has the id")));
}

}  // namespace
}  // namespace lumora
