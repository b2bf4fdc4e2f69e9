#pragma once

#include "puzzle/core/board/board.h"
#include "puzzle/core/matching/group.h"
#include "puzzle/core/turn/generator_component.h"
#include "puzzle/features/trigger.h"

namespace lumora::puzzle {

// Pieces that throw something elsewhere onto the board: once everything has come to rest, one thing for every hit they
// took and every tap group that went beside them.

// A coloured piece becomes a ticket.
struct GenerateTicketViewResult {
  Vec2Int NewTicketPosition;
  Vec2Int TicketGeneratorPosition;
  const Match3Chip* Match3chip;
};

class BaseGenerator : public GeneratorPieceComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Priority(900);
    is.Handles<&BaseGenerator::ProcessChipDestroyAttempt>();
    is.Handles<&BaseGenerator::ProcessGroupDestroyed>();
    is.Handles<&BaseGenerator::ProcessInit>();
  }
  void PrepareForGeneration() { ++*affectionCount; }
  void StartGeneration(GameBoardResults& results) override;

 protected:
  virtual void Generate(GameBoardResults& results) = 0;
  virtual bool IsValid(const Match3Slot& slot) const = 0;
  Match3Slot* GetRandomValidSlot() const;  // null when a hundred draws find none

 private:
  void ProcessInit(GameBoardResults&, const InitEvent&) { triggers.Spread(*this); }
  void ProcessChipDestroyAttempt(GameBoardResults&, const ChipDestroyAttempt&) { PrepareForGeneration(); }
  void ProcessGroupDestroyed(GameBoardResults& results, const GroupDestroyedTriggeredEvent& event);

  GroupDestroyedSpreader triggers;
  Fresh<GroupRef> innerEventGroup;  // a group that touches several sides counts once
  Fresh<int32_t> affectionCount = 0;
};

class BubbleGeneratorComponent : public BaseGenerator {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.ChipGeneration.BubbleGeneratorComponent");
    BaseGenerator::Describe(is);
  }

 private:
  void Generate(GameBoardResults& results) override;
  bool IsValid(const Match3Slot& slot) const override;
};

class TicketGeneratorComponent : public BaseGenerator {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.ChipGeneration.TicketGeneratorComponent");
    BaseGenerator::Describe(is);
  }

 private:
  void Generate(GameBoardResults& results) override;
  bool IsValid(const Match3Slot& slot) const override;
};

}  // namespace lumora::puzzle
