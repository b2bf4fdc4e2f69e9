#pragma once
#include "engine/asset.h"

namespace lumora {

// The configuration tree that the game brings along, for as long as none was downloaded.
struct StartConfiguration : Asset {
  Json tree;
  void Describe(Fields& fields) override { fields("tree", tree); }
};

}  // namespace lumora
