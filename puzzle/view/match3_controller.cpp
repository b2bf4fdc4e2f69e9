#include "puzzle/view/match3_controller.h"

#include "base/log.h"
#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/views.h"
#include "framework/progress/complete_level.h"
#include "framework/scenes/scene_manager.h"
#include "puzzle/core/turn/end_game.h"
#include "puzzle/features/boosters/pre_game_boosters.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/level/document.h"
#include "puzzle/play/game.h"
#include "puzzle/view/board/field_view.h"
#include "puzzle/view/level_end.h"
#include "puzzle/view/level_resources.h"
#include "puzzle/view/panels/hud.h"
#include "puzzle/view/pool/view_pool.h"
#include "puzzle/view/pre_game_boosters.h"
#include "puzzle/view/replays/match3_player.h"
#include "puzzle/view/replays/replay_controller.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

std::string TrueOrFalse(bool flag) { return flag ? "True" : "False"; }

}  // namespace

Match3Controller* Match3Controller::Find(World& world) {
  for (Match3Controller* controller : world.All<Match3Controller>())
    if (!controller->isDemo) return controller;
  return nullptr;
}

void Match3Controller::Describe(Fields& fields) {
  fields("boardParent", boardParent);
  fields("cam", cam);
  fields("maxScale", maxScale);
  fields("fieldBounds", fieldBounds);
  fields("gameBoardUI", gameBoardUI);
  fields("levelLabel", levelLabel);
  fields("behaviourPool", behaviourPool);
  fields("drawDebugInfo", drawDebugInfo);
  fields("shouldInitializePoolOnStart", shouldInitializePoolOnStart);
  fields("shouldCreateOutline", shouldCreateOutline);
  fields("levelTemplate", levelTemplate);
  fields("useCustomSeed", useCustomSeed);
  fields("seed", seed);
  fields("replayRecord", replayRecord);
  fields("replayIndex", replayIndex);
}

void Match3Controller::Inject(Injector& needs) {
  needs.Optional(fieldMediator);
  needs.Optional(injectedLevel);
  needs.Optional(levelConfig);
  needs.Optional(levelManager);
  needs.Optional(signalBus);
  needs.Optional(audioManager);
  needs.Optional(editorPlayer);
  needs.Optional(replayFolder);
  needs.Optional(constants);
  popups.InjectOptional(needs);
  fieldMediatorInitialized = fieldMediator != nullptr;
}

void Match3Controller::SetFieldMediator(std::shared_ptr<IMatch3FieldMediator> mediator) {
  fieldMediator = std::move(mediator);
}

void Match3Controller::Created() {
  core.SetLoger(loger);
  puzzle::AddRules(core);
  core.OnSteppedPass = [this](const puzzle::GameBoardResults& results) { PlayAnimations(&results); };
  replayController = std::make_shared<ReplayController>(
      [this](const auto& action) { OnActionApplied(action); },
      ReplayStorage(replayFolder ? *replayFolder : ReplayFolder::OfDevice(), GetWorld().Use<Assets>()));
  fpsCounter = GetWorld().Create("FPS Counter", &Owner()).Add<FPSCounter>();
  startTime = GetWorld().clock.now;
  ++countControllers;
}

// --- start

void Match3Controller::Start() {
  Run([this] { return StartLevel(); });
}

Routine Match3Controller::StartLevel() {
  co_await NextFrame();
  if (!StartController()) co_return;
  const auto announce = [this] {
    if (std::exchange(startInitializeSuccessfully, true)) return;
    fpsCounter->StartFPSCounter();
    if (signalBus) signalBus->Fire(OnZudaDerLevelInitedSignal{level});
  };
  // A quick player does not wait for it, and who hears that a goal is reached has to know the goals.
  const Subscription firstMove = ActionTaken.On([&announce](const auto&) { announce(); });
  co_await Seconds(1);
  announce();
}

void Match3Controller::SetReplay(int index) {
  replayRecord = true;
  replayIndex = index;
}

std::shared_ptr<puzzle::Match3Level> Match3Controller::ChooseLevel() {
  if (replayRecord && replayController->Any()) {
    log::Guarded([this] { replayController->StartPlaying(replayIndex); });
    if (IsRecordPlaying()) return replayController->CurrentReplay()->LevelToPlay();
    ZemblaLogger::LogError("Replays don't exists");
    return nullptr;
  }
  if (editorPlayer && editorPlayer->IsActive()) {
    if (const auto provider = MatchPatternsProvider::Instance(GetWorld().Use<Assets>()))
      editorPlayer->Level()->MatchPatterns = provider->Patterns();
    return editorPlayer->Level();
  }
  if (injectedLevel) return puzzle::CopyLevel(*injectedLevel);
  const auto builtIn =
      puzzle::GenerateTestLevel(static_cast<size_t>(levelTemplate), useCustomSeed ? std::optional(seed) : std::nullopt);
  if (levelManager) builtIn->LevelNumber = levelManager->GetCurrentLevelIndex();  // for its replay
  return builtIn;
}

