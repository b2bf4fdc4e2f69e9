/*
 * Answers questions about the tree of looks, which is stored as a flat list whose entries name
 * their parent by id. Each question searches the list anew, so there is no index to keep up to
 * date, but the returned pointers lead into upgradeList and adding or removing a look can
 * invalidate them. FindFault() checks the rules that the other methods build on: unique ids, known
 * parents, no cycles and sibling indices without gaps.
 */
#include "story/map/objects/upgrade_tree.h"

#include <algorithm>

#include "base/guid.h"
#include "base/random.h"

namespace lumora {
namespace {

UpgradeTree::States ByStateIndex(UpgradeTree::States states) {
  // Stable, so looks with equal indices keep the order of the list.
  std::ranges::stable_sort(states, {}, &BaseObjectUpgradeModel::stateIndex);
  return states;
}

// Folds ten bytes of the id into a seed without any outside state, so a player gets the same one
// in each run. Any change to this folding can give players a different look in
// GetClosestUpgradeToLevel().
int SeedOfPlayer(const Guid& player) {
  const auto& bytes = player.bytes;
  uint32_t seed = uint32_t{bytes[10]} << 24 | bytes[15];
  for (int i = 0; i < 8; ++i) seed ^= uint32_t{bytes[i]} << (24 - i % 4 * 8);
  return static_cast<int32_t>(seed);
}

}  // namespace

const BaseObjectUpgradeModel* UpgradeTree::GetUpgradeModelById(const std::string& id) const {
  const auto found = std::ranges::find(upgradeList, id, &BaseObjectUpgradeModel::id);
  return found == upgradeList.end() ? nullptr : &*found;
}

const BaseObjectUpgradeModel* UpgradeTree::GetCurrentStateUpgradeModel() const {
  if (upgradeList.empty()) return nullptr;
  const auto* saved = ProgressModel && upgradeList.size() > 1 ? GetUpgradeModelById(ProgressModel->upgradeId) : nullptr;
  return saved ? saved : &upgradeList.front();
}

// The blank look is shared and lives until the program ends, so the reference stays valid even for
// an empty list.
const BaseObjectUpgradeModel& UpgradeTree::CurrentLook() const {
  static const BaseObjectUpgradeModel blank;
  return upgradeList.empty() ? blank : *GetCurrentStateUpgradeModel();
}

const BaseObjectUpgradeModel* UpgradeTree::GetRootUpgrade() const {
  const States roots = FindListUpgradeModelByParentId("");
  return !roots.empty() ? roots.front() : upgradeList.empty() ? nullptr : &upgradeList.front();
}

UpgradeTree::States UpgradeTree::FindListUpgradeModelByParentId(const std::string& id) const {
  States children;
  for (const BaseObjectUpgradeModel& state : upgradeList)
    if (state.parentStateId == id) children.push_back(&state);
  return children;
}

UpgradeTree::States UpgradeTree::GetCurrentStateChildsUpgradeModel() const {
  return ByStateIndex(FindListUpgradeModelByParentId(ProgressModel ? ProgressModel->upgradeId : CurrentLook().id));
}

UpgradeTree::States UpgradeTree::GetCurrentStateSiblingsUpgradeModel() const {
  return ByStateIndex(FindListUpgradeModelByParentId(CurrentLook().parentStateId));
}

UpgradeTree::States UpgradeTree::GetOfferedStates(bool fromParent) const {
  return fromParent ? GetCurrentStateChildsUpgradeModel() : GetCurrentStateSiblingsUpgradeModel();
}

// Counts the steps up to a root: a root gives 0, its child 1. Among n looks a proper depth is at
// most n - 1, so reaching n can only mean a cycle, and the loop stops there.
int UpgradeTree::GetUpgradeLevelByUpgradeStateId(const std::string& id) const {
  int depth = -1;
  for (const auto* state = GetUpgradeModelById(id); state && depth < std::ssize(upgradeList); ++depth)
    state = state->parentStateId.empty() ? nullptr : GetUpgradeModelById(state->parentStateId);
  return depth;  // in a cycle: the number of looks
}

// Goes down from the root one whole level at a time and stops early when a level has no children.
// For an empty list the only candidate is null, which is returned. The pick depends on the order
// and number of the candidates, so editing the list may change it for the same player.
const BaseObjectUpgradeModel* UpgradeTree::GetClosestUpgradeToLevel(int maxLevel, const Guid& player) const {
  States depth{GetRootUpgrade()};
  for (int level = 1; level <= maxLevel && level < std::ssize(upgradeList); ++level) {
    States deeper;
    for (const auto* state : depth)
      for (const auto* child : FindListUpgradeModelByParentId(state->id)) deeper.push_back(child);
    if (deeper.empty()) break;
    depth = std::move(deeper);
  }
  return depth[SeededRandom(SeedOfPlayer(player)).NextInt(static_cast<int>(depth.size()))];
}

std::string UpgradeTree::FindFault() const {
  if (FindListUpgradeModelByParentId("").empty()) return "have no root";
  for (const BaseObjectUpgradeModel& state : upgradeList) {
    const std::string quoted = '"' + state.id + '"';
    // The search returns the first look with an id, so a later one with the same id finds an
    // address other than its own.
    if (state.id.empty() || GetUpgradeModelById(state.id) != &state) return "need ids of their own, unlike " + quoted;
    if (!state.parentStateId.empty() && !GetUpgradeModelById(state.parentStateId))
      return "lack the parent of " + quoted;
    if (GetUpgradeLevelByUpgradeStateId(state.id) == std::ssize(upgradeList)) return "form a cycle at " + quoted;
    const States siblings = ByStateIndex(FindListUpgradeModelByParentId(state.parentStateId));
    if (state.parentStateId.empty() && siblings.size() == 1) continue;  // never offered, so any number will do
    // After sorting, place and index must agree: with 0, 1, 3 the last is at place 2, and with 0,
    // 1, 1 as well, so both are reported.
    if (std::ranges::find(siblings, &state) - siblings.begin() != state.stateIndex)
      return "have a gap or a repeat in their \"stateIndex\" at " + quoted;
  }
  return "";
}

}  // namespace lumora
