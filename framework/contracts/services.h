#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "base/interface.h"
#include "base/ordered_map.h"
#include "engine/assets/asset.h"
#include "engine/objects/describe.h"
#include "engine/time/routine.h"
#include "framework/contracts/callbacks.h"
#include "sdk/session/profile/player_profile.h"

// What the framework's own services offer every module.
namespace lumora {

class BasePopup;
class CommandSequence;
class Container;
class Object;
class Texture;
struct BaseVariable;
struct SceneLoad;
struct ServiceClass;
enum class LoadMode;

// Base of configuration and view entities.
struct BaseEntity {
  virtual ~BaseEntity() = default;
};

// --- player profile

template <class T>
struct IPlayerProfileEntityMergable {
  virtual ~IPlayerProfileEntityMergable() = default;
  virtual bool Merge(const T& other) = 0;
};

// Parts of one line tell one tale: mixed from two copies, they would lock rooms and hang missions.
enum class ProfileLine { Own, Story, Levels };

// One module's part of what is saved of the player. Its fields are described; its full class name is its key, so give
// it a FullName.
//
// Two copies of a player's progress meet after a reinstall, or when he plays on two devices. That is a three-way merge:
// what only one of them has changed since they last knew each other comes from that one. When both have changed a line,
// the copy that has got further replaces all of it. Where none is further, Merge() takes in what the other copy of the
// part knows, by the module's own rule, and tells whether this one changed.
//
// Who signs in on a new phone has been a guest there. The copy of his account takes in the guest's by Merge() alone: it
// keeps what there can be only one of, such as the figure, and adds the rest.
struct BasePlayerProfile : Described, IPlayerProfileEntityMergable<BasePlayerProfile> {
  virtual ProfileLine Line() const { return ProfileLine::Own; }
  virtual bool IsFurtherThan(const BasePlayerProfile&) const { return false; }  // one part of each line knows
  // For a rule that has to tell what one copy has added from what the other has removed.
  virtual bool MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& /*lastKnown*/) {
    return Merge(other);
  }

  // --- goods that are given or taken for what this part tells: see ClaimOf
  // Whether this copy counts what the claim names. Then whoever made it so has been paid, or has paid.
  virtual bool Counts(const std::string& /*claim*/) const { return false; }
  // Some goods lie in the part itself, such as a chest until it is opened. Where the other copy has been paid something
  // else for the same claim, this one drops them before the two meet, and tells whether it has changed.
  using IsPaid = std::function<bool(const std::string& claim)>;
  virtual bool DropDoubles(const BasePlayerProfile& /*other*/, const IsPaid& /*isPaidThere*/) { return false; }
  // What was paid for things that this part counts, by their claims. It comes back when this copy is given up.
  virtual IPlayerProfile::Payments Costs() const { return {}; }
};

// One for which its line decides. Between copies that are equally far, this device's stays.
template <ProfileLine line>
struct ProfilePartOf : BasePlayerProfile {
  ProfileLine Line() const override { return line; }
  bool Merge(const BasePlayerProfile&) override { return false; }
};

class IPlayerProfileManager : public Interface {
 public:
  virtual std::shared_ptr<IPlayerProfile> GetInstance() = 0;
  // How a module reads its part: never null. It is made empty when the profile has none or holds null in its place,
  // and stays the same object for the whole run.
  template <class T>
  std::shared_ptr<T> GetOrEmpty() {
    if (auto part = Get<T>()) return part;
    auto empty = std::make_shared<T>();
    SetPart(ClassInfo::Of<T>(), empty);
    return empty;
  }
  // The same, but null for a part that is saved as null, and in a game that keeps no profile.
  template <class T>
  std::shared_ptr<T> Get() {
    return std::static_pointer_cast<T>(GetPart(ClassInfo::Of<T>()));
  }
  virtual void Save() = 0;

 protected:
  virtual std::shared_ptr<BasePlayerProfile> GetPart(const ClassInfo& part) = 0;
  virtual void SetPart(const ClassInfo&, std::shared_ptr<BasePlayerProfile>) {}
};

// --- states

class BaseStateEntity {
 public:
  virtual ~BaseStateEntity() = default;
  virtual void StartState() = 0;
  virtual void EndState() = 0;
  virtual void ProcessState() = 0;
  virtual bool IsReadyForExit() = 0;
  virtual bool IsReadyForActivation() = 0;
};

// Base of the signals that move the game between its screens.
struct BaseFlowSignal {};

