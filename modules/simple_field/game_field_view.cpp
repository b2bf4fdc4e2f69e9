#include "modules/simple_field/game_field_view.h"

#include <algorithm>

#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/widgets/controls.h"
#include "framework/module_frame/bindings.h"
#include "framework/progress/complete_level.h"
#include "modules/simple_field/game_field_popups.h"

namespace lumora {

// --- cells

void GameCellComponent::Created() {
  Keep(Owner().Get<Button>()->onClick.On([this] { Call(OnTap, gameFieldEntity); }));
}

void GameCellComponent::Set(const GameFieldCellEntity& entity) {
  gameFieldEntity = entity;
  Owner().InChildren<Text>(Include::Inactive)->text = std::to_string(entity.Value);
}

GameCellComponent::Pool::Pool(std::shared_ptr<Container> container, std::shared_ptr<Template> cell, Object& group,
                              int cellsAtStart)
    : container(std::move(container)), cellTemplate(std::move(cell)), group(group) {
  group.SetActive(false);
  for (int made = 0; made < cellsAtStart; ++made) Make();
}

GameCellComponent& GameCellComponent::Pool::Make() {
  return *Instantiate(*container, *cellTemplate, group.Get()).Get<GameCellComponent>();
}

GameCellComponent& GameCellComponent::Pool::Spawn() {
  GameCellComponent& cell = group->ChildCount() > 0 ? *group->Child(0).Get<GameCellComponent>() : Make();
  cell.Owner().SetParent(group->Parent());
  return cell;
}

void GameCellComponent::Pool::Despawn(GameCellComponent& cell) {
  cell.OnTap = nullptr;
  cell.Owner().SetParent(group.Get());
}

// --- the field

void GameFieldComponent::Describe(Fields& fields) {
  fields("verticalPanel", verticalPanel);
  fields("horizontalPanelTemplate", horizontalPanelTemplate);
}

void GameFieldComponent::Inject(Injector& needs) {
  needs(gameCellPool);
  needs(container);
}

void GameFieldComponent::SetupField(const GameFieldEntity& field) {
  cells.clear();
  const Vec2 last = field.Size();
  for (float x = 0; x <= last.x; ++x) {
    Object& row = Instantiate(*container, *horizontalPanelTemplate, verticalPanel.Get());
    for (float y = 0; y <= last.y; ++y) {
      const auto entity = std::ranges::find(field.Cells, Vec2{x, y}, &GameFieldCellEntity::Position);
      if (entity == field.Cells.end()) continue;
      GameCellComponent& cell = gameCellPool->Spawn();
      cell.Set(*entity);
      cell.Owner().SetParent(&row);
      cells.emplace_back(cell);
    }
  }
  if (auto* fitter = verticalPanel->Get<AspectFitter>()) fitter->aspect = (last.y + 1) / (last.x + 1);
}

// --- the level

void GameLevelViewManager::Describe(Fields& fields) {
  fields("gameField", gameField);
  fields("turnsLeft", turnsLeft);
  fields("targetLeft", targetLeft);
}

void GameLevelViewManager::Inject(Injector& needs) {
  popups.Inject(needs);
  needs(levelManager);
  needs(signalBus);
  needs(gameFieldGenerator);
  needs(turnsController);
  needs(targetsController);
  needs(level);
}

void GameLevelViewManager::Created() {
  gameField->SetupField(gameFieldGenerator->Generate(level->Config()));
  for (const auto& cell : gameField->CellComponents())
    cell->OnTap = [this](const GameFieldCellEntity& tapped) { OnCellTap(tapped); };
  ShowNumbers();
}

void GameLevelViewManager::ShowNumbers() {
  turnsLeft->text = std::to_string(level->CurrentTurns);
  targetLeft->text = std::to_string(level->CurrentTarget);
}

void GameLevelViewManager::OnCellTap(const GameFieldCellEntity& cell) {
  if (hasEnded) return;
  if (level->CurrentTurns > 0 && level->CurrentTarget > 0) {
    turnsController->DecreaseTurns(*level);
    targetsController->DecreaseTarget(*level, cell.Value);
    ShowNumbers();
  }
  hasEnded = level->WasCompleted() || level->WasFailed();
  if (hasEnded) level->WasCompleted() ? Win() : Lose();
}

void GameLevelViewManager::Win() {
  const bool wasBefore = levelManager->WasCompletedBefore(level->LevelConfigEntity);
  const Level& completed = level->LevelConfigEntity;
  const Items won = CompleteLevel(*levelManager, *signalBus, {completed->levelId.Index, completed});
  popups.Open<LevelCompletedPopupView>({level, wasBefore, won}, {.OpenBehaviour = OpenBehaviour::Queue});
}

void GameLevelViewManager::Lose() {
  levelManager->FailLevel(level->LevelConfigEntity);
  popups.Open<LevelFailedPopupView>(*level, {.OpenBehaviour = OpenBehaviour::Queue});
}

// --- the scene's services

void GameFieldSceneInstaller::InstallBindings(Container& scene) {
  scene.Bind<TurnsController>().ToSelf();
  scene.Bind<TargetsController>().ToSelf();
  LoadFrom(scene, GameFieldBundle);
}

void GameFieldPoolInstaller::Describe(Fields& fields) { fields("gameCellTemplate", gameCellTemplate); }

void GameFieldPoolInstaller::InstallBindings(Container& scene) {
  constexpr int CellsAtStart = 10;
  Object& group = GetWorld().Create("GameCellsPool", &Owner());
  scene.Bind<GameCellComponent::Pool>().Instance(
      std::make_shared<GameCellComponent::Pool>(scene.Unowned(), gameCellTemplate, group, CellsAtStart));
}

}  // namespace lumora
