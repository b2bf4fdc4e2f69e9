// What the HUD's buttons and animations may call by name.
#include "tests/hud/testing.h"
#include "ui/hud/variants_panel.h"

namespace lumora {
namespace {

struct HudOperations : HudTest {};

TEST_F(HudOperations, PutTheJournalAndAChoiceAway) {
  auto& hud = *game->world.First<HudViewManager>();
  const Object& journal = Find("JournalGroup");
  hud.HideJournalButton();
  EXPECT_FALSE(journal.IsActive());
  hud.ShowJournalButton();
  EXPECT_TRUE(journal.IsActive());

  After(StartMissionSignal{"quiz", nullptr});
  player->See("Where is the key?");
  const Object& choices = game->world.First<HudVariantsContainerView>()->Owner();
  hud.HideVariants();
  EXPECT_FALSE(choices.IsActive());
}

}  // namespace
}  // namespace lumora
