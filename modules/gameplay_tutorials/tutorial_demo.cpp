#include "modules/gameplay_tutorials/tutorial_demo.h"

#include "base/log.h"
#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/signals.h"
#include "framework/silent_audio.h"
#include "puzzle/core/turn/end_game.h"
#include "puzzle/pieces/animation_factory.h"
#include "puzzle/view/board/field_view.h"
#include "puzzle/view/level_end.h"
#include "puzzle/view/match3_controller.h"
#include "puzzle/view/pool/initialize_pool_helper.h"
#include "puzzle/view/pool/view_pool.h"

namespace lumora {
namespace {

constexpr int DemoPixelsHigh = 300;
constexpr float DemoCellSize = 0.8f;  // the stage's field is scaled to it
constexpr float DemoMargin = 1.025f;

// All but those that end a level: they would open the real one's popups.
class DemoAnimations final : public IAnimationFactory {
 public:
  void Inject(Injector& needs) override { all.Inject(needs); }
  BaseAnimation* Create(const puzzle::ViewResult& result) override {
    using namespace puzzle;
    const bool ends = result.As<VictoryAnimationResult>() || result.As<EndGamePopupViewResult>() ||
                      result.As<LoseGameResult>() || result.As<DownscaleFieldViewResult>();
    return ends ? nullptr : all.Create(result);
  }

 private:
  AnimationFactory all;
};

std::shared_ptr<Container> DemoContainer(Container& parent, const std::shared_ptr<puzzle::Match3Level>& level) {
  const auto container = parent.Child();
  container->Bind<puzzle::Match3Level>().Instance(level);
  container->Bind<IAudioManager>().Instance(std::make_shared<SilentAudio>());
  const auto signals = std::make_shared<SignalBus>();
  DeclareContractSignals(*signals);
  container->Bind<SignalBus>().Instance(signals);

  const auto config = std::make_shared<ZudaDerLevelConfigEntity>();
  config->Match3Level = level;
  container->Bind<ZudaDerLevelConfigEntity>().Instance(config);

  InitializePoolHelper::PoolOverrides overrides;
  overrides.AddOverride("Game/Bonuses/Bomb_View", "Game/Tutorial/Bomb_View_WithoutRefraction");
  overrides.AddOverride("SlotZudaDer", "Game/Tutorial/SlotZudaDer_ForTutorial");
  container->Bind<InitializePoolHelper::PoolOverrides>().Value(overrides);
  return container;
}

}  // namespace

void TutorialHandView::Describe(Fields& fields) { fields("animator", animator); }

void TutorialHandView::Show() {
  if (!std::exchange(isVisible, true)) animator->SetTrigger("fadeIn");
}
void TutorialHandView::Hide() {
  if (std::exchange(isVisible, false)) animator->SetTrigger("fadeOut");
}
void TutorialHandView::Click() { animator->SetTrigger("click"); }

void TutorialDemo::Describe(Fields& fields) {
  fields("fieldView", fieldView);
  fields("innerCamera", innerCamera);
  fields("handView", handView);
  fields("pool", pool);
  fields("puzzleCoreController_template", puzzleCoreController_template);
}

TutorialDemo& TutorialDemo::Begin(Container& parent, const Template& stage, std::shared_ptr<puzzle::Match3Level> level,
                                  puzzle::Actions actions) {
  const auto container = DemoContainer(parent, level);
  TutorialDemo& demo = *Instantiate(*container, stage).Get<TutorialDemo>();
  demo.container = container;
  demo.fieldLevel = std::move(level);
  demo.actions = std::move(actions);
  demo.CreateRenderTexture();
  demo.Run([&demo] { return demo.StartTutorialLoop(); });
  return demo;
}

const std::shared_ptr<Texture>& TutorialDemo::Picture() const { return innerCamera->target; }

void TutorialDemo::CreateRenderTexture() {
  const auto width = static_cast<float>(fieldLevel->Width()), height = static_cast<float>(fieldLevel->Height());
  innerCamera->target = std::make_shared<Texture>(static_cast<int>(width / height * DemoPixelsHigh), DemoPixelsHigh,
                                                  Pixel::Of(innerCamera->background));
  innerCamera->target->shrinks = false;
  innerCamera->orthographicSize = height * 0.5f * DemoMargin * DemoCellSize;
}

Routine TutorialDemo::StartTutorialLoop() {
  co_await NextFrame();  // its popup has enough to do in this one
  try {
    container->Make<InitializePoolHelper>()->Init(*pool, *fieldLevel, 1);
    for (; isPlayingTutorial; ++passes) co_await PlayPass();
  } catch (const std::exception& error) {
    log::Exception(error);
  }
  co_await Seconds(1);
  GetWorld().Destroy(Owner());
}

Match3Controller& TutorialDemo::StartBoard() {
  board = container->Child();
  board->Bind<IAnimationFactory>().To<DemoAnimations>().Single();
  board->Bind<IMatch3FieldMediator>().To<Match3FieldMediator>().Single();
  auto& controller = *Instantiate(*board, *puzzleCoreController_template, &Owner()).Get<Match3Controller>();
  controller.SetEnabled(false);  // it neither starts by itself nor looks for the player's taps
  controller.isDemo = true;
  controller.shouldInitializePoolOnStart = false;
  controller.boardParent = fieldView;
  controller.cam = innerCamera;
  controller.behaviourPool = pool;
  controller.StartController();
  return controller;
}

Routine TutorialDemo::PlayPass() {
  Match3Controller& controller = StartBoard();
  const auto isAtRest = [&controller] { return !controller.CoreIsBusy(); };
  co_await Seconds(1);
  for (size_t i = 0; i < actions.size() && isPlayingTutorial; ++i) {
    co_await Done(isAtRest);
    if (const auto* tap = dynamic_cast<puzzle::ChipClickAction*>(actions[i].get())) {
      const Vec3 cell =
          dynamic_cast<IAnimatableView&>(*controller.FieldMediator()).SlotPositionToWorldPosition(tap->Coord);
      handView->Show();
      tween::Move(handView->Owner(), cell, 0.9).OnComplete([hand = handView] { hand->Click(); });
    }
    co_await Seconds(1);
    controller.ApplyAction(actions[i]);
  }
  handView->Hide();
  co_await Done(isAtRest);
  GetWorld().DestroyNow(controller.Owner());
  board->Dispose();
}

// Its parent would keep it for as long as the game runs.
void TutorialDemo::Destroyed() {
  if (container) container->Dispose();
}

}  // namespace lumora
