#include "puzzle/pieces/obstacles/ticket_generator.h"

#include "puzzle/pieces/obstacles/ticket.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void PlayTicketGeneration::Play(const puzzle::GenerateTicketViewResult& result, const Cue& cue) {
  Match3SlotView& slot = *cue.view.GetSlotViewBySlot(result.NewTicketPosition);
  cue.Insert([old = cue.TakePiece(result.NewTicketPosition)] {
    constexpr double MakingRoom = 0.3;
    if (old) tween::Scale(old->Owner(), 0, MakingRoom).With(Ease::InBack).OnComplete([=] { old.Return(); });
  });
  const Ref generator = cue.ViewAt<TicketGeneratorView>(result.TicketGeneratorPosition);
  if (!generator) return;

  const Vec3 from = generator->Owner().Position();
  slot.Chip = cue.view.CreateMatch3ChipView(result.Match3chip, cue.view.FieldLayer(), result.NewTicketPosition);
  const Ref ticket = slot.Chip ? slot.Chip->Owner().InChildren<TicketBlockerChipView>() : nullptr;
  if (!ticket) return;
  ticket->Hide();
  cue.Insert([=] {
    if (generator) generator->PlayGenerateTicket();
    if (ticket) ticket->Spawn(from, ticket->Owner().Position());
  });
}

void TicketGeneratorView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Triggers({"Generate"});
}

void AddTicketGenerator(Piece& piece) {
  piece.Views<TicketGeneratorView>();
  piece.Templates("Game/TicketGenerator", {"TicketGenerator"});
  piece.Builder<PlainPieceBuilder<puzzle::TicketGeneratorComponent, TicketGeneratorView>>();
  piece.Animations<PlayTicketGeneration>();
}

}  // namespace lumora
