#include "puzzle/pieces/obstacles/bubble_generator.h"

#include "puzzle/features/obstacles/piece_generators.h"
#include "puzzle/pieces/obstacles/bubble.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void PlayBubbleGeneration::Play(const puzzle::GenerateBubbleViewResult& result, const Cue& cue) {
  const Ref generator = cue.ViewAt<BubbleGeneratorView>(result.BubbleGeneratorPosition);
  Match3SlotView* slot = cue.view.GetSlotViewBySlot(result.NewBubblePosition);
  if (!generator || !slot) return;
  puzzle::BubbleComponent component;  // only its class matters
  cue.view.CreateSlotComponentView(component, *slot, result.NewBubblePosition);
  const Ref bubble = slot->ViewCache.GetView<BubbleView>();  // not the one that may still be popping there
  if (!bubble) return;
  bubble->Hide();

  cue.Insert(cue.Wait(cue.duration).OnStart([=, from = generator->Owner().Position()] {
    if (generator) generator->PlayGenerateBubble();
    if (bubble) bubble->Spawn(from, bubble->Owner().Position());
  }));
}

void BubbleGeneratorView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Triggers({"Generate"});
}

void AddBubbleGenerator(Piece& piece) {
  piece.Views<BubbleGeneratorView>();
  piece.Templates("Game/BubbleGenerator", {"BubbleGenerator"});
  piece.Builder<PlainPieceBuilder<puzzle::BubbleGeneratorComponent, BubbleGeneratorView>>();
  piece.Animations<PlayBubbleGeneration>();
}

}  // namespace lumora
