#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/bubble.h"
#include "puzzle/features/obstacles/piece_generators.h"
#include "puzzle/features/obstacles/radio.h"

// Pieces that throw something, and what they throw.
namespace lumora {

// A note flies to its goal.
class PlayActivateRadioAnimation final : public Animation<puzzle::RadioActivatedViewResult> {
  void Play(const puzzle::RadioActivatedViewResult& radio, const Cue& cue) override;
};

class PlayBubbleGeneration final : public Animation<puzzle::GenerateBubbleViewResult> {
  void Play(const puzzle::GenerateBubbleViewResult& result, const Cue& cue) override;
};

// The ticket takes the place of another piece.
class PlayTicketGeneration final : public Animation<puzzle::GenerateTicketViewResult> {
  void Play(const puzzle::GenerateTicketViewResult& result, const Cue& cue) override;
};

}  // namespace lumora
