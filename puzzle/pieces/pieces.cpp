#include "puzzle/pieces/pieces.h"

#include "framework/module_frame/module.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/classes.h"
#include "puzzle/view/match3_controller.h"

// Calls the function of this name, which therefore needs no header.
#define LUMORA_PIECE(function)  \
  extern void function(Piece&); \
  function(piece)

namespace lumora {

// A line for each piece.
static void AddAllPieces(Piece piece) {
  LUMORA_PIECE(AddBoard);
  // plain pieces; an enchantment lies over the view of its colour
  LUMORA_PIECE(AddColours);
  LUMORA_PIECE(AddEnchanted);
  LUMORA_PIECE(AddEnchantedLine);
  LUMORA_PIECE(AddBarrel);
  LUMORA_PIECE(AddBonuses);
  // boosters
  LUMORA_PIECE(AddBoosterButtons);
  LUMORA_PIECE(AddStars);
  LUMORA_PIECE(AddBombDrops);
  LUMORA_PIECE(AddArrows);
  LUMORA_PIECE(AddWand);
  // obstacles
  LUMORA_PIECE(AddCrateAndOre);
  LUMORA_PIECE(AddChest);
  LUMORA_PIECE(AddNet);
  LUMORA_PIECE(AddMultiplier);
  LUMORA_PIECE(AddTicket);
  LUMORA_PIECE(AddTicketGenerator);
  LUMORA_PIECE(AddRadio);
  LUMORA_PIECE(AddBubble);
  LUMORA_PIECE(AddBubbleGenerator);
  LUMORA_PIECE(AddDropPiece);
  // magic
  LUMORA_PIECE(AddJars);
  LUMORA_PIECE(AddDragon);
  LUMORA_PIECE(AddTorch);
  LUMORA_PIECE(AddWishingWell);
  LUMORA_PIECE(AddMagicCarpet);
  LUMORA_PIECE(AddCrystalBall);
  LUMORA_PIECE(AddBuriedCrystal);
  LUMORA_PIECE(AddRunestone);
  LUMORA_PIECE(AddMagicMirror);
  // plants
  LUMORA_PIECE(AddBush);
  LUMORA_PIECE(AddBeanPlot);
  LUMORA_PIECE(AddFlowerBed);
}

const PieceTable& AllPieces() {
  static const PieceTable all = [] {
    PieceTable table;
    AddAllPieces(Piece(table));
    return table;
  }();
  return all;
}

namespace {
struct GamePieces final : IPieces {
  const PieceTable& Table() const override { return AllPieces(); }
};
}  // namespace

void AddBoardViewClasses(ClassTable& classes) {
  AddBoardClasses(classes);
  classes.Add<GamePieces>();
  for (const ClassInfo* view : AllPieces().classes) classes.Add(*view);
}

ModuleLibrary BoardViewModule() {
  ModuleLibrary library = Library<OnZudaDerLevelInitedSignal>("Zembla-Modules-ZudaDer-View");
  ClassTable classes;
  AddBoardViewClasses(classes);
  library.classes = classes.DerivedFrom<Described>();
  return library;
}

}  // namespace lumora
