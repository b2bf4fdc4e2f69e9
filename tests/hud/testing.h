#pragma once
#include "base/text.h"
#include "engine/objects/world.h"
#include "engine/widgets/text.h"
#include "framework/contracts/inventory.h"
#include "game/story_testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/map/camera/camera_manager.h"
#include "tests/players/player.h"
#include "ui/hud/hud_group.h"
#include "ui/hud/hud_view_manager.h"

namespace lumora {

// The real HUD over the tests' map. After an opening, four missions are offered side by side:
//
//   "mend" at the chair costs two stars and offers two looks; "knock" at the door is free;
//   "quiz" at the left pot is free, and of its answers "rug", "vase" and "boot" the last is right;
//   "water" at the right pot costs a star, for 100 seconds, and comes again 60 seconds later.
//
// "rest", which belongs to no chapter and is offered by nothing, takes five seconds.
class HudTest : public OwnStoryTest {
 protected:
  HudTest() {
    const std::string plain = R"(["mission.Start", "done.In On Complete"])";
    const std::string answer = R"({"Description": "Under the $", "Sprite": "art/lantern", "ChoiceId": "$")";
    Ship({GraphFile("MainStory",
                    R"({"id": "start", "class": "EventStartNode"},)" + MacroUse("one") + ',' + MacroUse("rest"),
                    R"(["start.Start", "one.In"], ["one.Out", "rest.In"])"),
          ChapterFile("one", "Region01Scene",
                      Join(std::vector{MacroUse("hello"), MacroUse("mend"), MacroUse("knock"), MacroUse("quiz"),
                                       MacroUse("water")},
                           ","),
                      R"(["mission.Start", "hello.In"], ["hello.Out", "mend.In"], ["hello.Out", "knock.In"],
                         ["hello.Out", "quiz.In"], ["hello.Out", "water.In"], ["hello.Out", "out.Out"])"),
          MissionFile("hello", R"("Title": "Say hello")", "", plain), Offer("knock", "door", 0, "", plain),
          Offer("water", "right pot", 1, "", plain,
                R"(, "Repeatable Mission": {"Repeatable": true, "Cooldown": 60, "AvailableDuration": 100})"),
          Offer("mend", "chair", 2,
                R"(, {"id": "pick", "class": "UpgradeMapObjectActionNode", "values": {"tryResolveStuck": false,
                      "map_object": {"MapObjectId": "chair", "SceneName": "Region01Scene"}}})",
                R"(["mission.Start", "pick.In"], ["pick.Completed", "done.In On Complete"])"),
          Offer(
              "quiz", "left pot", 0,
              R"(, {"id": "ask", "class": "ChoiceActionNode", "values": {"question_text": {"Text": "Where is the key?"},
                      "choice_1": )" +
                  Replace(answer, "$", "rug") + R"(}, "choice_2": )" + Replace(answer, "$", "vase") +
                  R"(}, "choice_4": )" + Replace(answer, "$", "boot") + R"(, "IsWin": true}}},)" + MacroUse("rug") +
                  ',' + MacroUse("vase") + ',' + MacroUse("boot"),
              R"(["mission.Start", "ask.In"], ["ask.Completed", "done.In On Complete"],
                   ["ask.Choice Start 1", "rug.In"], ["rug.Out", "ask.Choice Complete 1"],
                   ["ask.Choice Start 2", "vase.In"], ["vase.Out", "ask.Choice Complete 2"],
                   ["ask.Choice Start 3", "boot.In"], ["boot.Out", "ask.Choice Complete 3"])"),
          MissionFile("rest", R"("Mission Type": "ManualActivation")",
                      R"({"id": "wait", "class": "WaitNode", "values": {"Seconds": 5}})",
                      R"(["mission.Start", "wait.In"], ["wait.Out", "done.In On Complete"])"),
          MissionFile("rug", "", "", plain), MissionFile("vase", "", "", plain), MissionFile("boot", "", "", plain)});
    Start();
  }

  void Start(const std::string& profile = "") {  // again, after a kill
    Kill();
    Launch(GameModules(), profile);
    player = std::make_unique<Player>(*game);
    player->Tap("Let's go!");
    player->See("Level 1");
    const auto services = Get<IServices>();
    const Vec2 chair = services->World->GetMapObjectById("chair")->Owner().Position().XY();
    services->Camera->SetUseCameraBounds(false);
    services->Camera->SetCameraPosition({chair.x, chair.y, services->Camera->GetCameraPosition().z});
    player->Wait(1);
  }
  template <class Signal>
  void After(const Signal& signal) {
    Get<SignalBus>()->Fire(signal);
    player->Wait(0.2);
  }
  Object& Find(const std::string& path) { return *Ref(game->world.Find(path)); }
  // Such as "StarMeter PlayGroup": the groups that show, in the template's order. The map's icons come with the
  // buttons.
  std::string Shown() {
    std::vector<std::string> names;
    for (const HudGroup* group : game->world.First<HudViewManager>()->Owner().All<HudGroup>())
      if (group->isShown) names.push_back(group->Owner().name);
    return Join(names, " ");
  }
  static constexpr const char* All = "Avatar resources StarMeter GemMeter SettingsGroup PlayGroup JournalGroup Chests";

  static const Guid& Star() { return QVInventoryItemsGenerated::Star_Id; }
  void GiveStars(int amount) { Get<IItemsManager>()->GrantItem({Star(), amount}, ""); }
  std::string StarsShown() { return Find("ProgressionCurrency/Amount").Get<Text>()->text; }
  void TapObject(const std::string& id) { Get<IServices>()->World->GetMapObjectById(id)->NotifyOnClick(); }
  bool IsDone(const std::string& id) {
    return std::ranges::count(Get<IPlayerProfileManager>()->Get<StoryProgressPlayerProfile>()->CompletedMissions, id);
  }

  std::unique_ptr<Player> player;

 private:
  static ZipFile Offer(const std::string& id, const std::string& object, int stars, const std::string& nodes,
                       const std::string& connections, const std::string& values = "") {
    const std::string cost =
        stars ? R"(, "inputDefinitions": [{"name": "Star"}], "values": {"Star": )" + std::to_string(stars) + '}' : "";
    return MissionFile(id,
                       R"("Mission Type": "ManualActivation", "Title": "Task )" + id +
                           R"(", "Trigger Map Object": {"SceneName": "Region01Scene", "MapObjectId": ")" + object +
                           "\"}" + values,
                       R"({"id": "cost", "class": "ResourcePackModelNode")" + cost + '}' + nodes,
                       connections + R"(, ["cost.ResourceModel", "mission.Resources"])");
  }
};

}  // namespace lumora
