// The tabs that show the configuration, game events and experiments, in the console's own window.
#include <gmock/gmock.h>

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "sdk/content/config/config_controller.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/experiments/experiments_controller.h"
#include "sdk/content/experiments/testing.h"
#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/content/game_events/testing.h"
#include "sdk/monitoring/monitoring_classes.h"
#include "sdk/monitoring/monitoring_controller.h"
#include "sdk/monitoring/tabs/config_containers.h"
#include "sdk/monitoring/tabs/config_rows.h"
#include "sdk/monitoring/tabs/config_texts.h"
#include "sdk/monitoring/tabs/events_tab.h"
#include "sdk/monitoring/tabs/experiments_tab.h"
#include "sdk/monitoring/window/monitoring_display.h"
#include "sdk/testing_online.h"

namespace lumora {
namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;
using Mode = MonitoringDisplay::MonitoringMode;

// Drives the tabs the way a tester does: Start launches the phone, Show opens the window and picks
// a tab, and the helpers press and read its rows. Start has to come first. Pointers to rows are
// good only while the tab keeps those rows, so the tests look them up again after changing the
// mode.
class ContentTabs : public OnlineTest {
 protected:
  void Start(const Json& config = Json::Object()) {
    // The configuration is published as version 7, which the tests expect in the first row.
    phone.setup.config = ConfigOf(config, 7);
    phone.Launch();
    // The window belongs to the world of one launch. Forgetting it makes the next Show open one in
    // the new world, which the test with two starts relies on.
    display = nullptr;
  }
  void Show(Mode mode) {
    if (!display) {
      Assets& assets = phone.GetWorld().Use<Assets>();
      // The classes must be known before the content that is built from them is opened.
      AddEngineContent(assets);
      AddMonitoringClasses(assets.classes);
      // A failed assertion leaves this method only, not the test that called it.
      ASSERT_TRUE(OpenContent(phone.GetWorld(), Device::FindShippedFiles()));
      phone.Use().Get<MonitoringController>().ShowMonitoringDisplayWindow();
      display = phone.GetWorld().First<MonitoringDisplay>();
    }
    // Choosing the mode that is already on opens the tab afresh, which tests use to see values
    // read anew.
    display->SetCurrentMode(mode);
    phone.Step();
  }
  template <class Row>
  std::vector<Row*> All() {
    // Looks only below the content of the current tab, so the texts of the window around it stay
    // out.
    return display->content->All<Row>();
  }
  std::vector<std::string> Texts() {
    std::vector<std::string> texts;
    for (const TextSceneObject* text : All<TextSceneObject>()) texts.push_back(text->GetText().text);
    return texts;
  }

  // --- of the configuration
  void OpenGroup(const std::string& name) {
    // The rows are gathered before the first press, so rows that appear meanwhile do not disturb
    // the loop. Each row of that name is pressed, which matters when two trees hold a group of the
    // same name.
    for (ISTreeNodeItem* row : All<ISTreeNodeItem>())
      if (row->TextControl->text == name) row->OnButtonClicked();
    phone.Step();
  }
  // Each with its place, in their order.
  std::vector<std::string> Rows() {
    // Sorted by the index in the list, because the order in which rows are found need not be the
    // order on the screen.
    std::map<int, std::string> rows;
    for (const auto* row : All<ISTreeNodeItem>()) rows[row->Model->Index] = row->TextControl->text;
    // Finds editable rows too, as they derive from this one. Their names stand in another control,
    // so only the value is listed.
    for (const auto* row : All<TreeTextItem>()) rows[row->Model->Index] = row->TextControl->text;
    std::vector<std::string> texts;
    for (const auto& [index, text] : rows) texts.push_back(text);
    return texts;
  }
  TreeEditableTextItem& ValueOf(const std::string& name) {
    for (TreeEditableTextItem* row : All<TreeEditableTextItem>())
      if (row->NameText->text == ' ' + name + ": ") return *row;
    // A row that does not show ends the test with its name, where a null would be dereferenced.
    throw std::out_of_range(name);
  }
  // Types a text and saves it, then returns what the row shows. After a refused text that is the
  // earlier value.
  std::string Write(const std::string& name, const std::string& text) {
    TreeEditableTextItem& row = ValueOf(name);
    row.OnEditClick();
    EXPECT_TRUE(row.IsEditing());
    row.inputField->SetText(text);
    // Both controls are filled, though only one of them shows; Save reads the one that fits the
    // value.
    row.checkBox->SetOn(text == "True");
    row.Save();
    EXPECT_FALSE(row.IsEditing());
    return row.TextControl->text;
  }

