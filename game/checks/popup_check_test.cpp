/*
 * Shows that PopupIds collects ids from the entries of lists alone, so a button cannot vouch for
 * the popup it opens.
 */
#include "game/checks/popup_check.h"

#include <gmock/gmock.h>

namespace lumora {
namespace {

TEST(PopupContent, OpensOnlyWhatIsListed) {
  PopupIds popups;
  popups.Add(Json::Parse(R"({"PopupsConfig": {"Config": [{"popupId": "Shop", "templatePath": "ShopPopup"}]}})"));
  const auto button = [](const std::string& id) {
    return Json::Parse(R"({"components": [{"class": "CallPopupOnClick", "popupId": ")" + id + R"("}]})");
  };
  // The misspelt button goes in before any check, yet must not count as an entry of a list.
  popups.Add(button("Shpo"));
  popups.Check(button("Shop"));
  EXPECT_THAT([&] { popups.Check(button("Shpo")); },
              testing::ThrowsMessage<JsonError>(testing::HasSubstr("no list of popups has \"Shpo\"")));
}

}  // namespace
}  // namespace lumora
