#include "puzzle/play/board_text.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "puzzle/core/board/colour.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/level/level_fields.h"

namespace lumora::puzzle {
namespace {

struct Sign {
  std::string_view component;  // short class name
  char letter;
  std::string_view meaning;
};

// The first that a piece has tells what it is.
constexpr Sign Pieces[] = {
    {"RocketBonusComponent", '>', "rocket"},
    {"BombBonusComponent", '*', "bomb"},
    {"BulbBonusComponent", '%', "light bulb"},
    {"CrateComponent", '#', "crate"},
    {"GoldenOreComponent", '$', "golden ore"},
    {"ChestComponent", 'c', "chest"},
    {"BarrelComponent", 'b', "barrel"},
    {"DragonComponent", 'D', "dragon"},
    {"DragonBodyComponent", 'd', "dragon's body"},
    {"FlowerBedComponent", 'f', "flower bed"},
    {"RainbowJarReactorComponent", 'j', "rainbow jar"},
    {"HoneyJarReactorComponent", 'h', "honey jar"},
    {"BuriedCrystalComponent", 'k', "buried crystal"},
    {"BushComponent", 'u', "bush"},
    {"SproutComponent", 's', "sprout"},
    {"RunestoneComponent", 'r', "runestone"},
    {"MagicMirrorComponent", 'm', "magic mirror"},
    {"CrystalBallComponent", 'o', "crystal ball"},
    {"TorchComponent", 't', "torch"},
    {"MobileBlockerComponent", 'x', "mobile blocker"},
    {"RadioComponent", 'a', "radio"},
    {"MultiplierComponent", '+', "multiplier"},
    {"DropPieceComponent", 'v', "drop piece"},
    {"BubbleGeneratorComponent", 'M', "bubble generator"},
    {"TicketGeneratorComponent", 'T', "ticket generator"},
};
constexpr Sign Cells[] = {
    {"NetComponent", 'n', "net"},
    {"BubbleComponent", '(', "bubble"},
    {"MagicCarpetComponent", '~', "magic carpet"},
    {"WishingWellComponent", 'w', "wishing well"},
    {"BeanPlotComponent", ',', "bean plot"},
    {"DropPieceReceiverComponent", '_', "receiver"},
    {"GeneratorComponent", '\'', "generator"},
};

template <size_t N>
const Sign* Find(const Container& container, const Sign (&signs)[N]) {
  for (const Sign& sign : signs)
    for (const Component* component : container.Components())
      if (ShortName(component->Class().fullName) == sign.component) return &sign;
  return nullptr;
}

// The number that a document would tell of the piece: its strength, stage or score.
char Detail(const Match3Chip& chip) {
  static const FeaturesManager none;
  LevelFields fields(none, {});
  for (Component* component : chip.Components()) {
    const Json json = fields.WriteComponent(*component);
    for (const char* key : {"currentStrength", "Strength", "Stage", "Score", "RocketOrientation"}) {
      const Json* value = json.Find(key);
      if (!value || !value->IsNumber() || component->Class().fullName.ends_with(".ScoreComponent")) continue;
      if (std::string_view(key) == "RocketOrientation") return value->Int() == 0 ? '-' : '|';
      return char('0' + std::clamp(value->Int(), 0, 9));
    }
  }
  return ' ';
}

int ColourCode(ChipMatching colour) {  // of the 256 that terminals know
  switch (colour) {
    case ChipMatching::Blue:
      return 33;
    case ChipMatching::Green:
      return 35;
    case ChipMatching::Orange:
      return 208;
    case ChipMatching::Purple:
      return 135;
    case ChipMatching::Red:
      return 196;
    case ChipMatching::White:
      return 255;
    case ChipMatching::Yellow:
      return 226;
    case ChipMatching::Fruit:
      return 205;
    default:
      return 0;
  }
}

}  // namespace

std::string BoardText(const Match3GameBoard& board, bool inColour) {
  std::string text;
  std::map<char, std::string_view> meanings;
  for (int y = board.Height(); y-- > 0;) {
    text += fmt::format("{:>3} ", y);
    for (int x = 0; x < board.Width(); ++x) {
      const Match3Slot* slot = board(x, y);
      const Match3Chip* chip = slot ? slot->Chip() : nullptr;
      if (!chip) {
        text += slot ? " .  " : "    ";
        continue;
      }
      const auto* colour = chip->GetComponent<ColorPieceMatchingComponent>();
      const int code = colour ? ColourCode(colour->MatchingType) : 0;
      const Sign* piece = Find(*chip, Pieces);
      const Sign* cell = Find(*slot, Cells);
      for (const Sign* sign : {piece, cell})
        if (sign) meanings[sign->letter] = sign->meaning;
      const char letter = piece ? piece->letter : code ? ToString(colour->MatchingType)[0] : '?';
      const std::string shown{letter, piece ? Detail(*chip) : ' ', cell ? cell->letter : ' '};
      text += inColour && code ? fmt::format("\033[30;48;5;{}m{}\033[0m ", code, shown) : shown + ' ';
    }
    text += '\n';
  }
  text += "    ";
  for (int x = 0; x < board.Width(); ++x) text += fmt::format("{:<4}", x);
  text += '\n';
  for (const auto& [letter, meaning] : meanings) text += fmt::format("  {} {}", letter, meaning);
  return meanings.empty() ? text : text + '\n';
}

}  // namespace lumora::puzzle