void Match3Controller::ChooseSeed() {
  if (IsRecordPlaying()) {
    seed = replayController->CurrentReplay()->Seed;
  } else if (level->UseCustomSeed) {
    seed = level->CustomSeed;
  } else if (!useCustomSeed) {
    constexpr int StepsOfMillisecond = 10'000;
    seed = Device::Current().LocalNow().Split().fraction / StepsOfMillisecond;
  }
}

int Match3Controller::NumberOnLabel() const {
  if (levelConfig && levelConfig->levelId.Index > 0) return levelConfig->levelId.Index;  // as on the button before it
  return levelManager ? levelManager->GetCurrentLevelIndex() : -1;
}

void Match3Controller::TakeConstants() {
  if (constants) core.GameBoard().Constants = *constants;
}

std::shared_ptr<puzzle::Match3Level> Match3Controller::StartController() {
  if (level) return level;
  level = ChooseLevel();
  if (!level) return nullptr;
  ChooseSeed();
  if (!isDemo && !IsRecordPlaying()) replayController->StartRecord(seed, *level);
  if (levelLabel) levelLabel->SetLevelId(NumberOnLabel());
  core.InitCore(level, seed);
  TakeConstants();

  if (!fieldMediator) {
    ZemblaLogger::Log("Should be used injections!");
    fieldMediator = std::make_shared<Match3FieldMediator>();
    fieldMediatorCreated = true;
  }
  fieldMediator->Initialize({.boardParent = *boardParent,
                             .cam = {cam, maxScale},
                             .fieldBounds = fieldBounds.Get(),
                             .gameBoardUI = gameBoardUI.Get(),
                             .behaviourPool = *behaviourPool,
                             .levelInfo = level,
                             .shouldInitializePool = shouldInitializePoolOnStart});
  fieldMediator->InitGrid(shouldCreateOutline);
  actions = fieldMediator->ActionApplied.On([this](const auto& action) { OnActionApplied(action); });
  PlayAnimations(core.Start());
  return level;
}

// --- frames

void Match3Controller::Update() {
  if (!fieldMediator) return;
  fieldMediator->DrawDebugInfo = drawDebugInfo;
  fieldMediator->DoUpdate();
  if (takesCheats) fieldMediator->HandleDestroyChipsInputCheat();
}

void Match3Controller::LateUpdate() {
  if (fieldMediator) fieldMediator->DoLateUpdate();
}

void Match3Controller::Destroyed() {
  if (fieldMediator) {
    fieldMediator->OnDestroy();
  } else {
    ReportMissingFieldMediator();
  }
  --countControllers;
}

void Match3Controller::Quit() {
  if (replayController && replayController->GetState() == ReplayController::State::Recording)
    replayController->SaveCurrentReplay();
  KeepWin();
}

// A phone may end the game at any time from then on.
void Match3Controller::Focus(bool isInFront) {
  if (!isInFront) KeepWin();
}

void Match3Controller::KeepWin() {
  if (wonAhead || !levelManager || !signalBus || !IsBeingWon()) return;
  signalBus->Fire(LockInventoryItemsSignal{{QVInventoryItemsGenerated::Star_Id}});
  wonAhead = CompleteLevel(*levelManager, *signalBus, {level->LevelNumber, levelConfig, -1, -1});
}

void Match3Controller::ReportMissingFieldMediator() const {
  World& world = GetWorld();
  ZemblaLogger::LogError(Compose(
      "Error: FieldMediator is null!\nM3C destroyed after {0} sec;\nFieldMediator initialize: {1};\n"
      "FieldMediator created inside M3C: {2};\nStart initialize successfully: {3};\nApplication is quitting: {4};\n"
      "Count match3controllers in the scene: {5};\nScene manager info: {6}",
      {Json(world.clock.now - startTime).Write(), TrueOrFalse(fieldMediatorInitialized),
       TrueOrFalse(fieldMediatorCreated), TrueOrFalse(startInitializeSuccessfully), TrueOrFalse(world.IsQuitting()),
       std::to_string(countControllers), world.Use<SceneHistory>().GetHistory()}));
}

// --- turns

bool Match3Controller::LevelHasEnded() {
  return core.State() != puzzle::CoreState::NotInited && core.Manager<puzzle::EndGameState>().GameFinished();
}

