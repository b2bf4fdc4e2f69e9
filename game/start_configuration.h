#pragma once
#include "engine/assets/asset.h"

namespace lumora {

class Assets;

// A part of the configuration tree that the game brings along, for as long as none was downloaded. The document
// "StartConfiguration" is the root; "configuration/gameplay/out_of_moves" is the node of that path.
struct StartConfiguration : Asset {
  Json tree;
  void Describe(Fields& fields) override { fields("tree", tree); }
};

// All parts together.
Json ReadStartConfiguration(Assets& assets);

}  // namespace lumora
