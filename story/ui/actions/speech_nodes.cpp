#include <algorithm>

#include "engine/draw/texture.h"
#include "engine/objects/template.h"
#include "framework/module_frame/module.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/people_actions/animation_actions.h"
#include "story/ui/actions/ui_executors.h"
#include "story/ui/actions/ui_nodes.h"

namespace lumora {

void DialogCommandSlotAnimation::Describe(Fields& fields) {
  fields("Animation", Animation);
  fields("EnterTransition", EnterTransition);
  fields("Duration", Duration);
}

void DialogCommandSlotModel::Describe(Fields& fields) {
  fields("DialogAnimation", DialogAnimation);
  fields("EnterTransition", EnterTransition);
  fields("DialogAnimationDuration", DialogAnimationDuration);
  fields("AnimationQueue", AnimationQueue);
  fields("DialogAnimationDelay", DialogAnimationDelay);
  fields("Enabled", Enabled);
  fields("NpcName", NpcName);
  fields("NpcSpriteName", NpcSpriteName);
  fields("PlayDialogAnimation", PlayDialogAnimation);
  fields("SlotTemplate", SlotTemplate);
}

namespace {

// Base of the nodes that put a bubble over somebody.
class BubbleActionNode : public BaseActionNode {
 public:
  void Describe(Fields& fields) override {
    BaseActionNode::Describe(fields);
    fields("bubbleMovementType", bubbleMovementType);
  }

 protected:
  void RegisterPorts(Ports& ports) override {
    BaseActionNode::RegisterPorts(ports);
    ports.In("bubble_offset", offset);
    ports.In("padding", padding);
    if (bubbleMovementType != BubbleMovementType::SmoothFilter) return;
    ports.In("filter_size", filterSize);
    ports.In("lerp_factor", lerpFactor);
    ports.In("distance_factor", distanceFactor);
  }
  BubblePlacement Placement() {
    padding.stored = std::clamp(padding(), -0.1f, 0.4f);
    filterSize.stored = std::clamp(filterSize(), 1, 20);
    lerpFactor.stored = Clamp01(lerpFactor());
    return {offset(), padding.stored, bubbleMovementType, filterSize.stored, lerpFactor.stored, distanceFactor()};
  }

 private:
  BubbleMovementType bubbleMovementType = BubbleMovementType::Follow;
  ValueInput<Vec2> offset;
  ValueInput<int> filterSize = 10;
  ValueInput<float> padding = 0.01f, lerpFactor = 0.3f, distanceFactor = -1;
};

class BubbleNpcActionNode final : public BubbleActionNode {
  void RegisterPorts(Ports& ports) override {
    BubbleActionNode::RegisterPorts(ports);
    ports.In("npc", npc);
    ports.In("bubble_type", type);
    ports.In("text", text);
    ports.In("richtext", richText);
    ports.In("duration", duration);
  }
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override {
    BubbleNpcActionModel model;
    model.NPCName = npc();
    model.BubbleType = type();
    model.Text = text();
    model.RichText = richText();
    model.DurationInSeconds = duration();
    model.Placement = Placement();
    return Make<BubbleNpcExecutor>(model, delay);
  }

  ValueInput<std::string> npc, text;
  ValueInput<BubbleType> type;
  ValueInput<bool> richText;
  ValueInput<float> duration = 1;
};

// One line of a dialog. The people in its slots may act on the map for as long as it shows.
class ShowDialogActionNode final : public BubbleActionNode {
 public:
  ShowDialogActionNode() { resolveStuck.stored = false; }

 private:
  void RegisterPorts(Ports& ports) override {
    BubbleActionNode::RegisterPorts(ports);
    ports.In("split_screen_background", splitScreenBackground);
    ports.In("split_screen_percent", splitScreenPercent);
    for (size_t i = 0; i < slots.size(); ++i) ports.In("slot" + std::to_string(i + 1), slots[i]);
    ports.In("active_slot", activeSlot);
    ports.In("message", message);
    ports.In("richtext", richText);
    ports.In("close", close);
    ports.In("cinematic_view", cinematicView);
  }
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override {
    ShowDialogActionModel model;
    model.SplitScreenBackground = splitScreenBackground();
    model.SplitScreenPercent = splitScreenPercent();
    for (size_t i = 0; i < slots.size(); ++i) model.Slots[i] = slots[i]();
    model.ActiveSlot = activeSlot();
    model.Message = message();
    model.RichText = richText();
    model.Placement = Placement();
    model.Close = close();
    model.CinematicView = cinematicView();

    std::vector<std::shared_ptr<BaseExecutor>> executors{Make<ShowDialogExecutor>(model, delay)};
    for (const DialogCommandSlotModel& slot : model.Slots)
      if (slot.Enabled && !slot.NpcName.empty() && slot.PlayDialogAnimation)
        executors.push_back(GetAnimationExecutor(slot, delay + slot.DialogAnimationDelay));
    const auto all = std::make_shared<ExecutorContainer>(executors);
    all->SetMainExecutor(executors.front());
    return all;
  }
  std::shared_ptr<BaseExecutor> GetAnimationExecutor(const DialogCommandSlotModel& slot, float delay) const {
    std::vector<DialogCommandSlotAnimation> gestures = slot.AnimationQueue;
    gestures.insert(gestures.begin(), {slot.DialogAnimation, slot.EnterTransition, slot.DialogAnimationDuration});
    PlayAnimationNpcActionModel model;
    model.currentGraph = &GetGraph();
    model.IsAccompaniment = true;
    for (const DialogCommandSlotAnimation& gesture : gestures)
      model.Add(slot.NpcName, gesture.Animation, gesture.EnterTransition, 1, gesture.Duration,
                &gesture == &gestures.back(), false, false);
    return Make<PlayAnimationNpcExecutor>(model, delay);
  }

  ValueInput<std::shared_ptr<Sprite>> splitScreenBackground;
  ValueInput<float> splitScreenPercent;
  std::array<ValueInput<DialogCommandSlotModel>, CHARECTER_SLOT_COUNT> slots;
  ValueInput<DialogCharacterSlot> activeSlot;
  ValueInput<std::string> message;
  ValueInput<bool> richText = true, close;
  ValueInput<Vec2> cinematicView;
};

}  // namespace

void AddSpeechNodes(ModuleLibrary& library) {
  library.Add<BubbleNpcActionNode>();
  library.Add<ShowDialogActionNode>();
}

}  // namespace lumora
