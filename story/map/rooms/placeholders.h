#pragma once
#include <vector>

#include "engine/draw/drawable.h"
#include "story/map/objects/upgrade_model.h"

namespace lumora {

// The top of the template that shows a room while it is locked. It stands at the room's anchor.
struct GroupPlaceholder final : Component {
  Event<> OnPlaceholderRemoved;
  void Destroyed() override { OnPlaceholderRemoved.Fire(); }
};

// Shows a modifier's tiles within such a template. Changes show when it is enabled the next time. Unused in this game.
class MapModifierPlaceholder final : public Component {
 public:
  void AddTile(MapModifierElementModel tile) { tiles.push_back(std::move(tile)); }
  void ClearTiles() { tiles.clear(); }
  void SetSorting(SortingLayer layer, int order) { sortingLayerId = layer, sortingOrder = order; }

  void Describe(Fields& fields) override;
  void Enabled() override;

 private:
  SortingLayer sortingLayerId;
  int sortingOrder = 0;
  std::vector<MapModifierElementModel> tiles;
};

}  // namespace lumora
