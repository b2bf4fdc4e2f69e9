#include "puzzle/animations/endings.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/popups.h"
#include "puzzle/animations/goals.h"
#include "puzzle/view/level_end.h"

namespace lumora {

using puzzle::GameBoardCollectableTarget;

// --- popups

void LevelPopups::Inject(Injector& needs) {
  needs.Optional(popupViewManager);
  needs.Optional(assetsManagerAsync);
  needs.Optional(level);
}

template <class Entity>
void LevelPopups::Open(const char* popupId, std::shared_ptr<Entity> entity, std::function<void()> onClosed) const {
  if (!popupViewManager) return;
  if constexpr (std::derived_from<Entity, BaseGameLevelViewEntity>) entity->LevelConfigEntity = level;
  popupViewManager->OpenPopup({.PopupId = popupId,
                               .Data = std::move(entity),
                               .OpenBehaviour = OpenBehaviour::Queue,
                               .BundlesManagerAsync = assetsManagerAsync,
                               .OnClosed = [onClosed = std::move(onClosed)](BasePopup&) { Call(onClosed); }});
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
  const auto offer = outOfMovesRepository ? outOfMovesRepository->Get() : nullptr;
  if (!popups.CanOpen()) return;
  const auto entity = std::make_shared<ZudaDerOutOfMovesPopupViewEntity>();
  entity->Target = end.goals;
  if (offer) {
    entity->CrystalsAmount = offer->CrystalsToDispose;
    entity->MovesToAdd = offer->MovesToAdd;
  }
  popups.Open("OOMPopup", entity, [=, this, &world] {
    auto* scene = world.First<IZudaDerEventsHandler>();
    if (!scene) return;
    OnZudaDerAnimationViewResultSignal signal{TypeName<PlayEndGamePopup>(), {}};
    if (entity->WasBough) return scene->InvokeBuyMoves(signal);
    signal.Callback = [=, this] { Lose(end); };
    scene->InvokeLoose(signal);
  });
}

void PlayEndGamePopup::Lose(const End& end) const {
  const auto entity = std::make_shared<ZudaDerLosePopupViewEntity>();
  entity->MovesAvailable = end.movesAvailable;
  entity->MovesTaken = end.movesTaken;
  entity->AverageFPS = end.frames ? end.frames->AvgFPS() : -1;
  entity->MinimalFPS = end.frames ? end.frames->MinFPS() : -1;
  popups.Open("LosePopup", entity);
}

// --- victory

void PlayVictoryAnimation::Inject(Injector& needs) {
  popups.Inject(needs);
  needs.Optional(signalBus);
}

void PlayVictoryAnimation::Play(const puzzle::VictoryAnimationResult& result, const Cue& cue) {
  World& world = cue.view.GetWorld();
  world.routines.Run([this, &view = cue.view, result] { return Start(view, result); });
}

// Pieces may still be on their way to the goals.
Routine PlayVictoryAnimation::Start(const IAnimatableView& view, puzzle::VictoryAnimationResult result) {
  World& world = view.GetWorld();
  const Ref field = view.FieldLayer();
  const auto isAwaited = [&](const std::shared_ptr<puzzle::QuestTargetBase>& goal) {
    const auto* target = dynamic_cast<const GameBoardCollectableTarget*>(goal.get());
    const IScoreItem* item = target ? FindGoal(view, target) : nullptr;
    return item && item->GetCountPreparedItems() > 0;
  };
  const double begun = world.clock.now;
  for (bool waits = true; waits; co_await NextFrame()) {
    if (!field) co_return;
    constexpr int FramesBetweenLooks = 5;
    waits = world.clock.frame % FramesBetweenLooks != 0 || std::ranges::any_of(result.QuestTargets, isAwaited);
    if (waits && world.clock.now - begun >= waitTime) {
      ZemblaLogger::LogError("PlayVictoryAnimation: wait to long!");
      waits = false;
    }
  }
  co_await Seconds(Pause);
  if (field && signalBus)
    signalBus->Fire(OnZudaDerAnimationViewResultSignal{TypeName<PlayVictoryAnimation>(),
                                                       [=, this, &world] { ShowWin(world, result); }});
}

void PlayVictoryAnimation::ShowWin(World& world, const puzzle::VictoryAnimationResult& result) const {
  const auto entity = std::make_shared<ZudaDerWinPopupViewEntity>();
  entity->MovesAvailable = result.MovesAvailable;
  entity->MovesTaken = result.MovesTaken;
  if (FPSCounter* frames = world.First<FPSCounter>()) {
    frames->StopFPSCounter();
    entity->AverageFPS = frames->AvgFPS();
    entity->MinimumFPS = frames->MinFPS();
  }
  popups.Open("WinPopup", entity);
}

// --- stuck

void PlayLosePopup::Play(const puzzle::LoseGameResult&, const Cue&) {
  popups.Open("LosePopup", std::make_shared<ZudaDerLosePopupViewEntity>());
}

}  // namespace lumora
