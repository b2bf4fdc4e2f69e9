#pragma once
#include "puzzle/view/pool/view_pool.h"

namespace lumora {

namespace puzzle {
class GameBoardCollectableTarget;
}

// A piece on the screen: the views of its components, kept together while it moves.
class ChipViewContainer final : public IPoolable {
 public:
  static constexpr const char* POOL_KEY = "ChipViewContainer";

  lumora::ViewCache ViewCache;
  int ChipId = -1;  // of the piece that it shows; -1 while it waits in the pool
  // The goal that this piece counts for. Belongs to the level; null for all other pieces.
  const puzzle::GameBoardCollectableTarget* Target = nullptr;

  bool IsCollectable() const { return Target != nullptr; }
  // Carries everything that is seen: what animates it leaves the place of the piece alone.
  Object& Container() const { return container ? *container : Owner(); }
  void Straighten();  // as it looks when nothing animates it
  std::string ToString() const;

  void Describe(Fields& fields) override { fields("container", container); }
  std::string PoolKey() const override { return POOL_KEY; }
  void OnAddToPool(Object& poolRoot) override;
  void OnRemoveFromPool() override;

 private:
  Ref<Object> container;
};

}  // namespace lumora
