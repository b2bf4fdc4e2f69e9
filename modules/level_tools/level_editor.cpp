#include "modules/level_tools/level_editor.h"

#include "engine/assets/content_check.h"
#include "engine/objects/world.h"
#include "modules/level_tools/debugger_panel.h"
#include "modules/level_tools/level_tools.h"
#include "puzzle/view/match3_controller.h"
#include "puzzle/view/replays/match3_player.h"

namespace lumora {
namespace {

// Draws the children of a screen together between two shares of its height.
void ConfineTo(const Object& screen, float bottom, float top) {
  screen.ForEachChild([=](Object& child) {
    if (!child.HasRect()) return;
    RectPlace place = child.GetPlace();
    place.anchorMin.y = Lerp(bottom, top, place.anchorMin.y);
    place.anchorMax.y = Lerp(bottom, top, place.anchorMax.y);
    child.SetPlace(place);
  });
}

}  // namespace

void LevelEditor::Describe(Fields& fields) {
  fields("buttons", buttons);
  fields("panel", panel);
  fields.Operation("EditLevel", &LevelEditor::EditLevel);
  fields.Operation("RestartLevel", &LevelEditor::RestartLevel);
}

void LevelEditor::Inject(Injector& needs) {
  needs(tools);
  needs(player);
}

void LevelEditor::Start() {
  Keep(player->OnLoaded.On([this](Match3Controller& board) { OnBoardLoaded(board); }));
  Keep(player->OnPlay.On([this](bool plays) {
    if (!plays) tools->Tool().print(player->GetActionsJson());
  }));
  player->PlayLevel(tools->Tool().readLevel());
}

void LevelEditor::OnBoardLoaded(Match3Controller& board) {
  const bool debugs = tools->Tool().debugs;
  board.takesCheats = true;
  buttons->SetActive(true);
  if (debugs) panel->Open(board);
  ConfineTo(*board.GameBoardUI(), debugs ? panel->Owner().GetPlace().anchorMax.y : 0, buttons->GetPlace().anchorMin.y);
}

void LevelEditor::EditLevel() { GetWorld().AskToQuit(); }
void LevelEditor::RestartLevel() { tools->LoadLevel(tools->Config()); }
void LevelEditor::Quit() { player->Stop(); }

void LevelEditor::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "EditLevel");
  check.MustCall(*this, "RestartLevel");
}

}  // namespace lumora
