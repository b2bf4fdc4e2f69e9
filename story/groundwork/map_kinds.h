#pragma once
#include <array>
#include <string>
#include <vector>

#include "engine/geometry/vec3int.h"

namespace lumora {

enum class FloorLevel { Basement2, Basement1, Main, SecondFloor, ThirdFloor, Editor };
template <>
inline constexpr std::string_view EnumNames<FloorLevel>[] = {"Basement2",   "Basement1",  "Main",
                                                             "SecondFloor", "ThirdFloor", "Editor"};

enum class ObjectType { Default, Chair, Carpet, Door, Stairs, Wall, Modifier, Floor, Decor, Window, InvisibleBlocker };
template <>
inline constexpr std::string_view EnumNames<ObjectType>[] = {
    "Default", "Chair", "Carpet", "Door", "Stairs", "Wall", "Modifier", "Floor", "Decor", "Window", "InvisibleBlocker"};

// How a floor shows while the main character is on another.
enum class FloorLevelVisibility { Normal, Fade, Hide };
template <>
inline constexpr std::string_view EnumNames<FloorLevelVisibility>[] = {"Normal", "Fade", "Hide"};

enum class LayerType { Default, Physics, Floor, Carpet, Object, TemplateFloor = 7, Modifier, FloorUpgrade, Group };
template <>
inline constexpr std::string_view EnumNames<LayerType>[] = {
    "Default", "Physics", "Floor", "Carpet", "Object", "5", "6", "TemplateFloor", "Modifier", "FloorUpgrade", "Group"};

// In what kind of room the main character stands.
enum class OutsideStatus { Default, Inside, Outside };
template <>
inline constexpr std::string_view EnumNames<OutsideStatus>[] = {"Default", "Inside", "Outside"};

enum class GroupState { Default, Editor, Idle, Fade, Lock, HideFloor };

// Sides of a cell, as they look on the screen.
enum class InteractionPointType { Default, UpRight, UpLeft, DownRight, DownLeft };
template <>
inline constexpr std::string_view EnumNames<InteractionPointType>[] = {"Default", "UpRight", "UpLeft", "DownRight",
                                                                       "DownLeft"};
enum class NeighbourPointType { UpRight = 1, UpLeft, DownRight, DownLeft, Up, Left, Right, Down };

template <class E>
std::string NameOfKind(E kind) {
  return std::string(EnumNames<E>[static_cast<size_t>(kind)]);
}

// Cells and sizes of a map are Vec3Int with a z of 0.
inline Vec3Int Flat(Vec3Int cell) { return {cell.x, cell.y}; }
// The rectangle that a size spans from a cell, x by x; a negative one spans towards lower cells.
std::vector<Vec3Int> CellsSpanned(Vec3Int anchor, Vec3Int size);
std::vector<Vec3Int> CellsSpanned(Vec3Int anchor, const std::vector<Vec3Int>& sizes);  // one after the other
// As the screen's rows show them: up left, up, up right, left, right, down left, down, down right.
std::array<Vec3Int, 8> NeighboursOf(Vec3Int cell);
using NeighboursStatus = std::array<bool, 8>;  // in that order

}  // namespace lumora
