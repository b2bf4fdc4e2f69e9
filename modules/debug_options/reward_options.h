#pragma once
#include "modules/debug_options/options_group.h"

namespace lumora {

// Gives chests, and opens the screens that otherwise wait for luck. Of what these show, nothing is given.
class RewardOptions final : public OptionsGroup {
 public:
  void Initialize() override;

 private:
  void GrantChest();
  void OpenTestChest();
  void StartShellGame();
  void ShowItems();
  void ShowOutfit();

  CategorySelection chest{0, {"TutorialChest", "BronzeChest", "SilverChest"}};
  bool IsFree = false;
};

}  // namespace lumora
