#pragma once
#include <string>
#include <vector>

#include "story/missions/entities.h"
#include "story/missions/nodes/story_node.h"
#include "story/missions/people_actions/animation_actions.h"

// What lets one behaviour serve on every map.
namespace lumora {

struct IRandomManager;

// Finds something to do for the person "npc", without leaving the room or getting into the way of others, and goes on
// at
//   "Stroll"   to the free place "position"
//   "Use"      with the chair or thing "map_object", which is available for interaction
//   "Gesture"  with "npc_animations": one of the numbers "gestures", for "seconds"
//   "Rest"     when the person is busy, not there, or prefers to stay seated
// One that "staysPut" only gestures, towards the player's side at "position", or rests. "line" is one of the "lines",
// never the same twice in a row.
class ChoosePastimeNode final : public StoryServiceNode {
 public:
  void Inject(Injector& needs) override;
  void Describe(Fields& fields) override { fields("staysPut", staysPut); }

 private:
  void RegisterPorts(Ports& ports) override;
  const FlowOutput& Choose();
  bool FindPlace(const NpcView& npc);
  bool FindObject(const NpcView& npc);
  bool FindGesture();
  bool IsTaken(const NpcView& npc, Vec2 cell) const;  // by another, who stands there or will
  size_t AnyOf(size_t count) const;

  bool staysPut = false;
  std::shared_ptr<IRandomManager> random;
  ValueInput<std::string> name;
  ValueInput<std::vector<int>> gestures;
  ValueInput<std::vector<std::string>> lines;
  ValueInput<float> seconds = 2;
  FlowOutput stroll, use, gesture, rest;

  Vec2 position;
  MapObjectPathEntity object;
  std::vector<NpcAnimationMultiEntity> animations;
  std::string line;
};

}  // namespace lumora
