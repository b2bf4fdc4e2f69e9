#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/story.h"
#include "framework/contracts/views.h"
#include "story/ui/mission_bubbles/bubble_view.h"

namespace lumora {

class Container;
class ObjectBubblesManager;
class SignalBus;
struct IServices;

// Keeps a view for each bubble of the map, and leads from a tap on one to the start of its mission.
class ObjectBubblesViewManager {
 public:
  ~ObjectBubblesViewManager() { missionStart.Stop(); }
  void Inject(Injector& needs);
  void OnObjectBubblesUpdate(const OnObjectBubblesUpdateSignal& = {});  // not while a mission is being paid
  const std::vector<Ref<MapObjectBubbleView>>& Views() const { return bubbleViews; }  // some may be gone

 private:
  void CreateView(const BubbleData& data);
  void OnBubbleVClick(MapObjectBubbleView& view);
  Routine PayAndStart(Ref<MapObjectBubbleView> view, Task task);
  Routine FlyCostTo(Ref<MapObjectBubbleView> view);
  Ref<Object> StartFlight(const Guid& item, const std::string& destination);  // gone when it has arrived
  Image* FindHudIcon(const std::string& counterName) const;

  std::shared_ptr<Container> container;
  std::shared_ptr<World> world;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<IServices> services;
  std::shared_ptr<ObjectBubblesManager> bubblesManager;
  std::shared_ptr<ITasksManager> tasksManager;
  std::shared_ptr<ICurrencyTextViewManager> currencyTextViewManager;

  std::vector<Ref<MapObjectBubbleView>> bubbleViews;
  Routines::Handle missionStart;
  bool missionStartIsActive = false;
};

}  // namespace lumora
