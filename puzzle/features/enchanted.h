#pragma once

#include <string>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"
#include "puzzle/core/turn/score.h"

namespace lumora::puzzle {

// A piece becomes enchanted.
struct EnchantedSlots {
  Vec2Int ComponentContainerFrom;
  Vec2Int ComponentContainerToEnchant;
  std::string ToString(const ViewResult& timed) const;
};

// A piece that can be enchanted: it then counts twice, and three times when the same happens again, which destroys it.
class EnchantedComponent : public EnchantmentComponent {
 public:
  static constexpr int kEnchantedDuration = 860;

  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.Enchanted.EnchantedComponent");
    is.Priority(1100);
    is.Handles<&EnchantedComponent::ProcessEnchantedEvent>();
    is.WrittenKey<&EnchantedComponent::DoubleEnchanted>("DoubleEnchanted");
    is.ResourceKey<&EnchantedComponent::Enchanted>("Enchanted");
  }
  explicit EnchantedComponent(bool enchanted = false) : Enchanted(enchanted) {}

  bool Enchanted;
  Fresh<bool> DoubleEnchanted = false;
  void SetEnchanted() { Enchanted = true; }                              // nobody hears of it
  void ResetDoubleEnchantmentDestruction() { DoubleEnchanted = false; }  // unused in this game
  int32_t PieceScore() const override { return DoubleEnchanted ? 3 : Enchanted ? 2 : 1; }
  std::string ToString() const override {
    return std::string("Enchanted component: isEnchanted: ") + (Enchanted ? "True" : "False");
  }

 private:
  void ProcessEnchantedEvent(GameBoardResults& results, const EnchantedEvent& event) {
    Match3Slot* from = event.ComponentContainerFrom;
    if (!Enchanted || DoubleEnchanted) {
      Enchanted = true;
      results.AddViewResult(EnchantedSlots{from->Pos, Slot()->Pos}, 0, kEnchantedDuration);
      return;
    }
    results.AddEvent<ChipDestroyAttempt>(Slot(), 0);
    results.AddEvent<ChipDoubleEnchantedEvent>(Slot(), 0, from);
    DoubleEnchanted = true;
  }
};

}  // namespace lumora::puzzle
