/*
 * Lists the floors and the kinds of object on a map, with their names as text.
 */
#pragma once
#include "engine/objects/describe.h"

namespace lumora {

enum class FloorLevel { Basement2, Basement1, Main, SecondFloor, ThirdFloor, Editor };
// Names are matched by position, Main being the third in both lists, so a new value needs its name
// at the same place.
template <>
inline constexpr std::string_view EnumNames<FloorLevel>[] = {"Basement2",   "Basement1",  "Main",
                                                             "SecondFloor", "ThirdFloor", "Editor"};

enum class ObjectType { Default, Chair, Carpet, Door, Stairs, Wall, Modifier, Floor, Decor, Window, InvisibleBlocker };
template <>
inline constexpr std::string_view EnumNames<ObjectType>[] = {
    "Default", "Chair", "Carpet", "Door", "Stairs", "Wall", "Modifier", "Floor", "Decor", "Window", "InvisibleBlocker"};

}  // namespace lumora
