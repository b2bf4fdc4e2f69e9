#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "framework/contracts/story.h"
#include "framework/module_frame/modules_settings.h"
#include "story/missions/behaviours/behavior_holder.h"

// What people do by themselves between missions. The content is the bundle "ambient_behavior_assetbundle".
namespace lumora {

class NpcView;
class SignalBus;

struct BehaviorEntity {
  std::shared_ptr<GraphAsset> Behavior;
  float Weight = 1;        // the heavier, the likelier it is tried before others with the same people
  float Timeout = -1;      // seconds from its start to its first action; without any the container's
  float TimeoutDelta = 0;  // and up to so many more
  void Describe(Fields& fields);
};

struct BehaviorContainer {
  float DefaultDelay = 5;
  std::vector<BehaviorEntity> AmbientBehaviorList;
  void Describe(Fields& fields);
};

// These two bind their containers as "Idle" and "Tap".
struct BehaviorContainerInstaller final : BaseScriptableObjectInstaller {
  lumora::BehaviorContainer BehaviorContainer;
  void Describe(Fields& fields) override { fields("BehaviorContainer", BehaviorContainer); }
  void InstallBindings(Container& project) override;
};
struct TapBehaviorContainerInstaller final : BaseScriptableObjectInstaller {
  BehaviorContainer TapBehaviorContainer;
  void Describe(Fields& fields) override { fields("TapBehaviorContainer", TapBehaviorContainer); }
  void InstallBindings(Container& project) override;
};

// The steps of start-up that install both, and the one that then makes the controller.
void InstallBehaviors(Container& module);

// While the map shows and no mission runs, starts the "Idle" behaviours of all who are there and free: a moment after
// it has become so, and after each one's end. A tap on a person starts a "Tap" behaviour of that person beside them.
// A container that is not bound counts as empty.
class BehaviorController final : public Component, public IStoryServiceInjectable {
 public:
  static BehaviorController& Create(Container& container);  // for the rest of the game
  float checkTimeout = 1;                                   // that moment, in seconds
  bool PlayTestAnimation = false;                           // set it, and it does not wait

  void Inject(Injector& needs) override;
  void InjectServices(const std::shared_ptr<IStoryService>& service) override;
  void Describe(Fields& fields) override;
  void Update() override;

 private:
  struct BehaviorEntityWithStartNode : BehaviorEntity {
    Ref<lumora::BehaviorStartNode> BehaviorStartNode;
  };
  struct Repertoire {
    std::shared_ptr<BehaviorContainer> source;
    Ref<BehaviorHolder> holder;
    std::vector<BehaviorEntityWithStartNode> entities;
  };

  void Init(Repertoire& repertoire);
  void Listen();
  bool IsSuspended() const { return isZudaDerActive || missions->Running(); }
  void CheckStartTimer();
  void StartBehaviors(Repertoire& repertoire, const NpcView* only = nullptr);
  void PrepareBehaviors(Repertoire& repertoire);
  void OnTap(Vec2 at, const std::function<bool(const NpcView&)>& isHit);

  std::shared_ptr<Container> container;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IMissions> missions;
  std::shared_ptr<IRandomManager> random;
  std::shared_ptr<IStoryService> storyService;
  Repertoire idle, tap;
  Subscription worldTaps, objectTaps;
  bool isZudaDerActive = false;
  std::optional<double> checkTimer;  // seconds left
};

}  // namespace lumora
