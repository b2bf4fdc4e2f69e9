#pragma once
#include "modules/debug_options/options_group.h"

namespace lumora {

struct GameFieldPlayerProfile;

// Which level comes next. It is shown anew whenever the panel opens, and changed when it closes.
class LevelOptions final : public OptionsGroup {
 public:
  void Initialize() override;

 private:
  std::shared_ptr<GameFieldPlayerProfile> Profile() const;
  void Read();
  void Apply();

  int level = -1, previousLevel = -1;  // -1: there is no profile
  Subscription visibility;
};

}  // namespace lumora