// --- general

template <class T>
struct IRepository : Interface {
  using Entity = std::shared_ptr<T>;
  using Predicate = std::function<bool(const T&)>;
  virtual Entity GetFromRoot() = 0;
  virtual Entity Get() = 0;
  virtual Entity Get(const Predicate& fits) = 0;
  virtual std::vector<Entity> GetAll() = 0;
  virtual std::vector<Entity> GetAll(const Predicate& fits) = 0;
};

// Unused in this game.
template <class T>
struct IRepositoryAsync : Interface {
  using Entity = std::shared_ptr<T>;
  using Predicate = std::function<bool(const T&)>;
  virtual void Get(OnSuccess<Entity> success) = 0;
  virtual void Get(const Predicate& fits, OnSuccess<Entity> success) = 0;
  virtual void GetAll(OnSuccess<std::vector<Entity>> success) = 0;
  virtual void GetAll(const Predicate& fits, OnSuccess<std::vector<Entity>> success) = 0;
};

template <class From, class To>
struct IMapper : Interface {
  virtual std::shared_ptr<To> Map(const From& model) = 0;
};

template <class T, class Rules>
struct IGenerator : Interface {
  virtual T Generate(const Rules& rules) = 0;
};

// Makes a value from any of several kinds of parameter.
template <class Value, class... Parameters>
struct IMultipleTypeFactory;
template <class Value, class Parameter>
struct IMultipleTypeFactory<Value, Parameter> : Interface {
  virtual Value Create(const Parameter& from) = 0;
};
template <class Value, class Parameter, class... Others>
struct IMultipleTypeFactory<Value, Parameter, Others...> : IMultipleTypeFactory<Value, Others...> {
  using IMultipleTypeFactory<Value, Others...>::Create;
  virtual Value Create(const Parameter& from) = 0;
};

template <class T>
struct IRetriveableFromServer : Interface {
  virtual void RetrieveFromServer(OnSuccess<T> success, OnFailure failure) = 0;
};

template <class T>
struct ISetable : virtual Interface {
  virtual void Set(const T& value) = 0;
};

// --- services

// Why a loading screen is shown.
struct LoadingContextEntity {
  static constexpr const char* DIRECTION_TO_ZUDADER_LEVEL = "zudaDer";
  static constexpr const char* DIRECTION_TO_MAP = "map";
  static constexpr const char* DIRECTION_TO_NEXT_MAP = "toNextMap";
  static constexpr const char* DIRECTION_TO_MINI_GAME = "miniGame";
  static constexpr const char* DIRECTION_TO_NEW_START = "newStart";

  bool LeadsToMap() const { return LoadingReason == DIRECTION_TO_MAP || LoadingReason == DIRECTION_TO_NEXT_MAP; }

  std::string LoadingReason;
  std::shared_ptr<OrderedMap<std::string, std::shared_ptr<BaseVariable>>> CustomFlowArguments;
};

// What onOpen loads is made of the news, which has been applied by then.
struct ILoadingViewManager : Interface {
  virtual void Show(const LoadingContextEntity& context, std::function<void(BasePopup*)> onOpen) = 0;
  virtual void Show(const LoadingContextEntity& context, std::function<void(BasePopup*)> onOpen,
                    std::function<void(BasePopup*)> onClose) = 0;
};

struct IPreloaderViewManager : Interface {
  virtual void ShowPreloaderScreen() = 0;
  virtual std::string PreloaderSceneName() = 0;
  virtual bool IsPreloading() = 0;
};

// Each ends when the SDK has called back, with or without success.
struct IQVSDKManager : Interface {
  virtual Routine Init() = 0;
  virtual Routine Login() = 0;
};

struct ISceneManager : Interface {
  virtual void Load(const std::string& scene, LoadMode mode, Callback onLoaded) = 0;
  virtual void LoadAsync(const std::string& scene, LoadMode mode, Callback onLoaded) = 0;
  virtual Object* GetRoot() = 0;  // the container object of the scene loaded last
};
// Starts a load and nothing more: no check, no signal.
struct ISceneLoader : Interface {
  virtual std::shared_ptr<SceneLoad> LoadScene(const std::string& scene, LoadMode mode) = 0;
  virtual std::shared_ptr<SceneLoad> LoadSceneAsync(const std::string& scene, LoadMode mode) = 0;
};
struct ISceneLoaderValidator : Interface {
  virtual bool IsValid(const std::string& scene) = 0;
};

