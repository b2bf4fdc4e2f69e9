#pragma once

#include <memory>
#include <span>
#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/events/events.h"

namespace lumora::puzzle {

// How a piece hears what happens beside it. Events reach only the components of their own cells, so it spreads
// triggers over the cells around it; each forwards what it hears to the piece's own cell, in the same moment.
//
//   class JarComponent : public ChipComponent {
//     static void Describe(ComponentClass& is) {
//       is.Handles<&JarComponent::ProcessInit>();
//       is.Handles<&JarComponent::ProcessGroupBeside>();
//     }
//     void ProcessInit(GameBoardResults&, const InitEvent&) { triggers.Spread(*this); }
//     void ProcessGroupBeside(GameBoardResults& results, const GroupDestroyedTriggeredEvent& event) {
//       if (!triggers.IsValidTriggerEvent(event)) return;   // meant for somebody else in this cell
//       ... event.InnerEvent->Group ... triggers.ExtractSide(event) ...
//     }
//     GroupDestroyedSpreader triggers;                      // a copy of the jar starts without triggers
//   };

enum class Side { Left, Top, Right, Bottom };

// Where triggers go, from their owner's cell, in the order in which they are placed.
struct SpreadSet {
  struct Place {
    Vec2Int Delta;
    Side At;  // the side of the owner that this place belongs to
  };
  std::span<const Place> Places;
};
inline constexpr SpreadSet::Place kNeighbourPlaces[] = {
    {{1, 0}, Side::Right}, {{-1, 0}, Side::Left}, {{0, 1}, Side::Top}, {{0, -1}, Side::Bottom}};
inline constexpr SpreadSet TriggerSpread = {kNeighbourPlaces};

class TriggerComponent;

// What the owner hears: which of its triggers reports what.
template <class Heard>
struct TriggeredEvent : GameBoardBaseEvent {
  using Inner = Heard;
  TriggerComponent* SenderComponent;
  GameBoardComponent* TargetComponent;
  const Heard* InnerEvent;
};
struct SuccessMatchTriggeredEvent : TriggeredEvent<SuccessMatchEvent> {};
struct GroupDestroyedTriggeredEvent : TriggeredEvent<GroupDestroyedEvent> {};
struct DoubleEnchantedTriggeredEvent : TriggeredEvent<ChipDoubleEnchantedEvent> {};
struct ChipDestroyedTriggeredEvent : TriggeredEvent<ChipDestroyedEvent> {};
struct DestroyAttemptTriggeredEvent : TriggeredEvent<ChipDestroyAttempt> {};
struct ColorChipDestroyedTriggeredEvent : TriggeredEvent<ChipDestroyedEvent> {};

// ---- triggers ----

class TriggerComponent : public SlotComponent {
 public:
  using Target = std::shared_ptr<GameBoardComponent*>;  // empty once the owner is gone
  explicit TriggerComponent(Target target = nullptr) : target(std::move(target)) {}
  GameBoardComponent* TargetComponent() const { return target ? *target : nullptr; }

  template <class Triggered>
  void Forward(GameBoardResults& results, const typename Triggered::Inner& event) {
    GameBoardComponent* owner = TargetComponent();
    if (owner && owner->Slot()) results.AddEvent<Triggered>(owner->Slot(), 0, this, owner, &event);
  }

 protected:
  static void Describe(ComponentClass& is, std::string_view name) {
    is.Named("M3C.GameplayFeatures.Trigger." + std::string(name));
    is.Priority(1000);
  }

