#pragma once
#include <algorithm>
#include <vector>

#include "framework/contracts/popups.h"

namespace lumora {

// Popups that wait until the screen is free: the lowest priority first, then in the order of their arrival.
class PopupsQueue {
 public:
  void Add(BasePopup& popup) { popups.emplace_back(popup); }
  size_t Count() const { return popups.size(); }

  // Null when nobody waits. Those that were destroyed meanwhile are left out.
  BasePopup* Pop() {
    std::erase_if(popups, [](const Ref<BasePopup>& popup) { return !popup; });
    const auto next = std::ranges::min_element(popups, {}, [](const auto& popup) { return popup->Priority(); });
    if (next == popups.end()) return nullptr;
    BasePopup* const popup = next->Get();
    popups.erase(next);
    return popup;
  }

 private:
  std::vector<Ref<BasePopup>> popups;
};

}  // namespace lumora
