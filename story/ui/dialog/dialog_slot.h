#pragma once
#include <memory>
#include <string>

#include "engine/objects/describe.h"

namespace lumora {

class Sprite;
class Template;

// Where a portrait stands in a dialog, from left to right.
enum class DialogCharacterSlot { Slot1, Slot2, Slot3, Slot4 };
template <>
inline constexpr std::string_view EnumNames<DialogCharacterSlot>[] = {"Slot1", "Slot2", "Slot3", "Slot4"};
inline constexpr size_t CHARECTER_SLOT_COUNT = 4;

struct CharacterSlotViewModel {
  std::string Name;
  Color namePlateLeftColor, namePlateRightColor;
  std::shared_ptr<lumora::Sprite> Sprite;  // may be null
  std::shared_ptr<Template> Figure;        // stands there instead; its animator has a state for each mood
  std::string Mood;
};

}  // namespace lumora
