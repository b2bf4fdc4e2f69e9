#include "tests/runs/seam_watch.h"

#include "framework/contracts/views.h"
#include "tests/hud/testing.h"

namespace lumora {
namespace {

using Seams = HudTest;

TEST_F(Seams, APopupOverAChoiceIsNoticedThoughItsFaderHidesThat) {
  const SeamWatch watch(*game);
  TapObject("left pot");
  player->See("Where is the key?");
  After(OpenSettingsButtonClickedSignal{});
  player->Wait(1);
  ExpectError("a choice and a popup");
}

}  // namespace
}  // namespace lumora
