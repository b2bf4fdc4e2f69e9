/*
 * Feeds the fields of a view result into a checksum and, if the printer was given a text, also
 * into that text, with a space before each word. Details starts the printing through the print
 * function in the result's type, which passes the fields to the printer in order. Hashing takes
 * the same path without a text, so each value has to reach the sum before the text is tested.
 */
#include "puzzle/core/events/view_result.h"

#include <bit>

#include "puzzle/core/board/board.h"
#include "puzzle/core/turn/quest_target.h"

namespace lumora::puzzle {

void ResultPrinter::Write(int64_t value) { Write(std::to_string(value)); }
void ResultPrinter::Write(Vec2Int position) { Write(position.ToString()); }
void ResultPrinter::Write(std::string_view word) { text->append(" ").append(word); }

void ResultPrinter::Field(double value) {
  // The sum takes the exact bits while the text rounds to six decimals, so two values can print
  // alike and still sum differently.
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
void ResultPrinter::Field(std::span<Component* const> components) {
  Field(components.size());
  for (const Component* component : components) sum.Add(component->Class().nameHash);
  if (!text) return;
  for (const Component* component : components) Write(component->Class().shortName);
}
void ResultPrinter::Field(const QuestTargetBase* target) { Field(target ? ShortName(target->FullName()) : "none"); }

namespace {
std::string TimesOf(const ViewResult& result) {
  return " (startTime: " + std::to_string(result.StartTimestamp) + " Duration: " + std::to_string(result.Duration) +
         ")";
}
}  // namespace

std::string ViewResult::NameAndTimes() const { return std::string(Name()) + TimesOf(*this); }

std::string ViewResult::Details() const {
  std::string text(Name());
  ResultPrinter printer(&text);
  // Values 3 and 4, starting at 0 for 200, give "Name 3 4 (startTime: 0 Duration: 200)".
  type->print(*this, printer);
  return text + TimesOf(*this);
}

}  // namespace lumora::puzzle
