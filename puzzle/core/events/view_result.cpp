#include "puzzle/core/events/view_result.h"

#include <bit>

#include "puzzle/core/board/board.h"
#include "puzzle/core/turn/quest_target.h"

namespace lumora::puzzle {

void ResultPrinter::Write(int64_t value) { Write(std::to_string(value)); }
void ResultPrinter::Write(Vec2Int position) { Write(position.ToString()); }
void ResultPrinter::Write(std::string_view word) { text->append(" ").append(word); }

void ResultPrinter::Field(double value) {
  sum.Add(std::bit_cast<uint64_t>(value));
  if (text) Write(std::to_string(value));
}

void ResultPrinter::Field(std::string_view value) {
  sum.Add(value);
  if (text) Write(value);
}

void ResultPrinter::Field(const Match3Chip* chip) { Field(chip ? int64_t(chip->ChipId) : -1); }
void ResultPrinter::Field(const Component* component) { Field(component ? &component->Class() : nullptr); }
void ResultPrinter::Field(const ComponentClass* type) {
  sum.Add(type ? type->nameHash : 0);
  if (text) Write(type ? type->shortName : "none");
}
void ResultPrinter::Field(const QuestTargetBase* target) { Field(target ? ShortName(target->FullName()) : "none"); }

std::string ViewResult::ToString() const {
  std::string text(Name());
  ResultPrinter printer(&text);
  type->print(*this, printer);
  return text + " (startTime: " + std::to_string(StartTimestamp) + " Duration: " + std::to_string(Duration) + ")";
}

uint64_t ViewResult::Hash() const {
  ResultPrinter printer(nullptr, type->ofName);
  printer.Field(int64_t(StartTimestamp) << 32 | uint32_t(Duration));
  type->print(*this, printer);
  return printer.Hash();
}

}  // namespace lumora::puzzle
