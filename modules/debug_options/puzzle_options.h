#pragma once
#include "modules/debug_options/options_group.h"

namespace lumora {

// How large a group must be for each bonus piece, and the boosters that are chosen before a level.
class PuzzleOptions final : public OptionsGroup {
 public:
  void Initialize() override;

 private:
  void AddGroupSizes();
  void AddCheats();
  void AddPregameBoosters() const;
  void RemovePregameBoosters() const;

  int MovesAmount = 10;
};

}  // namespace lumora
