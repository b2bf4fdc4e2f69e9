#pragma once
#include "engine/draw/renderers.h"
#include "puzzle/view/board/animated_view.h"

// Carpets that fly from cell to cell.
namespace lumora {

class MagicCarpetView final : public AnimatedViewOf<MagicCarpetView> {
 public:
  static constexpr const char* POOL_KEY = "MagicCarpet";
  void TakeOff() { Trigger("TakeOff"); }
  void Land() { Trigger("Landing"); }
  void Collect() { Trigger("Collect"); }
  void Reset() { Trigger("Reset"); }
  void SetSortingLayer(SortingLayer layer);

  void OnRemoveFromPool() override;
  void CheckContent(ContentCheck& check) const override;
};

}  // namespace lumora
