#include "puzzle/core/events/view_result.h"

#include <bit>

#include "puzzle/core/board/board.h"
#include "puzzle/core/turn/quest_target.h"

namespace lumora::puzzle {

void ResultPrinter::Field(int64_t value) {
  Mix(uint64_t(value));
  if (text) Separate(), *text += std::to_string(value);
}

void ResultPrinter::Field(double value) {
  Mix(std::bit_cast<uint64_t>(value));
  if (text) Separate(), *text += std::to_string(value);
}

void ResultPrinter::Field(std::string_view value) {
  Mix(value.size());
  for (size_t i = 0; i < value.size(); i += 8) {
    uint64_t letters = 0;  // little-endian on every machine
    for (size_t k = 0; k < 8 && i + k < value.size(); ++k) letters |= uint64_t(uint8_t(value[i + k])) << (8 * k);
    Mix(letters);
  }
  if (text) Separate(), *text += value;
}

void ResultPrinter::Field(const Match3Chip* chip) { Field(chip ? int64_t(chip->ChipId) : -1); }
void ResultPrinter::Field(const Component* component) { Field(component ? &component->Class() : nullptr); }
void ResultPrinter::Field(const ComponentClass* type) {
  Mix(type ? type->nameHash : 0);
  if (text) Separate(), *text += type ? ShortName(type->fullName) : "none";
}
void ResultPrinter::Field(const QuestTargetBase* target) { Field(target ? ShortName(target->FullName()) : "none"); }

std::string ViewResult::ToString() const {
  std::string text(Name());
  ResultPrinter printer(&text);
  type->print(*this, printer);
  return text + " (startTime: " + std::to_string(StartTimestamp) + " Duration: " + std::to_string(Duration) + ")";
}

uint64_t ViewResult::Hash() const {
  ResultPrinter printer(nullptr);
  printer.Field(Name());
  printer.Field(int64_t(StartTimestamp) << 32 | uint32_t(Duration));
  type->print(*this, printer);
  return printer.Hash();
}

}  // namespace lumora::puzzle
