/*
 * Decides when ambient behaviours may run and which are tried first, while the holders do the
 * running. Signals about missions, loading and finished idle behaviours lead to CheckStartTimer,
 * which either arms a countdown or interrupts everything. When Update sees the countdown run out,
 * it has the idle repertoire drawn in weighted order and offers each entry to its holder. Taps
 * skip the countdown and use the second repertoire, narrowed to the person hit. Both repertoires
 * must be set up before the signals are subscribed to.
 */
#include "story/missions/behaviours/behavior_controller.h"

#include <algorithm>

#include "base/log.h"
#include "engine/device/input.h"
#include "engine/graphs/graph_asset.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/signals.h"
#include "framework/contracts/services.h"
#include "framework/module_frame/bindings.h"
#include "story/groundwork/services.h"
#include "story/map/camera/camera_manager.h"
#include "story/map/camera/game_input.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/world_service.h"

namespace lumora {

void BehaviorEntity::Describe(Fields& fields) {
  fields("Behavior", Behavior);
  fields("Weight", Weight);
  fields("Timeout", Timeout);
  fields("TimeoutDelta", TimeoutDelta);
}

void BehaviorContainer::Describe(Fields& fields) {
  fields("DefaultDelay", DefaultDelay);
  fields("AmbientBehaviorList", AmbientBehaviorList);
}

void BehaviorContainerInstaller::InstallBindings(Container& project) {
  // The qualified name is needed because the member of the same name hides the type inside this
  // struct.
  project.Rebind<lumora::BehaviorContainer>("Idle").Value(BehaviorContainer);
}

void TapBehaviorContainerInstaller::InstallBindings(Container& project) {
  project.Rebind<BehaviorContainer>("Tap").Value(TapBehaviorContainer);
}

class PreloadBehaviorControllerCommand final : public BaseCommand {
 public:
  int Order() const override { return 10000; }
  std::string Description() const override { return "Loading Behavior Controller"; }
  void Inject(Injector& needs) { needs(container); }

  Routine Execute() override {
    log::Guarded([this] { BehaviorController::Create(*container); });
    // Completion is reported one frame after the controller has been made.
    co_await NextFrame();
    FireOnCompleteEvent();
  }

