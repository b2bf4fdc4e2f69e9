#include "puzzle/pieces/magic/torch.h"

#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void TorchView::OnRemoveFromPool() {
  Owner().SetLocalScale({1, 1, 1});
  AnimatedViewOf::OnRemoveFromPool();
  PlayIdle();
}

void TorchView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Triggers({"turnOn"}).States({"TurnedOff"});
}

void LightTorchAnimation::Play(const puzzle::LightTorchResult& result, const Cue& cue) {
  cue.Insert(cue.Wait(0.75).OnStart([torch = cue.ViewAt<TorchView>(result.SlotPos)] {
    if (torch) torch->PlayFire();
  }));
}

namespace {

struct TorchBuilder : ViewBuilderGeneric<puzzle::TorchComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::TorchComponent&, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = GetFromPool<TorchView>(TorchView::POOL_KEY)) PlaceOnContainer(*view, chip).PlayIdle();
  }
};

}  // namespace

void AddTorch(Piece& piece) {
  piece.Views<TorchView>();
  piece.Templates("Game/Torch", {"Torch"});
  piece.Builder<TorchBuilder>();
  piece.Goal<puzzle::TorchCollectedTarget>("Torch");
  piece.Animations<LightTorchAnimation>();
}

}  // namespace lumora