 private:
  friend class TriggerSpreader;
  Target target;
};

struct GroupDestroyedTriggerComponent : TriggerComponent {
  static constexpr std::string_view kSpreader = "M3C.GameplayFeatures.Trigger.GroupDestroyedSpreader";
  using TriggerComponent::TriggerComponent;
  static void Describe(ComponentClass& is) {
    TriggerComponent::Describe(is, "GroupDestroyedTriggerComponent");
    is.Handles<&TriggerComponent::Forward<GroupDestroyedTriggeredEvent>>();
  }
};

struct DestroyAttemptTriggerComponent : TriggerComponent {
  static constexpr std::string_view kSpreader = "M3C.GameplayFeatures.Trigger.DestroyAttemptSpreader";
  using TriggerComponent::TriggerComponent;
  static void Describe(ComponentClass& is) {
    TriggerComponent::Describe(is, "DestroyAttemptTriggerComponent");
    is.Handles<&TriggerComponent::Forward<DestroyAttemptTriggeredEvent>>();
  }
};

// Hears only of pieces that have a colour or kind.
struct ColorChipDestroyedTrigger : TriggerComponent {
  static constexpr std::string_view kSpreader = "M3C.GameplayFeatures.Trigger.ColorChipDestroyedSpreader";
  using TriggerComponent::TriggerComponent;
  static void Describe(ComponentClass& is) {
    TriggerComponent::Describe(is, "ColorChipDestroyedTrigger");
    is.Handles<&ColorChipDestroyedTrigger::ForwardColoured>();
  }
  void ForwardColoured(GameBoardResults& results, const ChipDestroyedEvent& event);
};

struct MatchAndDestroyedTriggerComponent : TriggerComponent {
  static constexpr std::string_view kSpreader = "M3C.GameplayFeatures.Trigger.MatchAndDestroyedSpreader";
  using TriggerComponent::TriggerComponent;
  static void Describe(ComponentClass& is) {
    TriggerComponent::Describe(is, "MatchAndDestroyedTriggerComponent");
    is.Handles<&TriggerComponent::Forward<SuccessMatchTriggeredEvent>>();
    is.Handles<&TriggerComponent::Forward<ChipDestroyedTriggeredEvent>>();
  }
};

// In levels of taps it hears only of pieces that are enchanted twice.
struct MatchDoubleEnchantedTriggerComponent : TriggerComponent {
  static constexpr std::string_view kSpreader = "M3C.GameplayFeatures.Trigger.MatchDoubleEnchantedSpreader";
  using TriggerComponent::TriggerComponent;
  static void Describe(ComponentClass& is) {
    TriggerComponent::Describe(is, "MatchDoubleEnchantedTriggerComponent");
    is.Handles<&TriggerComponent::Forward<SuccessMatchTriggeredEvent>>();
    is.Handles<&TriggerComponent::Forward<DoubleEnchantedTriggeredEvent>>();
  }
};

// ---- spreaders ----

// Places the triggers of one owner and takes them back. A copy of it has none.
class TriggerSpreader {
 public:
  TriggerSpreader(const TriggerSpreader& other) : spreadSet(other.spreadSet), create(other.create) {}
  TriggerSpreader& operator=(const TriggerSpreader&) = delete;
  ~TriggerSpreader();

  // Both may be called at any time; Spread clears first, so an owner that has moved just spreads again.
  void Spread(GameBoardComponent& owner);
  void Clear();

  // Whether the event comes from one of these triggers' owner: a cell may hold several.
  template <class Heard>
  bool IsValidTriggerEvent(const TriggeredEvent<Heard>& event) const {
    return target && event.TargetComponent == *target;
  }
  // On which side of the owner it happened.
  template <class Heard>
  Side ExtractSide(const TriggeredEvent<Heard>& event) const {
    return SideByDelta(Position(*event.SenderComponent) - Position(*event.TargetComponent));
  }
  Side SideByDelta(Vec2Int delta) const;
  TriggerComponent* GetBySide(Side side) const;  // the first one there, or null; unused in this game

 protected:
  using Create = std::unique_ptr<TriggerComponent> (*)(TriggerComponent::Target);
  TriggerSpreader(Create create, SpreadSet spreadSet) : spreadSet(spreadSet), create(create) {}

 private:
  static Vec2Int Position(const GameBoardComponent& component) { return component.Slot()->Pos; }
  TriggerComponent* TriggerOn(const Match3Slot& slot) const;

  SpreadSet spreadSet;
  Create create;
  TriggerComponent::Target target;
  std::vector<Match3Slot*> slots;  // that hold a trigger
};

template <class Trigger>
class SpreaderOf : public TriggerSpreader {
 public:
  static constexpr std::string_view kDocumentName = Trigger::kSpreader;
  explicit SpreaderOf(SpreadSet spreadSet = TriggerSpread)
      : TriggerSpreader(
            [](TriggerComponent::Target target) -> std::unique_ptr<TriggerComponent> {
              return Make<Trigger>(std::move(target));
            },
            spreadSet) {}
};
using GroupDestroyedSpreader = SpreaderOf<GroupDestroyedTriggerComponent>;
using DestroyAttemptSpreader = SpreaderOf<DestroyAttemptTriggerComponent>;
using ColorChipDestroyedSpreader = SpreaderOf<ColorChipDestroyedTrigger>;
using MatchAndDestroyedSpreader = SpreaderOf<MatchAndDestroyedTriggerComponent>;  // unused in this game
using MatchDoubleEnchantedSpreader = SpreaderOf<MatchDoubleEnchantedTriggerComponent>;

}  // namespace lumora::puzzle
