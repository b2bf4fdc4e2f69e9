#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/obstacles/piece_generators.h"
#include "puzzle/view/board/animated_view.h"

// What throws new tickets onto the board.
namespace lumora {

struct TicketGeneratorView final : AnimatedViewOf<TicketGeneratorView> {
  static constexpr const char* POOL_KEY = "TICKET_GENERATOR";
  void PlayGenerateTicket() { Trigger("Generate"); }
  void CheckContent(ContentCheck& check) const override;
};

// The ticket takes the place of another piece.
class PlayTicketGeneration final : public Animation<puzzle::GenerateTicketViewResult> {
  void Play(const puzzle::GenerateTicketViewResult& result, const Cue& cue) override;
};

}  // namespace lumora
