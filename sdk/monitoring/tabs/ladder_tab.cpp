#include "sdk/monitoring/tabs/ladder_tab.h"

#include "base/text.h"
#include "sdk/monitoring/tabs/shown_value.h"

namespace lumora {
namespace {

namespace ranksmith = backend::ranksmith;

class LadderReport {
 public:
  LadderReport(const LaddersController::Definition& ladderTemplate, const LadderSerializedData& ladder)
      : segmentation(ladderTemplate.Segmentation) {
    Line(0, "Id: " + ladder.LadderId.Text());
    Line(0, std::string("Segmentation Type: ") + SegmentationName());
    if (ladderTemplate.Duration.As<ranksmith::Duration::EventDrivenDuration>())
      DrawEvents(ladder);
    else
      DrawUnlimited(ladder);
  }
  std::string text;

 private:
  void Line(int tabs, const std::string& line) { text.append(tabs, '\t').append(line).append("\n"); }

  template <class Type>
  bool Is() const {
    return segmentation.SegmentationType.As<Type>() != nullptr;
  }
  const char* SegmentationName() const {
    if (Is<ranksmith::SegmentationType::CustomSegmentation>()) return "Custom";
    if (Is<ranksmith::SegmentationType::NoSegmentation>()) return "No Segmentation";
    return Is<ranksmith::SegmentationType::FormulaSegmentation>() ? "Formula" : "Trait";
  }

  void DrawEvents(const LadderSerializedData& ladder) {
    const auto& events = ladder.EventDrivenCachedData;
    Line(0, "Duration Type: Event Driven");
    Line(0, "Participate in " + std::to_string(events.Size()) + " events.");
    for (const auto& [id, cached] : events) {
      Line(1, "Data for game event \"" + id + "\".");
      AppendLadderData(2, cached);
    }
  }

  void DrawUnlimited(const LadderSerializedData& ladder) {
    Line(0, "Duration Type: Unlimited");
    if (ladder.NoEventDrivenCachedData)
      AppendLadderData(1, *ladder.NoEventDrivenCachedData);
    else
      Line(0, "There is not data for unlimited ladder yet.");
  }

  void AppendLadderData(int tabs, const LadderCachedData& cached) {
    const LadderMeta& userData = *cached.UserData.values;
    if (!userData.Empty()) Line(tabs, "User data:");
    for (const auto& [key, value] : userData) Line(tabs + 1, key + ": " + value);

    if (Is<ranksmith::SegmentationType::NoSegmentation>()) {
      const auto& ladder = cached.NonSegmentLadder;
      return ladder ? DrawLadderInstanceData(tabs, *ladder) : Line(tabs, "There is no data yet.");
    }
    const LadderSegment& locked = cached.LockedSegment;
    if (segmentation.LockSegment) {
      Line(tabs, "Lock segment: true");
      Line(tabs, "Segment: " + locked.value_or("not set yet"));
      const LadderInstanceState* ladder = locked ? cached.SegmentsLadders.Find(*locked) : nullptr;
      return ladder ? DrawLadderInstanceData(tabs, *ladder) : Line(tabs, "Can't find data for stored segment.");
    }
    Line(tabs, "Lock segment: false");
    if (locked && Is<ranksmith::SegmentationType::CustomSegmentation>()) Line(tabs, "Last custom segment: " + *locked);
    for (const auto& [segment, ladder] : cached.SegmentsLadders) {
      Line(tabs, "Data for segment: " + segment);
      DrawLadderInstanceData(tabs + 1, ladder);
    }
  }

  void DrawLadderInstanceData(int tabs, const LadderInstanceState& ladder) {
    const auto& me = ladder.LocalUser;
    const auto score = me ? std::optional(me->Score) : ladder.LocalScore;
    Line(tabs, "Scores: " + (score ? std::to_string(*score) : "not set yet"));
    if (!me) return;
    Line(tabs, "Rank: " + std::to_string(me->Rank_));
    Line(tabs, "Created At: " + me->CreatedAt.Text(ShownTime()));
  }

  const ranksmith::Segmentation& segmentation;
};

}  // namespace

void MonitoringLadderEntry::SetLadder(const LaddersController::Definition& ladderTemplate,
                                      const LadderSerializedData& ladder) {
  entryName->text = ladderTemplate.Name;
  contentText->text = LadderReport(ladderTemplate, ladder).text;
}

void LadderTab::Open() {
  auto& controller = Sdk().Get<LaddersController>();
  const auto& ladders = controller.Ladders();
  CreateText(Compose("<color={0}>Ladders: {1}</color>", {EXPERIMENT_COLOR, std::to_string(ladders.size())}));
  for (const LadderSerializedData& ladder : ladders)
    Spawn<MonitoringLadderEntry>().SetLadder(*controller.GetLeaderboard(ladder.LadderId), ladder);
}

}  // namespace lumora
