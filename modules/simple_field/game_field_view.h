#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/objects/scenes.h"
#include "engine/widgets/text.h"
#include "framework/popups/popup.h"
#include "modules/simple_field/game_field.h"

// The simple game on the screen: the components of "GameScene".
namespace lumora {

class Template;

inline constexpr const char* GameFieldBundle = "gamefield_module";

// A button that shows its number.
class GameCellComponent final : public Component {
 public:
  class Pool;

  std::function<void(const GameFieldCellEntity&)> OnTap;

  void Set(const GameFieldCellEntity& entity);
  const GameFieldCellEntity& Entity() const { return gameFieldEntity; }

  void Describe(Fields&) override {}
  void Created() override;

 private:
  GameFieldCellEntity gameFieldEntity;
};

class GameCellComponent::Pool {
 public:
  Pool(std::shared_ptr<Container> container, std::shared_ptr<Template> cell, Object& group, int cellsAtStart);
  GameCellComponent& Spawn();
  void Despawn(GameCellComponent& cell);

 private:
  GameCellComponent& Make();

  std::shared_ptr<Container> container;
  std::shared_ptr<Template> cellTemplate;
  Ref<Object> group;  // inactive, with the spare cells below it
};

// The cells of a field: a row for each x.
class GameFieldComponent final : public Component {
 public:
  void SetupField(const GameFieldEntity& field);
  const std::vector<Ref<GameCellComponent>>& CellComponents() const { return cells; }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  Ref<Object> verticalPanel;  // an AspectFitter on it keeps the cells square
  std::shared_ptr<Template> horizontalPanelTemplate;
  std::shared_ptr<GameCellComponent::Pool> gameCellPool;
  std::shared_ptr<Container> container;
  std::vector<Ref<GameCellComponent>> cells;
};

// Plays the level that is bound for it, up to the popup at its end. Taps after the end do nothing.
class GameLevelViewManager final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;

 private:
  void OnCellTap(const GameFieldCellEntity& cell);
  void ShowNumbers();
  void Win();
  void Lose();

  PopupOpener popups;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IGenerator<GameFieldEntity, GameLevelConfigEntity>> gameFieldGenerator;
  std::shared_ptr<TurnsController> turnsController;
  std::shared_ptr<TargetsController> targetsController;
  std::shared_ptr<GameLevelViewEntity> level;
  Ref<GameFieldComponent> gameField;
  Ref<Text> turnsLeft, targetLeft;
  bool hasEnded = false;
};

class GameFieldSceneInstaller final : public SceneInstaller {
 public:
  void Describe(Fields&) override {}
  void InstallBindings(Container& scene) override;
};

class GameFieldPoolInstaller final : public SceneInstaller {
 public:
  void Describe(Fields& fields) override;
  void InstallBindings(Container& scene) override;

 private:
  std::shared_ptr<Template> gameCellTemplate;
};

}  // namespace lumora
