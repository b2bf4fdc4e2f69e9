#pragma once

#include <memory>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "puzzle/core/matching/chip_matching.h"
#include "puzzle/core/support/small_blocks.h"

namespace lumora::puzzle {

class Match3Slot;

// Touching cells whose pieces match: a tap on one takes them all. Groups are made anew whenever the board has come to
// rest; a component that remembers one for longer holds a GroupRef.
struct Group : InSmallBlocks {
  uint32_t ID = 0;
  ChipMatching matchingType = ChipMatching::None;
  std::span<Match3Slot* const> Slots;  // in the order in which they were found
  bool RocketIsHorizontal = false;     // if it makes one; the way that most of its pieces have stored
  int holders = 0;

  std::string ToString() const { return "Id: " + std::to_string(ID); }
  // Most groups share one list; this one gets its own.
  void KeepSlots(std::vector<Match3Slot*> list) {
    own = std::move(list);
    Slots = own;
  }

 private:
  std::vector<Match3Slot*> own;
};

class GroupRef {
 public:
  GroupRef() = default;
  explicit GroupRef(Group* group) : group(group) { Hold(); }
  GroupRef(const GroupRef& other) : group(other.group) { Hold(); }
  GroupRef(GroupRef&& other) noexcept : group(std::exchange(other.group, nullptr)) {}
  GroupRef& operator=(GroupRef other) noexcept { return std::swap(group, other.group), *this; }
  ~GroupRef() {
    if (group && --group->holders == 0) delete group;
  }
  Group* operator->() const { return group; }
  Group& operator*() const { return *group; }
  // Holds this group from now on; false when it did already.
  bool Change(Group* to) {
    if (to == group) return false;
    *this = GroupRef(to);
    return true;
  }
  explicit operator bool() const { return group; }

 private:
  void Hold() {
    if (group) ++group->holders;
  }
  Group* group = nullptr;
};

}  // namespace lumora::puzzle
