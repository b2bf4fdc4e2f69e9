/*
 * Puts the shell game together: its project and scene bindings, the choice of the game to play,
 * and the checks of content and configuration. The scene installer binds a repository, from the
 * configuration or with the scene's own game, and ChooseGame takes the entity from it when one is
 * asked for. At that point a bad configuration is only logged and replaced, whereas CheckShellGame
 * refuses it outright. The built-in game has to be playable by itself, as nothing is left to fall
 * back on.
 */
#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "framework/config/config_check.h"
#include "framework/config/qv_config_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/shell_game/chest.h"
#include "modules/shell_game/scene_views.h"
#include "modules/shell_game/score_views.h"

namespace lumora {
namespace shell_game {
namespace {

constexpr const char* ConfigNode = "minigames.shell_game";

// Makes chests from the template through the scene's container, which Instantiate is given along
// with it.
class ChestFactory : public IChestFactory {
 public:
  void Inject(Injector& needs) {
    needs(container);
    needs(settings);
  }
  std::shared_ptr<IChest> Create() override {
    Object& chest = Instantiate(*container, *settings->ChestTemplate);
    chest.name = "Chest";
    // An aliasing pointer without an owner: it counts no references and deletes nothing, so it
    // must not be used once the chest's object is destroyed.
    return {std::shared_ptr<void>(), chest.Get<Chest>()};
  }

 private:
  std::shared_ptr<Container> container;
  std::shared_ptr<ShellGameSettings> settings;
};

// The configured game, or the scene's own one where that cannot be played.
std::shared_ptr<ShellGameEntity> ChooseGame(const Request& request) {
  const auto configured = request.from.Get<IRepository<ShellGameEntity>>()->GetFromRoot();
  // No entity is treated like a mistake, so both cases share the log and the fallback below. The
  // key stays empty, as only the reason is told here.
  const auto mistake = configured ? configured->FindMistake() : ShellGameEntity::Mistake{"", "a value is missing"};
  if (!mistake) return configured;
  ZemblaLogger::LogError("The shell game of \"{0}\" cannot be played, so the built-in one is: {1}",
                         {ConfigNode, mistake->reason});
  return std::make_shared<ShellGameEntity>(request.from.Get<ShellGameSettings>()->ShellGameEntity);
}

class ShellGameInstaller final : public SceneInstaller {
 public:
  void Describe(Fields& fields) override { fields("settings", settings); }
  void CheckContent(ContentCheck& check) const override {
    if (!settings) return check.Refuse(*this, "settings are needed");
    // ChooseGame hands this game out without a check when the configured one fails, so its
    // mistakes have to be found here.
    if (const auto mistake = settings->ShellGame.ShellGameEntity.FindMistake()) check.Refuse(*this, mistake->reason);
  }

  void InstallBindings(Container& scene) override {
    settings->InstallBindings(scene);
    using Repository = IRepository<ShellGameEntity>;
    const ShellGameSettings& game = settings->ShellGame;
    scene.Bind<IMapper<QVConfigGroup, ShellGameEntity>>().To<ShellGameMapper>();
    if (game.UseQVRepositoryShellGameEntity) {
      scene.Bind<Repository>().By(FromConfig<ShellGameEntity>(ConfigNode)).Single();
    } else {
      // The scene's own game goes through the same repository interface, so ChooseGame need not
      // know where it came from, and judges it just the same.
      scene.Rebind<Repository>().Instance(
          std::make_shared<SimpleRepository<ShellGameEntity>>(std::make_shared<ShellGameEntity>(game.ShellGameEntity)));
    }
    scene.Bind<ShellGameEntity>().By(ChooseGame).Single();

    scene.Bind<Shuffler>().ToSelf().Single();
    scene.Bind<RewardsManager>().ToSelf().Single();
    scene.Bind<ChestsGenerator>().ToSelf().Single();
    scene.Bind<IChestFactory>().To<ChestFactory>().Single();
    scene.Bind<BoardController>().ToSelf().Eager();
    scene.Bind<GameController>().ToSelf().Single();
    // The interfaces below lead back to the controllers bound above, so that starting, ticking and
    // playing all concern the same objects.
    scene.Bind<IMiniGame>().From<GameController>(scene);
    scene.Bind<IInitializable>().From<BoardController>(scene);
    scene.Bind<IInitializable>().From<GameController>(scene);
    scene.Bind<IFixedTickable>().From<BoardController>(scene);
    scene.Bind<IInputManager>()
        .By([](const Request& request) -> std::shared_ptr<IInputManager> {
          // The component lives on an object of the world, so this pointer does not own it either.
          return {std::shared_ptr<void>(), &request.from.Get<World>()->Create("InputManager").Add<InputManager>()};
        })
        .Single();
    // The camera is looked up when it is asked for, not while bindings are installed. Instance
    // gives null until MainCamera has run Created, and its result is used at once, so nobody may
    // ask earlier.
    scene.Bind<Camera>().By([](const Request&) -> std::shared_ptr<Camera> {
      return {std::shared_ptr<void>(), &MainCamera::Instance()->Camera()};
    });
  }

 private:
  std::shared_ptr<GameSettingsInstaller> settings;
};

// It must be playable, and it pays nothing but items.
void CheckShellGame(Container&) {
  const QVConfigGroup game = QVConfig::GetNode(ConfigNode).value();
  // The numbers read are dropped; they are asked for one by one because Map does not tell which
  // value is missing.
  for (const char* const number : {"chest_rows", "chest_columns", "chest_with_rewards", "misses_amount", "swaps_amount",
                                   "swap_delay", "swap_duration"})
    game.GetDouble(number);
  if (const auto mistake = ShellGameMapper().Map(game)->FindMistake()) Refuse(game, mistake->key, mistake->reason);
  // Both outcomes are checked, as a lost game has a pool of rewards too.
  for (const char* const pool : {"rewards.pools.shell_game_win", "rewards.pools.shell_game_lose"})
    CheckEach(QVConfig::GetNode(pool).value(), [](const QVConfigGroup& reward) {
      if (!reward.TryGetItemId("Item")) Refuse(reward, "", "a mini-game pays nothing but items");
    });
}

struct ShellGameProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    project.Bind<IMiniGameInfo>().To<ShellGameRewardInfo>().Single();
    CheckConfig(module, CheckShellGame);
  }
};

}  // namespace
}  // namespace shell_game

// Chests are mixed, and the player has to find those with a prize.
ModuleLibrary ShellGameModule() {
  using namespace shell_game;
  // Content names these by class, as a scene does with "CheckMarkGroup", so a component that
  // scenes are to use has to be listed.
  return Library<ShellGameProjectInstaller, ShellGameInstaller, GameSettingsInstaller, Chest, RewardSceneObject,
                 MainCamera, ToggleableItem, CheckMarkGroup, MissGroup, RewardFlyAnimation, CharacterHolder,
                 ShellGameSounds, RestartButton, DebugInfo, GameFinishView>("Zembla-Modules-ShellGame");
}

}  // namespace lumora
