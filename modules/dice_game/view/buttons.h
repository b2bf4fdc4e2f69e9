#pragma once
#include <vector>

#include "engine/widgets/controls.h"
#include "modules/dice_game/rules/dice.h"

// The buttons below the dice. Where one stands, another may take its place as the turn goes on.
namespace lumora::yatzy {

// A token for each roll that is left.
class RollsIndicator final : public Component {
 public:
  void UpdateView(int rolls);
  void Describe(Fields& fields) override { fields("tokens", tokens); }

 private:
  std::vector<Ref<Image>> tokens;
};

class RollButton final : public Component {
 public:
  Ref<Button> button;
  void UpdateView(const TurnInfo& turn, bool canRoll);
  void Describe(Fields& fields) override;

 private:
  Ref<RollsIndicator> rollsIndicator;
};

// For the roll after the last one.
class BonusRollButton final : public Component {
 public:
  Ref<Button> button;
  void UpdateView(const TurnInfo& turn, bool canRoll, bool canPay);
  void Describe(Fields& fields) override { fields("button", button); }
};

// And for a new start of the turn after that.
class RestartTurnButton final : public Component {
 public:
  Ref<Button> button;
  void UpdateView(const TurnInfo& turn, bool canPay);
  void Describe(Fields& fields) override { fields("button", button); }
};

class SubmitButton final : public Component {
 public:
  Ref<Button> button;
  void SetInteractable(bool interactable);
  void Describe(Fields& fields) override;

 private:
  Ref<Object> activeButton, disabledButton;
};

}  // namespace lumora::yatzy
