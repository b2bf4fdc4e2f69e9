#pragma once
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "framework/contracts/popups.h"

namespace lumora {

// Stands in for the popup manager in tests: opens nothing, but notes what it was asked for.
struct NotedPopups : IPopupViewManager {
  BasePopup* CurrentOpenedPopup() override { return nullptr; }
  void OpenPopup(PopupRequest request, OnFailure failure) override { Note(request->PopupId, request, failure); }
  void OpenPopup(PopupRequest request, const std::string& list, OnFailure failure) override {
    Note(request->PopupId + " of " + list, request, failure);
  }
  bool IsPopups() override { return isOpen; }

  std::vector<PopupRequest> opened;
  std::vector<std::string> names;  // of the same: "Settings", or "Fair of FairPopups"
  bool isOpen = false;
  bool isBroken = false;

 private:
  void Note(std::string name, const PopupRequest& request, const OnFailure& failure) {
    opened.push_back(request);
    names.push_back(std::move(name));
    if (isBroken) failure(std::runtime_error("no template"));
  }
};

}  // namespace lumora
