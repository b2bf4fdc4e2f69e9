/*
 * Supplies do-nothing implementations for the framework, view and player services, and the
 * installers that bind them in the project container. An implementation is paired with an
 * installer that follows it, and ServicePlaceholders turns those installers into a list.
 * PlaceholderInstallers then joins this list with the one for the game modules, which gives the
 * complete set to run before real modules rebind their contracts. The answers are mostly
 * constants; the chosen language and the injected world are the data members declared here.
 */
#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/draw/camera.h"
#include "engine/objects/world.h"
#include "framework/commands/command_sequence.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/services.h"
#include "framework/contracts/views.h"
#include "framework/placeholders/asset_placeholders.h"
#include "framework/placeholders/placeholders.h"
#include "framework/silent_audio.h"

namespace lumora {

// A popup request is dropped without calling OnFailure, so the caller learns of it neither by a
// callback nor by an error. IsPopups and CurrentOpenedPopup agree that nothing is open.
struct PlaceholderPopupViewManager : IPopupViewManager {
  BasePopup* CurrentOpenedPopup() override { return nullptr; }
  void OpenPopup(PopupRequest, OnFailure) override {}
  void OpenPopup(PopupRequest, const std::string&, OnFailure) override {}
  bool IsPopups() override { return false; }
};
struct PlaceholderPopupProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IPopupViewManager>().To<PlaceholderPopupViewManager>().Single();
  }
};

struct PlaceholderLoadingViewManager : ILoadingViewManager {
  // Reports the screen as opened during the call, with a null popup. Callbacks passed here must
  // therefore check the pointer before they use it.
  void Show(const LoadingContextEntity&, std::function<void(BasePopup*)> onOpen) override { Call(onOpen, nullptr); }
  // Throws instead of completing quietly, and does so before either callback runs. Code that uses
  // this overload needs the real loading module to be bound.
  void Show(const LoadingContextEntity&, std::function<void(BasePopup*)>, std::function<void(BasePopup*)>) override {
    throw std::logic_error("The loading screen that closes again needs the loading module");
  }
};
struct PlaceholderLoadingProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<ILoadingViewManager>().To<PlaceholderLoadingViewManager>();
  }
};

// Each routine waits for one frame and then ends as if it had succeeded, so a startup sequence
// passes through. The co_await is also what makes these functions coroutines; with an empty body
// they would have no Routine to return.
struct PlaceholderQVSDKManager : IQVSDKManager {
  Routine Init() override { co_await NextFrame(); }
  Routine Login() override { co_await NextFrame(); }
};
struct PlaceholderPreloaderProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IQVSDKManager>().To<PlaceholderQVSDKManager>().Single();
    // The command sequence is bound as its own concrete type because it has no contract in
    // between, and whoever starts the game can resolve it by that type.
    project.Bind<PreloaderCommandSequence>().ToSelf();
  }
};

// The callbacks of both load methods are dropped, so steps that should follow a loaded scene don't
// run. GetRoot is null for the same reason, and callers have to check it.
struct PlaceholderSceneManager : ISceneManager {
  void Load(const std::string&, LoadMode, Callback) override {}
  void LoadAsync(const std::string&, LoadMode, Callback) override {}
  Object* GetRoot() override { return nullptr; }
};
struct PlaceholderScenesProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<ISceneManager>().To<PlaceholderSceneManager>().Single();
  }
};

// Register gives 0 to each screen, so the numbers don't tell screens apart, and Remove returns
// false even for a number that Register handed out.
struct PlaceholderScreenManager : IScreenManager {
  int Register(IBaseScreen&) override { return 0; }
  bool Remove(int) override { return false; }
  void Show(int) override {}
  void HideCurrentScreen() override {}
};
struct PlaceholderScreenProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IScreenManager>().To<PlaceholderScreenManager>().Single();
  }
};

// Both the profile and its parts are null, so code that reads player data has to check before it
// dereferences. Save has nothing to write and returns at once.
struct PlaceholderPlayerProfileManager : IPlayerProfileManager {
  std::shared_ptr<IPlayerProfile> GetInstance() override { return nullptr; }
  std::shared_ptr<BasePlayerProfile> GetPart(const ClassInfo&) override { return nullptr; }
  void Save() override {}
};
struct PlaceholderPlayerProfileProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IPlayerProfileManager>().To<PlaceholderPlayerProfileManager>().Single();
  }
};

