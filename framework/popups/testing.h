#pragma once
#include <string>
#include <utility>
#include <vector>

#include "framework/contracts/popups.h"

namespace lumora {

// Stands in for the popup manager in tests: opens nothing, but notes what it was asked for.
struct NotedPopups : IPopupViewManager {
  BasePopup* CurrentOpenedPopup() override { return nullptr; }
  void OpenPopup(PopupRequest request, OnFailure) override { opened.push_back(std::move(request)); }
  void OpenPopup(PopupRequest request, const std::string&, OnFailure) override { opened.push_back(std::move(request)); }
  bool IsPopups() override { return isOpen; }
  std::vector<PopupRequest> opened;
  bool isOpen = false;
};

}  // namespace lumora
