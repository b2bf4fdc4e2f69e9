#pragma once
#include <memory>
#include <optional>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "puzzle/view/animatable_view.h"
#include "puzzle/view/board/chip_view_container.h"
#include "puzzle/view/pool/view_pool.h"

namespace lumora {

// Makes the views of one class of things of the puzzle: of a piece's component, a cell's component or a goal.
//
//   struct TorchBuilder : ViewBuilderGeneric<puzzle::TorchComponent, ChipViewContainer> {
//     void ConstructConcrete(puzzle::TorchComponent& torch, ChipViewContainer& chip, Vec2Int) override {
//       if (auto* view = GetFromPool<TorchView>("TorchView")) PlaceOnContainer(*view, chip).SetStage(torch.Stage);
//     }
//   };
//
// which its piece names: piece.Builder<TorchBuilder>(). Pieces get a ChipViewContainer, cells a
// Match3SlotView, and goals a ScoresPanel, which has no place on the board.
class ViewBuilderBase {
 public:
  virtual ~ViewBuilderBase() = default;
  virtual std::type_index ExpectedType() const = 0;
  virtual void Construct(void* core, Component& parent, Vec2Int slot) = 0;

 protected:
  friend class ViewFactory;
  // A view from the pool; null, and a line in the log, when there is no template for it.
  template <class T>
  T* GetFromPool(std::string_view key) {
    return view->Pool().GetFromPool<T>(key);
  }
  IAnimatableView* view = nullptr;  // the board
};

template <class TCoreClass, class TView>
class ViewBuilderGeneric : public ViewBuilderBase {
 public:
  std::type_index ExpectedType() const override { return typeid(TCoreClass); }
  void Construct(void* core, Component& parent, Vec2Int slot) override {
    ConstructConcrete(*static_cast<TCoreClass*>(core), dynamic_cast<TView&>(parent), slot);
  }

 protected:
  virtual void ConstructConcrete(TCoreClass& core, TView& parent, Vec2Int slot) = 0;
};

// Where builders put a view. Each also remembers it in the cache of the piece or cell.
namespace detail {
void PlaceOnContainer(Component& view, ChipViewContainer& chip);
void PlaceBesideContainer(Component& view, ChipViewContainer& chip);
void PlaceOnSlot(Component& view, Match3SlotView& slot);
}  // namespace detail
template <class T>
T& PlaceOnContainer(T& view, ChipViewContainer& chip) {  // moves and turns with all that is seen of the piece
  return detail::PlaceOnContainer(view, chip), view;
}
template <class T>
T& PlaceBesideContainer(T& view, ChipViewContainer& chip) {  // follows the piece, but not its little movements
  return detail::PlaceBesideContainer(view, chip), view;
}
template <class T>
T& PlaceOnSlot(T& view, Match3SlotView& slot) {
  return detail::PlaceOnSlot(view, slot), view;
}

// Knows which views show what. Only exact classes count: what has no builder of its own shows nothing.
class ViewFactory {
 public:
  explicit ViewFactory(IAnimatableView& view);  // with the builders of all pieces and goals

  template <class TCore>
  bool CanConstructForCoreClass(const TCore& core) const {
    return builders.contains(typeid(core));
  }
  template <class TCore>
  void Construct(TCore& core, Component& parent, Vec2Int slot = {}) {
    Construct(typeid(core), const_cast<void*>(dynamic_cast<const void*>(&core)), parent, slot);
  }

 private:
  void Register(std::unique_ptr<ViewBuilderBase> builder);
  void Construct(std::type_index type, void* core, Component& parent, Vec2Int slot);

  IAnimatableView& view;
  std::unordered_map<std::type_index, std::vector<std::unique_ptr<ViewBuilderBase>>> builders;
};

}  // namespace lumora