 private:
  std::shared_ptr<Container> container;
};

void InstallBehaviors(Container& module) {
  const std::string bundle = "ambient_behavior_assetbundle";
  // The struct named in the angle brackets is declared on the spot and has no body. It gives each
  // of the two steps a type of its own.
  InstallConfig<struct BehaviorContainerInstallScriptableObjectCommand>(module, "BehaviorContainer", bundle);
  InstallConfig<struct TapBehaviorContainerInstallScriptableObjectCommand>(module, "TapBehaviorContainer", bundle);
  AddCommand<PreloadBehaviorControllerCommand>(module);
}

// --- setting up

BehaviorController& BehaviorController::Create(Container& container) {
  World& world = *container.Get<World>();
  auto& controller = AddInjected<BehaviorController>(container, world.Create("BehaviorController"));
  world.MoveToScene(controller.Owner(), world.PersistentScene());
  // Init needs the injected container, and Listen needs the idle holder that Init makes, so these
  // calls keep their order.
  controller.Init(controller.idle);
  controller.Init(controller.tap);
  controller.Listen();
  return controller;
}

void BehaviorController::Inject(Injector& needs) {
  needs(container);
  needs(signalBus);
  needs(missions);
  needs(random);
  needs.Optional(idle.source, "Idle");
  needs.Optional(tap.source, "Tap");
}

void BehaviorController::Describe(Fields& fields) {
  fields("PlayTestAnimation", PlayTestAnimation);
  fields("checkTimeout", checkTimeout);
}

// The holder is made even without a source, because Listen and CheckStartTimer use it
// unconditionally. Entries that the holder turns down are left out of the repertoire.
void BehaviorController::Init(Repertoire& repertoire) {
  repertoire.holder = BehaviorHolder::Create(*container);
  if (!repertoire.source) return;
  for (const BehaviorEntity& entity : repertoire.source->AmbientBehaviorList)
    if (BehaviorStartNode* start = repertoire.holder->Add(entity.Behavior))
      repertoire.entities.push_back({entity, start});
}

void BehaviorController::Listen() {
  // Takes whatever arguments an event brings, so that one handler fits all of them.
  const auto check = [this](const auto&...) { CheckStartTimer(); };
  Keep(signalBus->On<OnMissionStartedSignal>(check));
  Keep(signalBus->On<OnMissionCompletedSignal>(check));
  Keep(signalBus->On<OnMissionCanceledSignal>(check));
  Keep(signalBus->On<OnPreloaderCompletePopupClosedSignal>(check));
  // Only idle behaviours set the countdown going again when they end. The tap holder's event is
  // not listened to.
  Keep(idle.holder->BehaviorCompleted.On(check));
  Keep(signalBus->On<OnLoadingCompleteSignal>([this](const auto& signal) {
    // The flag must be set before the check, which reads it through IsSuspended. A load that ends
    // anywhere but on the map leaves behaviours suspended.
    isZudaDerActive = !signal.LoadingContextEntity.LeadsToMap();
    CheckStartTimer();
  }));
  Keep(signalBus->On<OnLoadingStartedSignal>([this](const auto&) {
    isZudaDerActive = true;
    CheckStartTimer();
  }));
}

void BehaviorController::InjectServices(const std::shared_ptr<IStoryService>& service) {
  storyService = service;
  GameInputController* input = service->GetInputController();
  if (!input) return;
  // Assigning the subscriptions to members keeps the tap handlers in this controller's hands when
  // services are injected.
  worldTaps = input->OnWorldClick.On(
      [this](Vec3 at) { OnTap(at.XY(), [at](const NpcView& npc) { return npc.Covers(at.XY()); }); });
  objectTaps = input->OnObjectClick.On([this](UpgradableMapObject& object) {  // on which or before which he may be
    const Vec2 finger = GetWorld().Use<Input>().Position();
    const Vec2 at = storyService->GetAppServices().Camera->ScreenToWorldPoint(finger).XY();
    OnTap(at, [&](const NpcView& npc) {
      // Someone seated also counts as hit when the tapped object is the one he sits on, even if
      // the finger misses his figure.
      return npc.Covers(at) || (npc.State() == NpcState::SitInteraction && npc.GoalObject() == &object);
    });
  });
}

// --- running

void BehaviorController::CheckStartTimer() {
  // Each call sets the full time again: with a timeout of 1, a signal after 0.7 seconds puts the
  // start at 1.7.
  if (!IsSuspended()) return void(checkTimer = checkTimeout);
  checkTimer.reset();
  idle.holder->InterruptAllBehaviors();
  tap.holder->InterruptAllBehaviors();
}

void BehaviorController::Update() {
  // The exchange clears the flag, so setting it once gives one start. That start still does
  // nothing while suspended.
  if (std::exchange(PlayTestAnimation, false)) StartBehaviors(idle);
  // An empty timer means that nothing is pending. Otherwise this condition also does the counting
  // down.
  if (!checkTimer || (*checkTimer -= GetWorld().clock.delta) > 0) return;
  checkTimer.reset();
  StartBehaviors(idle);
}

void BehaviorController::OnTap(Vec2 at, const std::function<bool(const NpcView&)>& isHit) {
  // Measures from half a unit above the person's position. Among several who are hit, the smallest
  // distance wins, and on a tie the first one found stays.
  const auto miss = [at](const NpcView& npc) { return (npc.Owner().Position().XY() + Vec2(0, 0.5f) - at).Length(); };
  const NpcView* nearest = nullptr;
  for (const auto& [id, npc] : storyService->GetAppServices().World->players)
    if (npc && isHit(*npc) && (!nearest || miss(*npc) < miss(*nearest))) nearest = npc.Get();
  if (nearest) StartBehaviors(tap, nearest);
}

void BehaviorController::StartBehaviors(Repertoire& repertoire, const NpcView* only) {
  if (IsSuspended()) return;
  // Before the services arrive there is no map, so nobody counts as present and only behaviours
  // without people can start.
  const WorldService* map = storyService ? storyService->GetAppServices().World.get() : nullptr;
  const auto isOnMap = [map](const std::string& name) { return map && map->GetNpcByName(name); };
  // A fresh draw before each round decides who gets first claim on shared people: the holder
  // refuses a later behaviour if someone in it is already taken.
  PrepareBehaviors(repertoire);
  for (const BehaviorEntityWithStartNode& entity : repertoire.entities) {
    const std::vector<std::string> people = entity.BehaviorStartNode->Model().InvolvedNPC;
    // all_of holds for an empty list, so a behaviour that names nobody passes in an idle round.
    // For a tap it fails the count.
    if (std::ranges::all_of(people, isOnMap) && (!only || std::ranges::count(people, only->model.npcName)))
      repertoire.holder->StartBehavior(*entity.BehaviorStartNode);
  }
}

// Draws them by weight, one after the other. Those without any drop out for good.
void BehaviorController::PrepareBehaviors(Repertoire& repertoire) {
  auto pool = std::exchange(repertoire.entities, {});
  // Ascending order puts the heaviest last, where the search below falls back to. With a positive
  // total that one has weight, so an entry without weight is not picked by way of the fallback.
  std::ranges::stable_sort(pool, {}, &BehaviorEntity::Weight);
  while (!pool.empty()) {
    float total = 0, sum = 0;
    for (const BehaviorEntity& entity : pool) total += entity.Weight;
    if (total <= 0) return log::Error("GetRandomBehavior return null, no behaviors created");
    // For weights 1 and 5 and a draw of 0.5 the threshold is 3. The first sum, 1, does not exceed
    // it, so the entry of weight 5 is picked.
    const double threshold = total * random->Next(0, 1);
    // The search stops short of the last entry and returns it if no earlier sum exceeds the
    // threshold, so there is a pick even when rounding leaves the sums too low.
    const auto picked = std::find_if(pool.begin(), pool.end() - 1,
                                     [&](const BehaviorEntity& entity) { return (sum += entity.Weight) > threshold; });
    // Set at each draw because StopNode clears the node's timeout. A node that already waits is
    // not affected, as its due time was fixed when it started. The default of -1 selects
    // DefaultDelay.
    picked->BehaviorStartNode->SetTimeout(picked->Timeout > 0.0001f ? picked->Timeout : repertoire.source->DefaultDelay,
                                          picked->TimeoutDelta);
    repertoire.entities.push_back(*picked);
    pool.erase(picked);
  }
}

}  // namespace lumora
