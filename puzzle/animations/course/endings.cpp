#include "puzzle/animations/course/endings.h"

#include <algorithm>
#include <cmath>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "engine/widgets/pointer.h"
#include "framework/progress/complete_level.h"
#include "puzzle/animations/goals/goals.h"
#include "puzzle/core/board/level.h"
#include "puzzle/view/match3_controller.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

using puzzle::GameBoardCollectableTarget;

// --- popups

void LevelPopups::Inject(Injector& needs) {
  opener.InjectOptional(needs);
  needs.Optional(level);
}

template <class View>
void LevelPopups::Open(typename View::DataType entity, std::function<void(View&)> onClosed) const {
  if constexpr (std::derived_from<typename View::DataType, BaseGameLevelViewEntity>) entity.LevelConfigEntity = level;
  opener.Open<View>(std::move(entity), {.OpenBehaviour = OpenBehaviour::Queue, .OnClosed = std::move(onClosed)});
}

// --- out of moves

void PlayEndGamePopup::Inject(Injector& needs) {
  popups.Inject(needs);
  needs.Optional(levelManager);
  needs.Optional(outOfMovesRepository);
  needs.Optional(signalBus);
}

void PlayEndGamePopup::Play(const puzzle::EndGamePopupViewResult& result, const Cue& cue) {
  End end = {.movesAvailable = result.MovesAvailable,
             .movesTaken = result.MovesTaken,
             .goals = {},
             .frames = cue.view.GetWorld().First<FPSCounter>()};
  for (const auto& goal : result.QuestTargets)
    if (const auto* target = dynamic_cast<const GameBoardCollectableTarget*>(goal.get())) end.goals.push_back(target);
  if (end.frames) end.frames->StopFPSCounter();

  cue.Insert([this, end = std::move(end), &world = cue.view.GetWorld()] {
    if (signalBus)
      signalBus->Fire(OnZudaDerAnimationViewResultSignal{TypeName<PlayEndGamePopup>(),
                                                         [=, this, &world] { OfferMoves(end, world); }});
  });
}

void PlayEndGamePopup::OfferMoves(const End& end, World& world) const {
  if (!popups.level) {
    const Level current = levelManager ? levelManager->GetCurrentLevel() : nullptr;
    ZemblaLogger::LogError(
        "[PlayEndGamePopup] level is null.\nlevel manager is initialized: {0}current level from levelManager: {1}\n",
        {levelManager ? "true" : "false", current ? std::to_string(current->levelId.Index) : ""});
  }
  if (levelManager) levelManager->FailLevel(popups.level);
  const auto goOn = [=, this, scene = Ref(world.First<IZudaDerEventsHandler>()), &world](bool wasBought) {
    if (!scene) return;
    OnZudaDerAnimationViewResultSignal signal{TypeName<PlayEndGamePopup>(), {}};
    if (wasBought) return scene->InvokeBuyMoves(signal);
    signal.Callback = world.Use<Ui>().Later([=, this] { Lose(end); });
    scene->InvokeLoose(signal);
  };
  const auto offer = outOfMovesRepository ? outOfMovesRepository->Get() : nullptr;
  if (!offer || offer->MovesToAdd < 1) return goOn(false);  // who bought no moves could neither play on nor leave
  ZudaDerOutOfMovesPopupViewEntity entity;
  entity.Target = end.goals;
  entity.CrystalsAmount = offer->CrystalsToDispose;
  entity.MovesToAdd = offer->MovesToAdd;
  popups.Open<OutOfMovesPopup>(entity, [=](OutOfMovesPopup& popup) { goOn(popup.Data().WasBough); });
}

void PlayEndGamePopup::Lose(const End& end) const {
  ZudaDerLosePopupViewEntity entity;
  entity.MovesAvailable = end.movesAvailable;
  entity.MovesTaken = end.movesTaken;
  entity.AverageFPS = end.frames ? end.frames->AvgFPS() : -1;
  entity.MinimalFPS = end.frames ? end.frames->MinFPS() : -1;
  popups.Open<LosePopup>(entity);
}

// --- victory

