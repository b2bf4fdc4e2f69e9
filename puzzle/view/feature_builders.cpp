#include "puzzle/core/board/colour.h"
#include "puzzle/features/all.h"
#include "puzzle/view/chest_view.h"
#include "puzzle/view/feature_views.h"
#include "puzzle/view/jar_view.h"
#include "puzzle/view/magic_views.h"
#include "puzzle/view/plant_views.h"
#include "puzzle/view/slot_view.h"
#include "puzzle/view/view_factory.h"

// The views of special pieces and cells.
namespace lumora {
namespace {

// A piece or a cell with a single view, which needs nothing but its place.
template <class TComponent, class TView>
struct PlainPieceBuilder : ViewBuilderGeneric<TComponent, ChipViewContainer> {
  void ConstructConcrete(TComponent&, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = this->template GetFromPool<TView>(TView::POOL_KEY)) PlaceOnContainer(*view, chip);
  }
};
template <class TComponent, class TView>
struct PlainSlotBuilder : ViewBuilderGeneric<TComponent, Match3SlotView> {
  void ConstructConcrete(TComponent&, Match3SlotView& slot, Vec2Int) override {
    if (auto* view = this->template GetFromPool<TView>(TView::POOL_KEY)) PlaceOnSlot(*view, slot);
  }
};

struct MultiplierPieceBuilder : ViewBuilderGeneric<puzzle::MultiplierComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::MultiplierComponent& piece, ChipViewContainer& chip, Vec2Int) override {
    auto* view = GetFromPool<MultiplierChipView>(MultiplierChipView::POOL_KEY);
    if (!view) return;
    view->ShowWalls(piece.LeftWallActive, piece.TopWallActive, piece.RightWallActive, piece.BottomWallActive);
    PlaceOnContainer(*view, chip);
  }
};

struct ChestPieceBuilder : ViewBuilderGeneric<puzzle::ChestComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::ChestComponent& chest, ChipViewContainer& chip, Vec2Int slot) override {
    if (auto* view = GetFromPool<ChestChipView>(ChestChipView::POOL_KEY))
      PlaceOnContainer(*view, chip)
          .ConstractTiers(this->view->Pool(), chest.CurrentStrength(), this->view->FieldSize().Y, slot);
  }
};

struct BuriedCrystalBuilder : ViewBuilderGeneric<puzzle::BuriedCrystalComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::BuriedCrystalComponent&, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = GetFromPool<BuriedCrystalView>(BuriedCrystalView::POOL_KEY))
      PlaceOnContainer(*view, chip).StandOn(chip);
  }
};

// --- jars

template <class TReactor>
struct JarBuilder : ViewBuilderGeneric<TReactor, ChipViewContainer> {
  explicit JarBuilder(const char* poolKey) : poolKey(poolKey) {}
  void ConstructConcrete(TReactor& reactor, ChipViewContainer& chip, Vec2Int) override {
    auto* view = this->template GetFromPool<RainbowJarChipView>(poolKey);
    const auto* jar = reactor.Chip()->template GetComponent<puzzle::CommonJarComponent>();
    if (view) PlaceOnContainer(*view, chip).SetScore(jar ? jar->Score : 0);
  }
  const char* const poolKey;
};

// --- plants

struct FlowerBedPieceBuilder : ViewBuilderGeneric<puzzle::FlowerBedComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::FlowerBedComponent& bed, ChipViewContainer& chip, Vec2Int) override {
    if (auto* flower = GetFromPool<FlowerView>(FlowerView::POOL_KEY)) PlaceBesideContainer(*flower, chip);
    if (!bed.HasBee) return;
    if (auto* bee = GetFromPool<FlowerBeeView>(FlowerBeeView::POOL_KEY)) PlaceBesideContainer(*bee, chip);
  }
};

struct SproutChipBuilder : ViewBuilderGeneric<puzzle::SproutComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::SproutComponent& sprout, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = GetFromPool<SproutChipView>(SproutChipView::Key(sprout.IsEnchanted)))
      PlaceOnContainer(*view, chip);
  }
};

// --- stones and balls

struct TorchBuilder : ViewBuilderGeneric<puzzle::TorchComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::TorchComponent&, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = GetFromPool<TorchView>(TorchView::POOL_KEY)) PlaceOnContainer(*view, chip).PlayIdle();
  }
};

