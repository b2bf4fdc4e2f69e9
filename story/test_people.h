#pragma once
#include <string>

#include "story/map/people/npc_view.h"
#include "story/test_map.h"

namespace lumora {

// For tests: the small map with the templates "Ada", its main character, and "Bo". They walk two cells a second, have
// the game's own animator, the gestures 1 to 9 ("moves/gesture1" ...) and the walk 5, which is twice as fast.
class TestPeopleScene : public TestMapScene {
 public:
  TestPeopleScene();
  void Load();  // with a story's service that knows the two

  NpcView& Put(const std::string& name, Vec2 cell, FloorLevel floor = FloorLevel::Main);
  NpcView* Find(const std::string& name) const { return services->World->GetNpcByName(name); }
  static Animator& AnimatorOf(const NpcView& npc) { return *npc.Owner().Get<Animator>(); }
  static bool IsAt(const NpcView& npc, Vec2 cell);

  std::string States();  // that those who were put have entered since the last call, word by word

 private:
  std::string states;
};

}  // namespace lumora
