#include "modules/chests/chests_profile.h"

#include <gtest/gtest.h>

#include <cctype>

namespace lumora {
namespace {

Guid IdOf(char letter) { return {{static_cast<uint8_t>(letter)}}; }

// Each letter is a chest; a capital one's timer runs. Behind the stroke are those outside the slots.
ChestsPlayerProfileState ChestsOf(const std::string& letters) {
  ChestsPlayerProfileState copy;
  bool isOutside = false;
  for (const char letter : letters) {
    const Guid id = IdOf(static_cast<char>(std::tolower(letter)));
    if (letter == '|') {
      isOutside = true;
    } else if (isOutside) {
      copy.ChestsOutsideSlot.push_back({id, "bronze", 7});
    } else {
      copy.ChestsInSlot.push_back({id, "bronze", static_cast<int>(copy.ChestsInSlot.size())});
      if (std::islower(letter)) continue;
      copy.ChestsInSlot.back().WillBeOpenedAt = DateTime(2026, 1, 1);
      copy.ActiveChest = id;
    }
  }
  return copy;
}

std::string Told(const ChestsPlayerProfileState& copy) {
  std::string inSlots(ChestsPlayerProfileState::Slots, '-'), outside;
  for (char letter = 'a'; letter <= 'z'; ++letter) {
    for (const ChestInSlot& chest : copy.ChestsInSlot)
      if (chest.Id == IdOf(letter))
        inSlots.at(chest.Index) = static_cast<char>(chest.Id == copy.ActiveChest ? std::toupper(letter) : letter);
    for (const ChestOutsideSlot& chest : copy.ChestsOutsideSlot)
      if (chest.Id == IdOf(letter)) outside += letter + std::to_string(chest.GemPrice);
  }
  return inSlots + '|' + outside;
}

TEST(ChestsOfTwoCopies, AreKeptUnlessOneWasOpened) {
  struct Row {
    const char *known, *ours, *theirs, *merged;
  };
  const Row rows[] = {
      {"", "a", "b", "ab|"},           {"", "a", "bc", "ab|c0"},       // the third is offered for nothing
      {"", "ab", "cd|e", "ab|c0d0e7"}, {"ab", "b", "ab|c", "b-|c7"},   // a was opened here
      {"ab", "ab|c", "b", "-b|c7"},                                    // there
      {"ab|c", "ab", "a|c", "a-|"},                                    // b there, c here
      {"ab", "Ab|c", "b", "-b|c7"},                                    // the one that ran: the others are free to begin
      {"ab", "ab|c", "Ab", "Ab|c7"},                                   // begun there
      {"ab", "Ab", "aB", "Ab|"},                                       // both run
      {"a", "a", "", "--|"},           {"ab|c", "cb", "ab|c", "cb|"},  // c took the place of a: here
      {"ab|c", "ab|c", "cb", "cb|"},                                   // there
      {"", "ab", "Cd", "ab|c0d0"},                                     // the third runs there
      {"", "ab|c", "cb", "ab|c0"},                                     // there, but here it has none
  };
  for (const Row& row : rows) {
    ChestsPlayerProfileState copy = ChestsOf(row.ours);
    copy.MergeKnowing(ChestsOf(row.theirs), ChestsOf(row.known));
    EXPECT_EQ(Told(copy), row.merged) << row.known << " -> " << row.ours << " and " << row.theirs;
  }
}

}  // namespace
}  // namespace lumora
