#include "framework/commands/command_sequence.h"
#include "framework/contracts/popups.h"
#include "ui/message_popups/message_popup_view.h"
#include "ui/testing.h"

namespace lumora {
namespace {

TEST_F(ShellTest, MessagesShowTheirTextsOneOverTheOther) {
  Start({{"PopupsFader.json", R"({"components": [{"class": "FaderView"}]})"}},
        {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}},
         {"error_popups_module",
          {{"MessagePopupsConfigInstaller.json", R"({"class": "PopupsConfigInstaller", "PopupsConfig": {"Config": [
              {"popupId": "MessagePopup", "templateToInstantiate": "MessagePopup"}]}})"},
           {"MessagePopup.json", R"({
              "components": [{"class": "MessagePopupView", "title": "Title:Text", "description": "Text:Text"}],
              "children": [{"name": "Title", "components": [{"class": "Text"}]},
                           {"name": "Text", "components": [{"class": "Text"}]}]})"}}}});
  project->Get<PreloaderCommandSequence>()->ExecuteCommands();
  Step(10);

  const auto messages = project->Get<IMessagePopupViewManager>();
  const auto top = [&] {
    return static_cast<MessagePopupView*>(project->Get<IPopupViewManager>()->CurrentOpenedPopup());
  };
  messages->ShowPopup({"Oops!", "Something went wrong."});
  messages->ShowPopup({"Again", "And again."});
  ASSERT_TRUE(top());
  EXPECT_EQ(top()->title->text, "Again");
  EXPECT_EQ(top()->description->text, "And again.");
  top()->Close();
  ASSERT_TRUE(top());
  EXPECT_EQ(top()->title->text, "Oops!");
}

}  // namespace
}  // namespace lumora