// Takes the time from DateTime::Now() without asking a server, so here the result is only as right
// as the clock behind that call.
struct PlaceholderServerTimeManager : ITimeManager {
  DateTime GetCurrentTime() override { return DateTime::Now(); }
};
struct PlaceholderServerTimeProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<ITimeManager>().To<PlaceholderServerTimeManager>().Single();
  }
};

// Ignores the bounds and the optional third argument. A call such as NextInt(0, 4) gives -1, which
// must not be used as an index without a check.
struct PlaceholderRandomManagerWrapper : IRandomManager {
  double Next(double, double, std::optional<int>) override { return -1; }
  int NextInt(int, int, std::optional<int>) override { return -1; }
};
struct PlaceholderCustomRandomProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IRandomManager>().To<PlaceholderRandomManagerWrapper>();
  }
};

// Both paths are relative. The first ends with a slash and the second doesn't, so a file name can
// be appended directly to the first but needs a separator after the second.
struct PlaceholderEditorFileSystemManager : IFileSystemManager {
  std::string GetStreamingAssets() override { return "Assets/StreamingAssets/"; }
  std::string GetAssetBundlesFolderPath() override { return "Assets/StreamingAssets/AssetBundles"; }
};
struct PlaceholderFileSystemApiProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IFileSystemManager>().To<PlaceholderEditorFileSystemManager>();
  }
};

// --- assets

struct PlaceholderAssetBundlesProjectInstaller : PlaceholderInstaller {
  // The same class serves the unnamed contracts and those named "Remote", so both ways of asking
  // for a bundle get the same kind of answer. The named ones use Rebind, which replaces an earlier
  // binding of that name instead of adding to it.
  void InstallBindings(Container& project) override {
    using Manager = PlaceholderBuiltinAssetBundleAssetsManagerAsync;
    project.Bind<IAssetBundlesAssetsManagerAsyncSync>().To<Manager>();
    project.Bind<IAssetBundlesAssetsManagerAsync>().To<Manager>();
    project.Rebind<IAssetBundlesAssetsManagerAsyncSync>("Remote").To<Manager>();
    project.Rebind<IAssetBundlesAssetsManagerAsync>("Remote").To<Manager>();
    project.Rebind<IAssetsManagerAsync>("Resources").To<PlaceholderResourcesAssetsManagerAsync>();
  }
};

// --- views

struct PlaceholderAudioManager : SilentAudio {};
// Binds the audio object under its own type first, then points the unnamed and the "FX" contract
// at that binding. Both are meant to reach one shared object, so the concrete binding has to stay
// even though callers ask only for the contract.
struct PlaceholderAudioProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<PlaceholderAudioManager>().ToSelf().Single();
    project.Bind<IAudioManager>().From<PlaceholderAudioManager>(project);
    project.Bind<IAudioManager>("FX").From<PlaceholderAudioManager>(project);
  }
};

// Returns the term as its own translation: "play" comes back as "play", so texts show their keys.
// Parameters inside a translation are left unreplaced, and the list of languages stays empty even
// after one has been set.
struct PlaceholderLocalizationManager : ILocalizationManager {
  std::string CurrentLanguage() override { return language; }
  void SetCurrentLanguage(const std::string& to) override { language = to; }
  std::vector<std::string> GetAllLanguages() override { return {}; }
  std::string GetTranslation(const std::string& term) override { return term; }
  std::string ApplyLocalizationParams(const std::string& translation, bool) override { return translation; }
  // Holds the last value passed to SetCurrentLanguage and is empty until then. Users must share
  // one object to see each other's change, which is why the binding below ends in Single().
  std::string language;
};
struct PlaceholderLocalizationProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<ILocalizationManager>().To<PlaceholderLocalizationManager>().Single();
  }
};