struct IBaseScreen : Interface {
  virtual std::string Id() = 0;
  virtual void Open() = 0;
  virtual void Close() = 0;
};
struct IScreenManager : Interface {
  virtual int Register(IBaseScreen& screen) = 0;
  virtual bool Remove(int id) = 0;
  virtual void Show(int id) = 0;
  virtual void HideCurrentScreen() = 0;
};

struct ITimeManager : Interface {
  virtual DateTime GetCurrentTime() = 0;
  // For what ends for good: true once the server, with which the device is in step, has just told the time; false when
  // that cannot be had now.
  virtual void Confirm(std::function<void(bool isConfirmed)> onAnswer) { Call(onAnswer, true); }
};
struct IRandomManager : Interface {
  virtual double Next(double from, double to, std::optional<int> seed = {}) = 0;
  virtual int NextInt(int min, int max, std::optional<int> seed = {}) = 0;
};
struct ISeedManager : Interface {
  virtual int Generate(const std::string& base) = 0;  // the same for the same player and text
  virtual int GenerateRandom() = 0;
};

struct IUserInfoManager : Interface {
  virtual Guid GetPrimaryId() = 0;

  // --- unused in this game
  virtual std::vector<std::string> GetPrimaryIds() = 0;
  virtual std::vector<std::string> GetFacebook() = 0;
  virtual std::vector<std::string> GetIos() = 0;
  virtual std::vector<std::string> GetAndroid() = 0;
};
struct IUserNameManager : Interface {
  virtual std::string GetName() = 0;
  virtual void ChangeName(const std::string& name) = 0;
};
struct IAvatarManager : Interface {
  virtual std::string GetCurrentAvatar() = 0;
  virtual void Get(const std::string& avatarId, OnSuccess<std::shared_ptr<Texture>> success) = 0;
  virtual bool ChangeAvatar(const std::string& avatarId) = 0;
  virtual std::vector<std::string> GetAllIds() = 0;
};

struct IAppVersionManager : Interface {
  virtual std::string Version() = 0;
};
struct IFileSystemManager : Interface {
  virtual std::string GetStreamingAssets() = 0;
  virtual std::string GetAssetBundlesFolderPath() = 0;
};

// --- rebinding: configuration that changes which class fulfils a contract

struct BaseRebindConfigEntity : BaseEntity {};
struct RebindEntity {
  std::string ContractType, ConcreteType;  // full class names
  void Describe(Fields& fields) {
    fields("contract_type", ContractType);
    fields("concrete_type", ConcreteType);
  }
};
struct RebindConfigEntity : BaseRebindConfigEntity {
  std::vector<RebindEntity> RebindConfigs;
  void Describe(Fields& fields) { fields("RebindConfigs", RebindConfigs); }
};
struct RebindConfigScriptableObject : Asset {
  lumora::RebindConfigEntity RebindConfigEntity;
  void Describe(Fields& fields) override { fields("RebindConfigEntity", RebindConfigEntity); }
};

struct IRebindManager : Interface {
  virtual void Rebind(Container& container, const BaseRebindConfigEntity& entries) = 0;
  virtual void RebindModule(Container& container, const std::string& module) = 0;
  virtual const ServiceClass* GetOverriding(const std::string& contract) = 0;  // by full name; null for none
};
template <class T>
struct IRebindFactory : Interface {
  virtual std::shared_ptr<T> Create() = 0;
};

// --- signals

struct OnPreloaderStartedSignal {
  std::shared_ptr<lumora::CommandSequence> CommandSequence;
};
struct OnBeforeQVSDKInitSignal {};
struct OnQVSDKInitCompletedSignal {};
struct PreloaderExitFlowParametrizedSignal : BaseFlowSignal {};
struct OnPreloaderCompletePopupClosedSignal {};
struct OnLoadingProgressBarCompleted {};
struct OnLoadingStartedSignal {
  lumora::LoadingContextEntity LoadingContextEntity;
};
struct OnLoadingCompleteSignal {
  lumora::LoadingContextEntity LoadingContextEntity;
};
struct OnSceneStartedLoadingSignal {
  std::string SceneName;
};
struct OnSceneLoadedSignal {
  std::string SceneName;
};
struct OnScreenOpenedSignal {
  std::string ScreenIdentifier;
};
struct OpenScreenSignal {
  std::string ScreenName;
};
struct ShowHudSignal {};
struct OnHubCanvasBuyPerlsClick {};

}  // namespace lumora