struct RunestoneBuilder : ViewBuilderGeneric<puzzle::RunestoneComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::RunestoneComponent& stone, ChipViewContainer& chip, Vec2Int) override {
    const bool isPurple = stone.MatchingType == puzzle::ChipMatching::Purple;
    if (!isPurple && stone.MatchingType != puzzle::ChipMatching::Orange) return;
    auto* view =
        GetFromPool<RunestoneView>(RunestoneView::Key(isPurple ? RunestoneType::Purple : RunestoneType::Orange));
    if (!view) return;
    view->behaviourPool = this->view->Pool();
    PlaceOnContainer(*view, chip).SetStage(stone.Stage);
  }
};

struct CrystalBallBuilder : ViewBuilderGeneric<puzzle::CrystalBallComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::CrystalBallComponent& ball, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = GetFromPool<CrystalBallView>(CrystalBallView::POOL_KEY))
      PlaceOnContainer(*view, chip).SetStage(ball.Stage);
  }
};

// --- presents

struct DropPieceBuilder : ViewBuilderGeneric<puzzle::DropPieceComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::DropPieceComponent& piece, ChipViewContainer& chip, Vec2Int) override {
    auto* view = GetFromPool<DropPieceView>(EnumNames<DropPieceView::DropPieceType>[static_cast<size_t>(piece.Type)]);
    if (!view) return;
    view->SetSpriteIndex(RarestSprite(view->TotalSprites()));
    PlaceOnContainer(*view, chip);
  }
  // The one that the board shows least; of several the first.
  int RarestSprite(int total) const {
    std::vector<int> counts(static_cast<size_t>(std::max(total, 1)));
    const Vec2Int size = view->FieldSize();
    for (int x = 0; x < size.X; ++x)
      for (int y = 0; y < size.Y; ++y) {
        const Match3SlotView* slot = view->GetSlotViewByCoord(x, y);
        const auto* other = slot && slot->Chip ? slot->Chip->ViewCache.GetView<DropPieceView>() : nullptr;
        if (other) ++counts[static_cast<size_t>(other->SpriteIndex()) % counts.size()];
      }
    return static_cast<int>(std::ranges::min_element(counts) - counts.begin());
  }
};

}  // namespace

void AddFeatureBuilders(ViewFactory& factory) {
  using namespace puzzle;
  factory.Add<MultiplierPieceBuilder>();
  factory.Add<PlainPieceBuilder<DragonComponent, DragonView>>();
  factory.Add<JarBuilder<RainbowJarReactorComponent>>("RainbowJarChipView");
  factory.Add<JarBuilder<HoneyJarReactorComponent>>("HoneyJarChipView");
  factory.Add<PlainSlotBuilder<NetComponent, Net>>();
  factory.Add<ChestPieceBuilder>();
  factory.Add<BuriedCrystalBuilder>();
  factory.Add<PlainSlotBuilder<MagicCarpetComponent, MagicCarpetView>>();
  factory.Add<FlowerBedPieceBuilder>();
  factory.Add<TorchBuilder>();
  factory.Add<PlainSlotBuilder<BeanPlotComponent, BeanPlotView>>();
  factory.Add<SproutChipBuilder>();
  factory.Add<PlainPieceBuilder<MobileBlockerComponent, TicketBlockerChipView>>();
  factory.Add<PlainPieceBuilder<RadioComponent, RadioChipView>>();
  factory.Add<PlainPieceBuilder<BushComponent, BushView>>();
  factory.Add<PlainSlotBuilder<WishingWellComponent, WishingWellView>>();
  factory.Add<RunestoneBuilder>();
  factory.Add<CrystalBallBuilder>();
  factory.Add<PlainPieceBuilder<MagicMirrorComponent, MagicMirrorView>>();
  factory.Add<PlainSlotBuilder<BubbleComponent, BubbleView>>();
  factory.Add<PlainPieceBuilder<BubbleGeneratorComponent, BubbleGeneratorView>>();
  factory.Add<DropPieceBuilder>();
  factory.Add<PlainPieceBuilder<TicketGeneratorComponent, TicketGeneratorView>>();
  factory.Add<PlainSlotBuilder<DropPieceReceiverComponent, DropPieceReceiverView>>();
}

}  // namespace lumora