// Needs the world to be injected before FindCamera is called, because the pointer is null until
// then and is dereferenced without a check.
struct PlaceholderCameraViewManager : ICameraViewManager {
  std::shared_ptr<World> world;
  void Inject(Injector& needs) { needs(world); }
  Camera* FindCamera(const std::string&) override { return world->First<Camera>(); }  // any camera will do
  // Moves no camera and ignores the duration. The completion callback runs before the method
  // returns, so the caller's state must already be prepared for it.
  void MoveTo(Vec3, float, Callback onComplete, const std::string&) override { Call(onComplete); }
};
struct PlaceholderCameraProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<ICameraViewManager>().To<PlaceholderCameraViewManager>();
  }
};

// --- the player

struct PlaceholderAvatarManager : IAvatarManager {
  std::string GetCurrentAvatar() override { return {}; }
  void Get(const std::string&, OnSuccess<std::shared_ptr<Texture>>) override {}
  bool ChangeAvatar(const std::string&) override { return false; }
  std::vector<std::string> GetAllIds() override { return {}; }
};
struct PlaceholderAvatarProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override { project.Bind<IAvatarManager>().To<PlaceholderAvatarManager>(); }
};

// The four list queries share None(), which logs and returns an empty list. GetPrimaryId doesn't
// go through it and returns a default Guid without logging.
struct PlaceholderUserInfoManager : IUserInfoManager {
  using Ids = std::vector<std::string>;
  Guid GetPrimaryId() override { return {}; }
  Ids GetPrimaryIds() override { return None(); }
  Ids GetFacebook() override { return None(); }
  Ids GetIos() override { return None(); }
  Ids GetAndroid() override { return None(); }
  // Keeps the log to one line per query, which the test counts. It is static because it uses
  // nothing of the object.
  static Ids None() {
    ZemblaLogger::LogError("Placeholder MODULE");
    return {};
  }
};
struct PlaceholderUserInfoProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IUserInfoManager>().To<PlaceholderUserInfoManager>();
  }
};

// Both methods log an error. A new name is dropped, so GetName still returns an empty string after
// ChangeName("Ada").
struct PlaceholderUserNameManager : IUserNameManager {
  std::string GetName() override {
    ZemblaLogger::LogError("Placeholder MODULE");
    return {};
  }
  void ChangeName(const std::string&) override { ZemblaLogger::LogError("Placeholder MODULE"); }
};
struct PlaceholderUserNameProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override {
    project.Bind<IUserNameManager>().To<PlaceholderUserNameManager>();
  }
};

// Has no members and implements no contract. It is bound to itself just so that a request for this
// type can be resolved.
struct PlaceholderMinConfigVersionManager {};
struct PlaceholderMinConfigVersionManagerProjectInstaller : PlaceholderInstaller {
  void InstallBindings(Container& project) override { project.Bind<PlaceholderMinConfigVersionManager>().ToSelf(); }
};

// An installer written above takes effect only if it is named in this list as well; forgetting it
// would leave its contract unbound.
std::vector<ModuleInstaller> ServicePlaceholders() {
  return Installers<
      PlaceholderPopupProjectInstaller, PlaceholderLoadingProjectInstaller, PlaceholderPreloaderProjectInstaller,
      PlaceholderScenesProjectInstaller, PlaceholderScreenProjectInstaller, PlaceholderPlayerProfileProjectInstaller,
      PlaceholderServerTimeProjectInstaller, PlaceholderCustomRandomProjectInstaller,
      PlaceholderFileSystemApiProjectInstaller, PlaceholderAssetBundlesProjectInstaller,
      PlaceholderAudioProjectInstaller, PlaceholderLocalizationProjectInstaller, PlaceholderCameraProjectInstaller,
      PlaceholderAvatarProjectInstaller, PlaceholderUserInfoProjectInstaller, PlaceholderUserNameProjectInstaller,
      PlaceholderMinConfigVersionManagerProjectInstaller>();
}

std::vector<ModuleInstaller> PlaceholderInstallers() {
  std::vector<ModuleInstaller> all = ServicePlaceholders();
  // The list returned by the call lives until the loop ends, so its elements can be moved out
  // instead of copied. They go behind the service installers, and this combined sequence is the
  // one the test fixture runs.
  for (ModuleInstaller& installer : GameModulePlaceholders()) all.push_back(std::move(installer));
  return all;
}

}  // namespace lumora
