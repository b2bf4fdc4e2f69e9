/*
 * Matches the views on the map to the manager's data list and turns a tap on an offered bubble
 * into a paid mission start. An update first drops views whose data is gone, then creates or
 * refreshes the rest. A tap runs PayAndStart over many frames: it takes the resources, flies their
 * icons to the bubble, lets the view play its start, shows the cost and at last starts the task.
 * missionStartIsActive shuts out updates and further taps for that whole time, so one update has
 * to follow at the end.
 */
#include "story/ui/mission_bubbles/bubbles_view_manager.h"

#include <algorithm>

#include "base/log.h"
#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/image.h"
#include "framework/views/move_along_curve.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/groundwork/services.h"
#include "story/map/objects/map_object.h"
#include "story/map/world_service.h"
#include "story/story_modules.h"
#include "story/ui/mission_bubbles/bubbles_manager.h"
#include "story/ui/progression/mission_node_manager.h"

namespace lumora {
namespace {

constexpr const char* HudInventoryItemSourcePrefix = "HUD_Inventory_Item_Source_";
constexpr const char* HudInventoryItemAnimationPath = "MapObjectBubbles/HudInventoryItemAnimation";
constexpr const char* DefaultBubbleTemplatePath = "MapObjectBubbles/MapObjectBubbleDefault";

// The view is registered under this name in CreateView and the flight looks for it in StartFlight,
// so both must get it from here.
std::string DestinationOf(const MapObjectBubbleDataEntity& bubble) {
  return "Map_Object_Bubble_Destination_" + bubble.InfoEntity->MapObjectId;
}

// ItemsIds and Amounts run in parallel: the amount at an index belongs to the id at the same
// index.
CurrencyTextEntity CostTextOf(const MapObjectBubbleView& view) {
  CurrencyTextEntity text{{}, {}, CurrencyTextEntity::Space::WorldSpace, view.Owner().Position().XY()};
  for (const ResourceRequirementEntity& line : view.DataEntity()->ResourceRequirements) {
    text.ItemsIds.push_back(line.Id);
    text.Amounts.push_back(line.AmountRequired);
  }
  return text;
}

}  // namespace

void ObjectBubblesViewManager::Inject(Injector& needs) {
  needs(container);
  needs(world);
  needs(signalBus);
  needs(audioManager);
  needs(services);
  needs(bubblesManager);
  needs(tasksManager);
  needs(currencyTextViewManager);
}

void ObjectBubblesViewManager::OnObjectBubblesUpdate(const OnObjectBubblesUpdateSignal&) {
  if (missionStartIsActive) return;
  const std::vector<BubbleData>& bubbles = bubblesManager->DataList();
  // This pass must come first. It also removes references whose view is already gone, and the
  // search below dereferences each one that is left.
  std::erase_if(bubbleViews, [&](const auto& view) {
    if (view && std::ranges::count(bubbles, view->DataEntity()) > 0) return false;
    if (view) world->Destroy(view->Owner());
    return true;
  });
  for (const BubbleData& data : bubbles) {
    const auto view = std::ranges::find(bubbleViews, data, [](const auto& view) { return view->DataEntity(); });
    // A bubble whose map object was not found has no view in the list, so each later update tries
    // again to create it.
    view == bubbleViews.end() ? CreateView(data) : (*view)->UpdateView();
  }
}

void ObjectBubblesViewManager::CreateView(const BubbleData& data) {
  MapObject* const target =
      services->World ? services->World->GetMapObjectById(data->InfoEntity->MapObjectId) : nullptr;
  if (!target) return;
  auto pattern = data->InfoEntity->Template;
  // A template counts only if its top object carries the bubble view. Otherwise the default one
  // takes its place, because the result of Get is dereferenced right after.
  if (!pattern || !pattern->Top().Get<MapObjectBubbleView>())
    pattern = world->Use<Assets>().Load<Template>(DefaultBubbleTemplatePath);
  auto& view = *Instantiate(*container, *pattern).Get<MapObjectBubbleView>();
  view.Initialize(data, *target, DestinationOf(*data));
  view.Keep(view.OnCLick.On([this](MapObjectBubbleView& clicked) { OnBubbleVClick(clicked); }));
  bubbleViews.emplace_back(view);
}

// --- the tap

void ObjectBubblesViewManager::OnBubbleVClick(MapObjectBubbleView& view) {
  const MapObjectBubbleDataEntity& data = *view.DataEntity();
  if (missionStartIsActive || !data.IsOffered()) return;
  if (!data.HasEnoughResources()) {
    CurrencyTextEntity lacking = CostTextOf(view);
    // Without amounts the text names just the items of the cost.
    lacking.Amounts.clear();
    return currencyTextViewManager->ShowText(lacking, {});
  }
  audioManager->PlaySound("Mission_Tap");
  const std::vector<Task> tasks = tasksManager->GetAllTasks();
  const auto task = std::ranges::find(tasks, data.InfoEntity->MissionId, &BaseTaskEntity::TaskId);
  if (task == tasks.end()) return;
  // The task is copied out of the local list, and PayAndStart takes both arguments by value, so
  // they live in the coroutine across its waits. The view is held as a Ref because it may vanish
  // in between. The destructor stops the routine through the handle.
  missionStart = world->routines.Run([this, view = Ref(view), task = *task] { return PayAndStart(view, task); });
}

// What was paid for starts even if the bubble is gone meanwhile.
Routine ObjectBubblesViewManager::PayAndStart(Ref<MapObjectBubbleView> view, Task task) {
  // Set before the payment: an update that the payment sets off would otherwise destroy or refresh
  // the view in the middle of its start.
  missionStartIsActive = true;
  // Read now, while the view surely exists. After the first wait each use of it needs a test.
  const CurrencyTextEntity cost = CostTextOf(*view);
  const Transaction payment = tasksManager->ExtractResources(task);
  container->Get<Container>(BrackwaterContainer)->Get<MissionNodeManager>()->PreStartMission(task->TaskId);
  view->TimerPaused = true;
  signalBus->Fire(StartTaskAnimationStarted{});

  co_await FlyCostTo(view);
  audioManager->PlaySound("Mission_Pay");
  if (view) view->OnStart();
  while (view && view->IsStarting()) co_await NextFrame();

  // Shared with the callback, so the flag stays valid for whichever of the two lives longer. With
  // no cost lines it starts as true, and the wait below ends at once.
  const auto isTold = std::make_shared<bool>(cost.ItemsIds.empty());  // a free mission has nothing to tell
  if (!*isTold) currencyTextViewManager->ShowCostCallout(cost, [isTold] { *isTold = true; });
  if (view) view->TimerPaused = false;
  while (!*isTold) co_await NextFrame();

  // The payment taken at the start is handed over only here, after all the animations.
  tasksManager->StartTask(task, payment);
  co_await NextFrame();  // the mission has begun: until then the map and its HUD would take another tap
  signalBus->Fire(StartTaskAnimationFinished{});
  // Must be cleared before the update below, which would otherwise return at its first line.
  missionStartIsActive = false;
  OnObjectBubblesUpdate();  // catches up on what was dropped meanwhile
}

Routine ObjectBubblesViewManager::FlyCostTo(Ref<MapObjectBubbleView> view) {
  std::vector<Ref<Object>> icons;
  // Each cost line adds an entry, but one without a flight adds an empty reference, which counts
  // as arrived. For a star and some other item, only the star is waited for.
  for (const ResourceRequirementEntity& line : view->DataEntity()->ResourceRequirements)
    icons.push_back(StartFlight(line.Id, DestinationOf(*view->DataEntity())));
  while (view && std::ranges::any_of(icons, [](const auto& icon) { return icon.Get(); })) co_await NextFrame();
  // Finds something only if the view vanished during the flight and ended the wait early.
  for (const auto& icon : icons)
    if (icon) world->Destroy(*icon);
}

// Only stars and crystals fly, since only they have a HUD counter named here. Any other item, or a
// counter without its icon, gives an empty reference, and the mission start goes on without that
// flight.
Ref<Object> ObjectBubblesViewManager::StartFlight(const Guid& item, const std::string& destination) {
  const bool isStar = item == QVInventoryItemsGenerated::Star_Id;
  if (!isStar && item != QVInventoryItemsGenerated::Crystal_Id) return {};
  Image* const source = FindHudIcon(isStar ? "ProgressionCurrency" : "PremiumCurrency");
  if (!source) return {};

  Object& flight = Instantiate(*container, *world->Use<Assets>().Load<Template>(HudInventoryItemAnimationPath));
  auto& animation = *flight.Get<MoveAlongCurveAnimation>();
  // The HUD icon and the animation get the same source name, for a star
  // "HUD_Inventory_Item_Source_Star". GetOrAdd reuses the component of an earlier flight.
  animation.sourceName = source->Owner().GetOrAdd<MoveAlongCurveSource>().SourceName =
      HudInventoryItemSourcePrefix + std::string(isStar ? "Star" : "Crystal");
  animation.destinationName = destination;
  Image& icon = *flight.InChildren<Image>(Include::Inactive);
  icon.sprite = source->sprite;
  // The capture refers to the object itself, not to the local name, so the callback may run after
  // this function has returned.
  const auto end = [&flight] { flight.GetWorld().Destroy(flight); };
  // When the animation does not start, the clean-up is run by hand, so that no flight object stays
  // behind.
  if (!animation.StartAnimation(icon.Owner(), end, {})) end();
  return icon.Owner();
}

Image* ObjectBubblesViewManager::FindHudIcon(const std::string& counterName) const {
  const Object* const counter = world->Find(counterName);
  if (!counter) {
    log::Warning("Could not find sceneobject with name: " + counterName);
    ZemblaLogger::LogError("ObjectBubblesViewManager :: Could not find root object");
    return nullptr;
  }
  // Takes the first image called "img" below the counter. The name is part of the contract with
  // the HUD layout: after a renaming the icons would no longer fly.
  for (Image* image : counter->All<Image>())
    if (image->Owner().name == "img") return image;
  return nullptr;
}

}  // namespace lumora
