#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"

namespace lumora::puzzle {

// Several pieces that move as one.
class SolidBody {
 public:
  void AddChip(Match3Chip& chip) { chips.push_back(&chip); }
  void RemoveChip(const Match3Chip* chip) { std::erase(chips, chip); }
  const std::vector<Match3Chip*>& Chips() const { return chips; }
  std::string ToString() const {
    std::string text;
    for (const Match3Chip* chip : chips) text += chip->Slot() ? chip->Slot()->Pos.ToString() : "";
    return text;
  }

 private:
  std::vector<Match3Chip*> chips;
};

// Makes its piece a part of the body of that id.
class PartOfSolidBodyComponent : public ChipComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.GameplayFeatures.SolidBody.PartOfSolidBodyComponent");
    is.Priority(100);
    is.Handles<&PartOfSolidBodyComponent::ProcessChipDestroyed>();
    is.Key<&PartOfSolidBodyComponent::id>("id");
  }
  explicit PartOfSolidBodyComponent(int32_t id = 0) : id(id) {}
  ~PartOfSolidBodyComponent() override {
    if (*body) (*body)->RemoveChip(static_cast<Match3Chip*>(home));
  }

  int32_t id;
  const puzzle::SolidBody* SolidBody() const { return (*body).get(); }
  void Join(std::shared_ptr<puzzle::SolidBody> newBody) {
    newBody->AddChip(*Chip());
    body = std::move(newBody);
  }
  std::string ToString() const override {
    return "ID: " + std::to_string(id) + "; " + (*body ? (*body)->ToString() : "");
  }

 private:
  void ProcessChipDestroyed(GameBoardResults& results, const ChipDestroyedEvent& event);

  Fresh<std::shared_ptr<puzzle::SolidBody>> body;
};

}  // namespace lumora::puzzle
