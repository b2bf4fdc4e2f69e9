#pragma once
#include <array>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>

namespace lumora::tale {

using Cell = std::array<float, 2>;

// The first look comes last in the numbering: those that an upgrade offers count from 0, and no two may share a number.
inline int StateIndexOf(int look, int looks) { return look == 0 ? looks - 1 : look - 1; }

// What missions may rely on in a map.
struct MapFacts {
  struct Object {
    std::string room, tag{};
    Cell middle{};
    int looks = 0;    // all, the first one included
    int offered = 0;  // by an upgrade from the first one
    bool isUsed = false, isChair = false, isBlocker = false;
    std::set<int> animations{};
  };

  std::string scene;  // "Region01Scene"
  std::map<std::string, Object> objects;
  std::set<std::string> rooms, lockedRooms;
  std::function<std::optional<std::string>(Cell)> floorAt;  // "Main"; nothing outside every room
  std::function<bool(Cell)> canBeReached;                   // on foot, with all rooms open
};

}  // namespace lumora::tale
