#include "puzzle/core/events/event.h"

#include "puzzle/core/board/board.h"

namespace lumora::puzzle {

std::string GameBoardBaseEvent::ToString() const {
  std::string text(EventName(type));
  text += "; DispatchTime: " + std::to_string(DispatchTime) + "; AffectedSlots: ";
  for (const Match3Slot* affected : AffectedSlots) text += affected->ToString() + ", ";
  return AffectedSlots.empty() ? text + "none." : text;
}

}  // namespace lumora::puzzle
