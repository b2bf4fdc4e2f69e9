#pragma once
#include <array>
#include <memory>

#include "framework/contracts/services.h"

namespace lumora::yatzy {

struct Die {
  int Score = 0;  // the face, from 1 to 6; 0 before the first roll
  auto operator<=>(const Die&) const = default;
};
using Dice = std::array<Die, 5>;

// How many dice show each face.
std::array<int, 7> CountFaces(const Dice& dice);

// One die on the player's table.
struct DieHolder {
  yatzy::Die Die;         // the face last rolled
  bool Inited = false;    // has been rolled in this turn, and is shown
  bool IsLocked = false;  // held by the player: a roll leaves it alone
};

class DiceController {
 public:
  explicit DiceController(std::shared_ptr<IRandomManager> random);

  std::array<DieHolder, 5> CurrentDice;
  yatzy::Dice Dice;  // the faces rolled

  DieHolder& operator[](int index) { return CurrentDice.at(static_cast<size_t>(index)); }
  bool AreAllDiceLocked() const;
  void GenerateNewDices();  // rolls those that are not held
  void ResetDice(bool inited, bool isHold);
  void InvertDice(int index);  // holds a die, or lets it go; one that is not shown stays as it is

 private:
  std::shared_ptr<IRandomManager> random;
};

struct TurnInfo {
  static constexpr int DefaultRollsCount = 3;

  int RollsRemained = DefaultRollsCount;
  bool DicesWereRolled = false;
  bool BonusRollUsedInThisTurn = false;

  void Reset() { *this = {}; }
};

}  // namespace lumora::yatzy