  Ref<MonitoringDisplay> display;
};

// --- the configuration

TEST_F(ContentTabs, ShowTheConfigurationAsATree) {
  Start(Json::Parse(R"({"shop": {"price": 5, "sale": {"rate": 0.5}}, "name": "Lumora"})"));
  Show(Mode::Config);
  // Groups start closed, so version, date and the root are all there is.
  ASSERT_THAT(Rows(), ElementsAre("<color=#008000ff>Config Version: 7</color>", HasSubstr("Updated At: "), "Config"));
  OpenGroup("Config");
  OpenGroup("shop");
  // The children of a group follow right behind it, and "sale" stays closed with its rate unseen.
  EXPECT_THAT(Rows(), ElementsAre(HasSubstr("Version"), HasSubstr("Updated"), "Config", "shop", "<color=blue>5</color>",
                                  "sale", "<color=blue>Lumora</color>"));
  OpenGroup("Config");
  // Closing the root also takes away the rows of "shop", which was still open: seven rows become
  // three.
  EXPECT_EQ(Rows().size(), 3);
}

TEST_F(ContentTabs, ChangeValuesInMemory) {
  Json config = Json::Parse(R"({"whole": 5, "part": 0.5, "flag": false, "text": "a", "flow": {"nlo": 7}})");
  Start(config);
  Show(Mode::Config);
  OpenGroup("Config");
  // The row keeps the spelling while the configuration gets the number 7.
  EXPECT_EQ(Write("whole", "007"), "<color=blue>007</color>");
  EXPECT_EQ(QVConfig::GetInt("whole"), 7);
  // The text does not read as a whole number, so the row falls back to what was saved before.
  EXPECT_EQ(Write("whole", "7.5"), "<color=blue>007</color>") << "it is a whole number";
  EXPECT_EQ(Write("part", "2.25"), "<color=blue>2.25</color>");
  EXPECT_EQ(QVConfig::GetDouble("part"), 2.25);
  EXPECT_EQ(Write("flag", "True"), "<color=blue>True</color>");
  EXPECT_TRUE(QVConfig::GetBool("flag"));
  // Empty is a value for a text, where a number would refuse it.
  EXPECT_EQ(Write("text", ""), "<color=blue></color>");
  EXPECT_EQ(QVConfig::GetString("text"), "");
  Show(Mode::Config);
  OpenGroup("Config");
  // New entries write the value itself, so the typed zeros are gone.
  EXPECT_EQ(ValueOf("whole").TextControl->text, "<color=blue>7</color>");
}

TEST_F(ContentTabs, ShowStrangeTextsLiterally) {
  // One text is full of tags that would change size or draw a picture; the other is nothing but
  // opening signs, each of which Literally turns into eight letters.
  const std::string tags = "<size=900>1 < 2</size> <sprite name=\"Star\">", many(2000, '<');
  Json config = Json::Object({{"tags", tags}, {"many", many}});
  config["<b>"]["deep"] = tags;
  Start(config);
  Show(Mode::Config);
  OpenGroup("Config");
  // Collects the letters that are really drawn, so tags that took effect would be missing from the
  // result.
  const auto shown = [](Text& text) {
    std::string letters;
    for (const Text::Letter& one : text.Letters()) letters += static_cast<char>(one.letter);
    return letters;
  };
  EXPECT_EQ(shown(*ValueOf("tags").TextControl), tags);
  EXPECT_EQ(shown(*ValueOf("many").TextControl), many);
  // With at most 44 letters in a line, 2000 take at least 46 lines, which is 108 + 45 * 42 = 1998.
  // Counting the added tags as letters would give far more.
  EXPECT_GT(ValueOf("many").Model->GetHeight(), 1000) << "it needs many lines";
  // The 43 letters would fit into a line of 44, but the indent of the entry leaves room for fewer.
  EXPECT_EQ(ValueOf("tags").Model->GetHeight(), 108 + 42) << "it needs two";
  EXPECT_EQ(Write("tags", "<b>"), "<color=blue><<b></b>b></color>");
  EXPECT_EQ(QVConfig::GetString("tags"), "<b>");
}

TEST_F(ContentTabs, OutliveTheConfigurationThatTheyShow) {
  Start(Json::Parse(R"({"shop": {"price": 5, "old": 1}, "kind": 7})"));
  const Json newer = Json::Parse(R"({"shop": {"price": 6, "new": 2}, "kind": "text"})");
  server.Store().PutConfig(8, {ConfigDocument(newer, 8).Write()});
  server.Store().PromoteConfig(8);
  QVConfig::DownloadRemoteUpdates();
  // The new document is here but not applied, so version 7 stays in force while 8 waits.
  ASSERT_TRUE(phone.Until(QVConfig::IsPreparingConfigExists));
  Show(Mode::Config);
  OpenGroup("Preparing");
  // "Config" is still closed, so this reaches only the "shop" of the waiting document.
  OpenGroup("shop");
  EXPECT_THAT(Rows(), ElementsAre(HasSubstr("Version: 7"), HasSubstr("Updated"), "Config",
                                  "<color=#008000ff>Preparing config Version: 8</color>", HasSubstr("Updated"),
                                  "Preparing", "shop", " price: 6", " new: 2", " kind: text"));
  // Makes the entries below the root from version 7; "kind" is still a number in its entry.
  OpenGroup("Config");
  ASSERT_TRUE(QVConfig::ApplyLocalUpdates(true));
  // Now two rows have this name: the one in force opens and the waiting one closes. The children
  // are looked up only now, so the price is already that of version 8.
  OpenGroup("shop");
  EXPECT_THAT(Rows(), testing::Contains("<color=blue>6</color>"));
  // The entry remembers a number, so "8" reads well, but the value in force is a text by now and
  // must stay one.
  Write("kind", "8");
  EXPECT_EQ(QVConfig::GetString("kind"), "text");
  Write("price", "9");
  EXPECT_EQ(QVConfig::GetInt("shop.price"), 9);
}

TEST(ConfigTexts, ReadValuesAsTheyAreShown) {
  const Guid id = Guid::New();
  const auto formula = std::make_shared<const Formula>();
  // The long lies beyond 32 bits, so a reader that took the narrower kind would fail here.
  const std::pair<RuntimeConfigValue, std::string> read[] = {{RuntimeConfigLong(-5'000'000'000), "-5000000000"},
                                                             {RuntimeConfigFlowId{9}, "9"},
                                                             {RuntimeConfigItemId{id}, id.Text()},
                                                             {RuntimeConfigPackageId{id}, id.Text()},
                                                             {1e300, "1E+300"},
                                                             {DateTime(2026, 1, 2), "2026-01-02T00:00:00.000+00:00"}};
  for (const auto& [value, text] : read) {
    const auto again = ReadValueLike(value, text);
    ASSERT_TRUE(again) << text;
    // The kind must survive as well: a flow id of 9 may not come back as a plain number.
    EXPECT_EQ(again->index(), value.index());
    // From value to text, back to a value and to text again; both texts must agree.
    EXPECT_EQ(GetValueText({"", {}, *ReadValueLike(value, GetValueText({"", {}, value}))}),
              GetValueText({"", {}, value}));
  }
  // In turn: empty, too large for 32 bits, no number, a comma for the point, a word that is no
  // flag, no id, a kind without a reader, and a date without milliseconds.
  const std::pair<RuntimeConfigValue, std::string> refused[] = {
      {5, ""},        {5, "5000000000"},
      {5, "x"},       {0.5, "0,5"},
      {true, "yes"},  {RuntimeConfigItemId{id}, "1"},
      {formula, "1"}, {DateTime(), "2026-01-02T00:00:00+00:00"}};
  for (const auto& [value, text] : refused) EXPECT_FALSE(ReadValueLike(value, text)) << text;
  EXPECT_FALSE(IsEditable(formula));
  // Ladder ids are left out of the editable kinds although other ids are among them.
  EXPECT_FALSE(IsEditable(RuntimeConfigLadderId{id}));
}

TEST_F(ContentTabs, TellWhatCoversAValueAndWhatWaits) {
  Start(Json::Parse(R"({"offer": {"price": 5}})"));
  PublishExperiments(server.Store(), {TestExperiment(1, "offer.price", {20})});
  QVExperiments::DownloadRemoteUpdates();
  phone.Wait(1);
  Show(Mode::Experiments);
  // The experiment has been downloaded but not applied, so it counts as preparing.
  EXPECT_THAT(Texts(), ElementsAre("<color=#800080ff>Available Experiments: 0</color>",
                                   "<color=#800080ff>Preparing Experiments: 1</color>"));
  // Who takes part cannot be changed before the experiment is in force.
  EXPECT_FALSE(All<MonitoringExperimentEntry>().at(0)->toggle->interactable);
  // Applying the configuration brings the waiting experiment into force too.
  QVConfig::ApplyLocalUpdates(true);
  Show(Mode::Config);
  OpenGroup("Config");
  OpenGroup("offer");
  // The main text of the row still tells the document's 5; the line below tells the 20 that covers
  // it.
  EXPECT_EQ(ValueOf("price").SubItems->text,
            "<color=#800000ff>Experiment Id: 1; Value: 20; Segment Id: ; Variant Id: 1</color>");
  Write("price", "6");
  // Writing changes the document's value underneath, and the experiment still covers it.
  EXPECT_EQ(QVConfig::GetInt("offer.price"), 20);
}

// --- experiments

TEST_F(ContentTabs, ForceAVariantForThisAndLaterStarts) {
  Start();
  TestExperiment trial(1, "offer.price", {10, 20});
  // With no exposure the player does not join unasked, so what follows comes from the tester's
  // choice alone.
  trial.General.Exposure = 0;
  PublishExperiments(server.Store(), {trial});
  QVExperiments::DownloadRemoteUpdates();
  phone.Wait(1);
  QVConfig::ApplyLocalUpdates(true);
  Show(Mode::Experiments);
  MonitoringExperimentEntry& entry = *All<MonitoringExperimentEntry>().at(0);
  EXPECT_EQ(entry.participationText->text, "State:\nnot participate");
  // The buttons show only while there is a choice that has not been applied.
  EXPECT_FALSE(entry.controlButtons->IsActive());
  entry.toggle->SetOn(true);
  EXPECT_TRUE(entry.controlButtons->IsActive());
  EXPECT_FALSE(entry.applyChangesButton->interactable) << "who joins needs a variant";
  entry.Apply();
  // Applying without a variant changes nothing.
  EXPECT_EQ(entry.participationText->text, "State:\nnot participate");

  // Picks the second variant, whose value is 20.
  entry.variantsDropdown->SetValue(1);
  entry.Apply();
  EXPECT_EQ(entry.participationText->text, "State:\nparticipate");
  EXPECT_FALSE(entry.controlButtons->IsActive());
  EXPECT_EQ(QVConfig::GetInt("offer.price"), 20);
  // The first run has to end before the second starts, so the choice can only come from what was
  // stored.
  EXPECT_TRUE(phone.Quit());
  Start();
  EXPECT_EQ(QVConfig::GetInt("offer.price"), 20);
  Show(Mode::Experiments);
  MonitoringExperimentEntry& later = *All<MonitoringExperimentEntry>().at(0);
  EXPECT_EQ(later.variantsDropdown->Value(), 1);
  later.toggle->SetOn(false);
  later.Discard();
  // Discarding puts the toggle back to the state in force, here that of taking part.
  EXPECT_TRUE(later.toggle->IsOn());
  later.toggle->SetOn(false);
  later.Apply();
  // The document itself has no such value, so none is left once the experiment is gone.
  EXPECT_EQ(QVConfig::TryGetInt("offer.price"), std::nullopt);
}

// --- game events

TEST_F(ContentTabs, JoinAndLeaveGameEvents) {
  Start();
  TestGameEvent closed(2);
  // Nobody joins the second event unasked, while the first takes the player in as soon as it is
  // applied.
  closed.Set("exposure", 0);
  PublishGameEvents(server.Store(), {TestGameEvent(1), closed});
  QVGameEvents::DownloadRemoteUpdates();
  phone.Wait(1);
  Show(Mode::Events);
  EXPECT_THAT(Texts(), ElementsAre("<color=#800080ff>Available Events: 0</color>",
                                   "<color=#808000ff>Preparing Events: 2</color>"));
  EXPECT_EQ(All<MonitoringEventEntry>().at(1)->entryName->text, "Cup");
  QVGameEvents::ApplyLocalUpdates(true);
  Show(Mode::Events);
  auto entries = All<MonitoringEventEntry>();
  ASSERT_EQ(entries.size(), 2);
  std::ranges::sort(entries, {}, [](const auto* entry) { return entry->id->text; });  // whichever came first
  EXPECT_EQ(entries[0]->participationText->text, "State:\nparticipate");
  EXPECT_EQ(entries[1]->participationText->text, "State:\nnot participate");
  // Takes effect at once; unlike an experiment, an event needs no variant and no press on Apply.
  entries[1]->toggle->SetOn(true);
  EXPECT_EQ(entries[1]->participationText->text, "State:\nparticipate");
  // The controller must agree, not just the text on the entry.
  EXPECT_EQ(phone.Use().Get<GameEventsController>().TryGetEventById(2)->Participation, ParticipationEnum::Participate);

  entries[0]->ChangeSize();
  entries[1]->ChangeSize();
  // Opening the second entry has closed the first.
  EXPECT_FALSE(entries[0]->Opened());
  phone.Step();
  OpenGroup("Event Config");
  OpenGroup("content");
  EXPECT_THAT(Rows(), testing::Contains(" prize: 5"));
  // The configuration of an event is shown without an editor, so its values cannot be changed
  // here.
  EXPECT_THAT(All<TreeEditableTextItem>(), IsEmpty());

  // Closes the window from within the notification, while the entry is still handling its toggle.
  // The subscription must be kept until the end, or the handler would be gone before the toggles
  // below.
  const Subscription closing = phone.Use().Get<GameEventsController>().OnGameEventApplied.On(
      [this](const SharedGameEvent&) { display->Close(); });
  entries[1]->toggle->SetOn(false);
  entries[1]->toggle->SetOn(true);
  EXPECT_FALSE(display->IsOpened());
}

}  // namespace
}  // namespace lumora
