#pragma once
#include <memory>
#include <vector>

#include "base/guid.h"
#include "framework/contracts/services.h"
#include "framework/popups/popup.h"
#include "puzzle/core/board/level.h"

// What the board and the popup before a level tell each other about boosters.
namespace lumora {

// A booster that may be used before the first move, and what more of them cost.
struct BoosterConfigEntity : BaseEntity {
  Guid BoosterItemId;
  int BoosterAmount = 0;  // granted by one purchase
  Guid PriceItem;
  int PriceAmount = 0;
  bool IsEnabled = false;
};

struct ZudaDerPregameBoostersPopupData {
  std::vector<std::shared_ptr<BoosterConfigEntity>> BoostersConfig;
};

// The board asks it when it has closed.
class PregameBoosterPopup : public Popup<"PregameBoosterPopup", ZudaDerPregameBoostersPopupData> {
 public:
  virtual std::vector<puzzle::PreGameBoosterType> GetCheckedPregameBoosters() const = 0;  // in the order of its buttons
};

}  // namespace lumora
