#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/interface.h"
#include "engine/objects/object.h"

// Scene changes for tools around the story. Its own go through the framework's ISceneManager. Unused in this game.
namespace lumora {

struct IBaseSceneLoader : Interface {
  virtual void LoadScene(const std::string& name) = 0;
  virtual void LoadSceneWithTransition(const std::string& name) = 0;  // tells of its progress meanwhile

  Event<> LoadStartEvent, LoadCompleteEvent;
  Event<float> LoadProgressEvent;  // from 0 to 1
};

// It tells of the completion of every load, whoever began it.
class DefaultSceneLoader final : public IBaseSceneLoader, public Alive {
 public:
  static constexpr float PROGRESS_UPDATE_DELAY = 0.1f;  // seconds
  explicit DefaultSceneLoader(World& world);

  void LoadScene(const std::string& name) override;
  void LoadSceneWithTransition(const std::string& name) override;

 private:
  World& world;
  const Subscription loads;
};

enum class SceneName { None, Main, StartGame, Lobby };
template <>
inline constexpr std::string_view EnumNames<SceneName>[] = {"None", "Main", "StartGame", "Lobby"};

class SceneLoadService {
 public:
  using Listeners = std::vector<std::function<void()>>;

  void Initialize(std::shared_ptr<IBaseSceneLoader> loader);  // in place of the last
  void LoadScene(SceneName scene);

  SceneName PreviousScene = SceneName::None, CurrentScene = SceneName::Main, LoadingScene = SceneName::None;
  Listeners LoadStartEvent, LoadCompleteEvent;                // each is called once, and then dropped
  std::vector<std::function<void(float)>> LoadProgressEvent;  // a loader tells those that were there before it

 private:
  std::shared_ptr<IBaseSceneLoader> sceneLoader;
  std::vector<Subscription> listening;
};

// Closes all bundles, and goes to the first scene of this one of the game's own.
class BundleSceneLoader final : public Component {
 public:
  std::string BundleName;

  void Describe(Fields& fields) override { fields("BundleName", BundleName); }
  void Start() override;
};

}  // namespace lumora
