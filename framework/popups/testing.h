#pragma once
#include <memory>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "framework/popups/popup.h"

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

// Fills a popup as if it had been opened with this, for tests of what it shows:
//
//   auto& popup = AddInjected<WinPopupView>(game.project, game.world.Create("Popup"));
//   InitWith(popup, {.Level = 3});
template <class View>
void InitWith(View& popup, typename View::DataType data = {}) {
  PopupDataEntity request;
  request.Data = View::template DataFor<View>(std::move(data));
  popup.Init(std::make_shared<PopupDataEntity>(std::move(request)));
}

}  // namespace lumora
