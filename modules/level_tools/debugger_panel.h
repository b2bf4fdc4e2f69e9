#pragma once
#include <memory>
#include <vector>

#include "engine/widgets/text.h"
#include "puzzle/view/debugger/match3_debugger.h"

namespace lumora {

class Match3Controller;

// The debugger's window: three buttons, the step that it rests at, and a page each for the pending events, the view
// results so far and the classes of components on the board. Events are also marked on their cells.
class DebuggerPanel final : public Component, public IDebuggerWindow {
 public:
  // Before the board starts its level. The debugger rests from the first move on.
  void Open(Match3Controller& board);

  void Step();  // after Play, it makes the next move rest again
  void StepOut();
  void Play();
  void ShowPage(int page);

  void DoRepaint() override { isStale = true; }

  void Describe(Fields& fields) override;
  void LateUpdate() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  std::string StepText() const;
  std::string EventsText() const;
  std::string ResultsText() const;
  void MarkCells();
  void ListComponents();
  void AddSwitch(const puzzle::ComponentClass& type);

  Ref<Text> timeText, stepText, eventsText, resultsText;
  std::vector<Ref<Object>> pages, tabMarks;
  Ref<Object> switches, switchSample;  // the sample has a Toggle, a "Name" and its "Events"
  Ref<Object> marks, markSample;       // in the world; the sample has a SpriteRenderer

  Ref<Match3Controller> board;
  std::shared_ptr<Match3Debugger> debugger;
  Match3Debugger::ComponentClasses listed;
  bool hasBegun = false, isStale = false;
};

}  // namespace lumora
