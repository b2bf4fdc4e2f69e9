#include "story/test_people.h"

#include "base/files.h"
#include "base/text.h"
#include "engine/objects/template.h"
#include "story/map/people/character_assets.h"
#include "story/missions/people_actions/npc_presence.h"
#include "story/missions/story_service.h"

namespace lumora {
namespace {

ZipFile TestClipFile(const std::string& name, const std::string& more) {
  return {"moves/" + name + ".json", R"({"class": "AnimationClip", )" + more + "}"};
}

ZipFile TestPersonFile(const std::string& name, const std::string& isMain) {
  std::vector<std::string> gestures;
  for (int i = 1; i <= 9; ++i)
    gestures.push_back(Compose(R"({{"Number": {0}, "Animation": "moves/gesture{0}"}})", {std::to_string(i)}));
  return {name + ".json", R"({"name": ")" + name + R"(", "components": [
    {"class": "SortingGroup"}, {"class": "Animator", "controller": "Person"},
    {"class": "SpriteRenderer", "sprite": "grass"},
    {"class": "NpcView", "animator": "", "npcBodyParts": {"parts": [{"renderer": ""}, {}]},
     "moveAnimations": [{"Number": 5, "Animation": "moves/walk", "MoveMultiplier": 2, "AnimationMultiplier": 3}],
     "localModel": {"outdoorTrigger": )" +
                              isMain + R"(}, "customAnimations": [)" + Join(gestures, ", ") + "]}]}"};
}

}  // namespace

TestPeopleScene::TestPeopleScene() {
  files.push_back({"Person.json", ReadFile("content/bundles/figures/Person.json").value()});
  const std::string looped = R"("length": 1, "loop": true)";
  for (const char* name : {"idle", "walk", "any_walk", "sit", "any_gesture_a", "any_gesture_b"})
    files.push_back(TestClipFile(name, looped));
  for (int i = 1; i <= 9; ++i) files.push_back(TestClipFile("gesture" + std::to_string(i), looped));
  for (const char* name : {"sit_down", "stand_up", "open_drawer"})
    files.push_back(TestClipFile(name, R"("length": 0.5)"));
  files.push_back(TestPersonFile("Ada", "true"));
  files.push_back(TestPersonFile("Bo", "false"));
}

void TestPeopleScene::Load() {
  TestMapScene::Load();
  const auto people = std::make_shared<EditorCharacterAssetsService>([this](const std::string& name) {
    const auto found = game->world.Use<Assets>().Resources().Load<Template>(name);
    return found ? found->Top().Get<NpcView>() : nullptr;
  });
  storyService = std::make_shared<StoryService>(input, people, services);
  Wait(0.25);
}

NpcView& TestPeopleScene::Put(const std::string& name, Vec2 cell, FloorLevel floor) {
  NpcView& npc = SpawnNpc(*storyService, game->project, name, cell, floor);
  EnterNpc(*storyService, npc, cell, 0);
  Wait();
  npc.Keep(npc.OnStateChanged.On([this](NpcState state) {
    constexpr const char* Names[] = {"Default", "Idle", "Use", "Sit", "Gesture", "Move", "Door", "Stairs"};
    states += (states.empty() ? "" : " ") + std::string(Names[static_cast<size_t>(state)]);
  }));
  return npc;
}

bool TestPeopleScene::IsAt(const NpcView& npc, Vec2 cell) {
  return (npc.GetCurrentCellPositonInterpolated().XY() - cell).Length() < 0.01f;
}

std::string TestPeopleScene::States() { return std::exchange(states, ""); }

}  // namespace lumora
