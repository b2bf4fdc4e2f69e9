#include "puzzle/pieces/boosters/wand.h"

#include "puzzle/pieces/piece.h"
#include "puzzle/pieces/plain/enchanted.h"

namespace lumora {

void PlayMagicWand::Play(const puzzle::MagicWandResult& sweep, const Cue& cue) {
  using Rules = puzzle::PreGameWandActivateAction;
  constexpr double Enchanting = (Rules::fadeTime + Rules::chipEnhancementTimeout) / 1000.0;
  const Vec3 corner = cue.view.SlotPositionToWorldPosition(cue.view.FieldSize() - Vec2Int(1, 1));
  const Ref wand = TakeEffect<SuperGlintWandEffect>(cue.view, corner);
  cue.batch.Insert(0, [=] { ShowEffect(wand); });
  for (const Vec2Int slot : sweep.Slots) {
    const double reached = (Rules::fieldWidth - slot.X) * Rules::wandSpeed + Enchanting;
    cue.batch.Insert(std::max(reached, 0.0), [piece = cue.PieceAt(slot)] { ShowEnchantment(piece.StillThere()); });
  }
  cue.batch.Insert(wandIntroAnimationLength + crossScreenAnimationLength,
                   [=, view = &cue.view] { ReturnEffect(*view, wand); });
}

void AddWand(Piece& piece) {
  piece.Views<SuperGlintWandEffect>();
  piece.Templates("Game/Boosters", {"Wand"});
  piece.Animations<PlayMagicWand>();
}

}  // namespace lumora