// The pieces that are left leap for joy, twice, in a wave from one corner to the other.
static void Rejoice(const IAnimatableView& view) {
  for (int x = 0; x < view.FieldSize().X; ++x)
    for (int y = 0; y < view.FieldSize().Y; ++y) {
      const Match3SlotView* const slot = view.GetSlotViewByCoord(x, y);
      if (!slot || !slot->Chip) continue;
      slot->Chip->Straighten();  // it may just bounce
      Object& piece = slot->Chip->Container();
      const auto leap = [&piece, home = piece.LocalPosition()](float share) {
        const float up = std::abs(std::sin(share * 360 * DegreesToRadians)) * (1 - share / 2);
        piece.SetLocalPosition(home + Vec3(0, up * 0.42f));
        piece.SetLocalScale({1 - up * 0.1f, 1 + up * 0.15f, 1});
      };
      const Tween tween = view.GetWorld().Use<Tweens>().Make(0.62, &piece, [leap] { return leap; });
      tween.With(Ease::Linear).After((x + y) * 0.035);
    }
}

void PlayVictoryAnimation::Inject(Injector& needs) {
  popups.Inject(needs);
  needs.Optional(levelManager);
  needs.Optional(signalBus);
  if (!signalBus) return;
  leaving = signalBus->On<OnLoadingStartedSignal>(
      [this](auto&) { signalBus->Fire(UnlockInventoryItemSignal{QVInventoryItemsGenerated::Star_Id}); });
}

void PlayVictoryAnimation::Play(const puzzle::VictoryAnimationResult& result, const Cue& cue) {
  Rejoice(cue.view);
  Match3Controller::Find(cue.view.GetWorld())->Run([this, &view = cue.view, result] { return Start(view, result); });
}

// Pieces may still be on their way to the goals.
Routine PlayVictoryAnimation::Start(const IAnimatableView& view, puzzle::VictoryAnimationResult result) {
  World& world = view.GetWorld();
  const ZudaDerWinPopupViewEntity won = Win(world, result);
  const auto isAwaited = [&](const std::shared_ptr<puzzle::QuestTargetBase>& goal) {
    const auto* target = dynamic_cast<const GameBoardCollectableTarget*>(goal.get());
    const IScoreItem* item = target ? FindGoal(view, target) : nullptr;
    return item && item->GetCountPreparedItems() > 0;
  };
  const double begun = world.clock.now;
  for (bool waits = true; waits; co_await NextFrame()) {
    constexpr int FramesBetweenLooks = 5;
    waits = world.clock.frame % FramesBetweenLooks != 0 || std::ranges::any_of(result.QuestTargets, isAwaited);
    if (waits && world.clock.now - begun >= waitTime) {
      ZemblaLogger::LogError("PlayVictoryAnimation: wait to long!");
      waits = false;
    }
  }
  co_await Seconds(Pause);
  if (signalBus)
    signalBus->Fire(OnZudaDerAnimationViewResultSignal{TypeName<PlayVictoryAnimation>(),
                                                       [=, this] { popups.Open<WinPopup>(won); }});
}

ZudaDerWinPopupViewEntity PlayVictoryAnimation::Win(World& world, const puzzle::VictoryAnimationResult& result) {
  ZudaDerWinPopupViewEntity entity;
  entity.MovesAvailable = result.MovesAvailable;
  entity.MovesTaken = result.MovesTaken;
  if (FPSCounter* frames = world.First<FPSCounter>()) {
    frames->StopFPSCounter();
    entity.AverageFPS = frames->AvgFPS();
    entity.MinimumFPS = frames->MinFPS();
  }
  if (!levelManager || !signalBus) return entity;
  signalBus->Fire(LockInventoryItemsSignal{{QVInventoryItemsGenerated::Star_Id}});
  if (const auto& wonAhead = Match3Controller::Find(world)->WonAhead()) {
    entity.Won = *wonAhead;
    return entity;
  }
  const auto& level = popups.level;
  entity.Won = CompleteLevel(*levelManager, *signalBus,
                             {level ? level->Match3Level->LevelNumber : 0, level, static_cast<float>(entity.MinimumFPS),
                              static_cast<float>(entity.AverageFPS)});
  return entity;
}

// --- stuck

void PlayLosePopup::Play(const puzzle::LoseGameResult&, const Cue&) { popups.Open<LosePopup>({}); }

}  // namespace lumora