bool Match3Controller::IsBeingWon() {
  if (LevelHasEnded() || core.State() != puzzle::CoreState::ComputingNotComplete) return false;
  const std::shared_ptr<const Replay> played = replayController->RecordedReplay();
  if (!played) return false;
  puzzle::Game game(played->LevelToPlay(), played->Seed);
  for (const auto& action : played->Actions) game.Do(*action);
  return game.GetOutcome() == puzzle::Outcome::Won;
}

bool Match3Controller::IsRecordPlaying() const {
  return replayController->GetState() == ReplayController::State::Playing;
}

bool Match3Controller::ReplayGoesOn() {
  const puzzle::IAction* next = replayController->NextAction();
  return next && !ComesTooLate(*next);
}

// The popup may be a second away. Moves taken until then would count below 0, and a goal reached with them for nothing.
bool Match3Controller::ComesTooLate(const puzzle::IAction& action) {
  return LevelHasEnded() && !dynamic_cast<const puzzle::AddMovesAction*>(&action);
}

bool Match3Controller::CoreIsBusy() const {
  if (fieldMediator) return core.State() != puzzle::CoreState::WaitForInput || fieldMediator->IsAnimating();
  ZemblaLogger::LogError(
      "Match3Controller :: Field Mediator is null. Core state = " + std::string(ToString(core.State())) +
      "; isApplicationQuitting: " + TrueOrFalse(GetWorld().IsQuitting()));
  return true;
}

void Match3Controller::ApplyAction(std::shared_ptr<puzzle::IAction> action) { OnActionApplied(action); }

void Match3Controller::OnActionApplied(const std::shared_ptr<puzzle::IAction>& action) {
  if (CoreIsBusy()) return;
  if (fieldMediator->ActionsFiltered() && !fieldMediator->ActionCanBeApplied(typeid(*action))) return;
  if (ComesTooLate(*action)) return;
  if (replayController->GetState() == ReplayController::State::Recording) replayController->AddRecordAction(action);
  ActionTaken.Fire(action);
  TakeConstants();
  const puzzle::GameBoardResults* results = core.ProcessAction(*action);
  // What comes of a tap may be heard much later, or never. A hole in the board takes none. The plain PlaySound would
  // leave out a tap that follows quickly.
  if (audioManager && core.State() == puzzle::CoreState::ComputingNotComplete &&
      dynamic_cast<const puzzle::ChipClickAction*>(action.get()))
    audioManager->PlaySound("Chip_Tap", {});
  PlayAnimations(results);
}

void Match3Controller::PlayAnimations(const puzzle::GameBoardResults* results) {
  if (results) fieldMediator->PlayActionResult(*results, [this] { OnAnimationFinished(); });
}

void Match3Controller::OnAnimationFinished() {
  if (core.State() == puzzle::CoreState::ComputingNotComplete) return PlayAnimations(core.ContinueCompute());
  if (ReplayGoesOn()) {
    replayController->PlayNextAction();
  } else if (replayController->NextAction()) {
    ZemblaLogger::LogError("The replay goes on, but its level has ended");
  }
}

// --- boosters before the first move

void Match3Controller::ShowPreGameBoosters(std::vector<std::shared_ptr<BoosterConfigEntity>> configs) {
  const auto apply = [controller = Ref(this)](PregameBoosterPopup& popup) {
    if (controller) controller->ApplyBoosters(popup.GetCheckedPregameBoosters());
  };
  popups.Open<PregameBoosterPopup>(  // its own shade leaves the goals bright
      {std::move(configs)},
      {.HideFader = true, .IsAnswer = true, .OpenBehaviour = OpenBehaviour::Queue, .OnClosed = apply});
}

void Match3Controller::ApplyBoosters(const std::vector<puzzle::PreGameBoosterType>& boosters) {
  const auto all = std::make_shared<puzzle::CombinedAction>();
  for (const puzzle::PreGameBoosterType booster : boosters) {
    using enum puzzle::PreGameBoosterType;
    if (booster == PlusThreeMoves) all->AddAction(std::make_shared<puzzle::PreGamePlus3MovesActivateAction>());
    if (booster == Rocket) all->AddAction(std::make_shared<puzzle::PreGameReplacePieceWithRocket>(1));
    if (booster == Bomb) all->AddAction(std::make_shared<puzzle::PreGameReplacePieceWithBomb>(1));
    if (booster == Lightbulb) all->AddAction(std::make_shared<puzzle::PreGameReplacePieceWithLightBulb>(1));
  }
  Run([this, all]() -> Routine {
    co_await Until([this] { return !CoreIsBusy(); });
    OnActionApplied(all);
  });
}

}  // namespace lumora
