// The tabs that show flows, ladders, traits, spaces and the profile, in the console's own window.
#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "sdk/content/ladders/testing.h"
#include "sdk/flows/flows_fixture.h"
#include "sdk/monitoring/monitoring_classes.h"
#include "sdk/monitoring/monitoring_controller.h"
#include "sdk/monitoring/tabs/flows_tab.h"
#include "sdk/monitoring/tabs/ladder_tab.h"
#include "sdk/monitoring/tabs/player_profile_tab.h"
#include "sdk/monitoring/tabs/spaces_tab.h"
#include "sdk/monitoring/tabs/traits_tab.h"
#include "sdk/monitoring/window/monitoring_display.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {
namespace {

using namespace formula_json;
using testing::EndsWith;
using testing::HasSubstr;
using Mode = MonitoringDisplay::MonitoringMode;

class PlayerTabs : public FlowsFixture {
 protected:
  MonitoringDisplay& Console() {
    if (display) return *display;
    Assets& assets = phone.GetWorld().Use<Assets>();
    AddEngineContent(assets);
    AddMonitoringClasses(assets.classes);
    EXPECT_TRUE(assets.OpenResources(Device::FindShippedFiles() / "resources"));
    phone.Use().Get<MonitoringController>().ShowMonitoringDisplayWindow();
    display = phone.GetWorld().First<MonitoringDisplay>();
    return *display;
  }
  void Show(Mode mode) {
    Console().SetCurrentMode(mode);
    phone.Step();
  }
  template <class Row>
  std::vector<Row*> Rows() {
    return Console().content->All<Row>();
  }
  template <class Row, class Base>
  Row& RowOf(const std::string& name, Ref<Text> Base::*label) {
    for (Row* row : Rows<Row>())
      if ((row->*label)->text == name) return *row;
    throw std::out_of_range(name);
  }
  std::string FirstText() { return Rows<TextSceneObject>().at(0)->GetText().text; }

  Ref<MonitoringDisplay> display;
};

TEST_F(PlayerTabs, FollowAFlowWhileItMoves) {
  const std::string levels = Member("$flow.levels");
  TestFlow(7)
      .Declare("levels", "tel", 0)
      .Declare("name", "tes", "")
      .On({{LevelEvent, Literal(true), {{"$flow.levels", Op(levels, "+", Literal(1))}}}},
          {{Op(levels, "<", Literal(2)), 1}})
      .End()
      .Ship(*phone.settings);
  Restart();
  Show(Mode::Flows);
  EXPECT_EQ(FirstText(), "<color=#800080ff>Available Flows: 1</color>");
  MonitoringFlowEntry& entry = RowOf<MonitoringFlowEntry>("7. Test", &FoldableEntry::entryName);
  EXPECT_EQ(entry.statusText->text, "Active");
  entry.OpenClose();
  EXPECT_TRUE(entry.contentToHide->IsActive());
  EXPECT_EQ(entry.contentText->text, "Current node: FilterEvent\nVariables:\n\tlevels: 0\n\tname: ");

  Raise(LevelEvent);
  phone.Step();
  EXPECT_THAT(entry.contentText->text, HasSubstr("levels: 1"));
  Raise(LevelEvent);
  phone.Step();
  EXPECT_EQ(entry.statusText->text, "NotActive");
  entry.OpenClose();
  EXPECT_FALSE(entry.IsOpened() || entry.contentToHide->IsActive() || entry.dropDownIcon->icon->IsEnabled());

  QVFlows::GetAvailableFlows()[0]->Activate(true);
  phone.Step();
  EXPECT_EQ(entry.statusText->text, "Active");
  EXPECT_TRUE(entry.dropDownIcon->icon->IsEnabled());
}

TEST_F(PlayerTabs, TellWhatTheDeviceKnowsOfEachLadder) {
  Restart();
  phone.Launch();
  const auto report = [this](const char* ladder) {
    return RowOf<MonitoringLadderEntry>(ladder, &FoldableEntry::entryName).contentText->text;
  };
  Show(Mode::Leaderboards);
  EXPECT_EQ(FirstText(), "<color=#800080ff>Ladders: 3</color>");
  EXPECT_EQ(report("AllTime"),
            "Id: 79ec3cfb-2d89-450a-b940-cd4747f86913\nSegmentation Type: No Segmentation\nDuration Type: Unlimited\n"
            "There is not data for unlimited ladder yet.\n");
  EXPECT_THAT(report("Tournament"), EndsWith("Duration Type: Event Driven\nParticipate in 0 events.\n"));
  EXPECT_THAT(report("Leagues"), HasSubstr("Segmentation Type: Custom\n"));

  AllTimeLadder().UpdateScore(40);
  phone.Wait();
  Console().Refresh();
  EXPECT_THAT(report("AllTime"), EndsWith("\n\tScores: 40\n"));
}

TEST_F(PlayerTabs, TellTheSegmentsAndEventsOfALadder) {
  Restart();
  Show(Mode::Leaderboards);
  auto& entry = *Rows<MonitoringLadderEntry>().at(0);
  const auto definition = [this](const char* name) {
    auto& ladders = phone.Use().Get<LaddersController>();
    for (const LadderSerializedData& ladder : ladders.Ladders())
      if (ladders.GetLeaderboard(ladder.LadderId)->Name == name) return *ladders.GetLeaderboard(ladder.LadderId);
    throw std::out_of_range(name);
  };
  const auto report = [&](const LaddersController::Definition& ladder, const LadderSerializedData& data) {
    entry.SetLadder(ladder, data);
    const std::string& text = entry.contentText->text;
    return text.substr(text.find("Duration"));
  };
  LadderInstanceState scored{.LocalScore = 5, .LocalUser = LadderRank{.Rank_ = 3, .Score = 70}};
  scored.LocalUser->CreatedAt = DateTime(2026, 3, 5, 14, 7, 9);
  LadderCachedData league;
  (*league.UserData.values)["name"] = "Ann";
  league.LockedSegment = "gold";
  league.SegmentsLadders["silver"] = scored;

  auto ladder = definition("Leagues");
  EXPECT_EQ(report(ladder, {.NoEventDrivenCachedData = league}),
            "Duration Type: Unlimited\n\tUser data:\n\t\tname: Ann\n\tLock segment: false\n"
            "\tLast custom segment: gold\n\tData for segment: silver\n"
            "\t\tScores: 70\n\t\tRank: 3\n\t\tCreated At: 03/05/2026 14:07:09\n");
  ladder.Segmentation.LockSegment = true;
  EXPECT_THAT(report(ladder, {.NoEventDrivenCachedData = league}),
              EndsWith("\tLock segment: true\n\tSegment: gold\n\tCan't find data for stored segment.\n"));
  league.SegmentsLadders["gold"] = {};
  EXPECT_THAT(report(ladder, {.NoEventDrivenCachedData = league}),
              EndsWith("\tSegment: gold\n\tScores: not set yet\n"));

  LadderSerializedData cups;
  cups.EventDrivenCachedData["7"] = {};
  EXPECT_EQ(report(definition("Tournament"), cups),
            "Duration Type: Event Driven\nParticipate in 1 events.\n\tData for game event \"7\".\n"
            "\t\tThere is no data yet.\n");
}

TEST_F(PlayerTabs, ChangeTraitsOnlyWhenATesterDoes) {
  Restart();
  auto& traits = phone.Use().Get<TraitsController>();
  const std::string precise = "Custom.PreloadingTime", truth = "PlayerProfile.NotificationsAllowed";
  const DateTime installed = DateTime(2026, 3, 5, 14, 7, 9, 123, DateTime::Kind::Utc);
  traits.SetTrait("$General.InstalledAt", {DateTimeVariable(installed)}, UpdateTraitType::CreateOrOverride);
  traits.SetBoolTrait("$Profile.HasEmail", true, UpdateTraitType::CreateOrOverride);
  const TraitMap before = traits.GetSystemTraits(), own = traits.GetUserTraits();
  ASSERT_FALSE(own.Find(truth)->HasValue());

  const auto row = [this](const std::string& path) -> TraitSceneObject& {
    return RowOf<TraitSceneObject>(path + ':', &TraitSceneObject::text);
  };
  for (int opening = 0; opening < 2; ++opening) {  // the second reuses the rows, in which switches are on
    Show(Mode::Contexts);
    EXPECT_EQ(Rows<TraitTitleText>().size(), 2u);
    for (TraitSceneObject* one : Rows<TraitSceneObject>())
      if (one->valueInputField->Owner().IsActive()) one->OnApplyClicked();  // looked at, and left
  }
  EXPECT_EQ(traits.GetSystemTraits(), before);
  EXPECT_EQ(traits.GetUserTraits(), own);
  EXPECT_EQ(row("$General.InstalledAt").valueInputField->GetText(), "03/05/2026 14:07:09");
  EXPECT_EQ(row("$Payments.TotalAmountPaid").valueInputField->GetText(), "0");
  traits.SetIntTrait("$Profile.TotalFriends", 8, UpdateTraitType::OverrideIfExists);  // behind the tester's back
  row("$Profile.TotalFriends").OnApplyClicked();
  EXPECT_EQ(traits.GetTrait("$Profile.TotalFriends").Text(), "8");

  const auto write = [&](const std::string& path, const std::string& text) {
    row(path).valueInputField->SetText(text);
    row(path).OnApplyClicked();
    return traits.GetTrait(path).Text();
  };
  EXPECT_EQ(write("Progress.MissionsCompleted", "12"), "12");
  log::Recorder log;
  phone.GetWorld().First<TraitsTab>()->DumpContexts();
  EXPECT_THAT(log.Text(), HasSubstr(R"("Progress.MissionsCompleted": 12)"));
  EXPECT_EQ(write("Progress.MissionsCompleted", "12x"), "12");
  EXPECT_EQ(row("Progress.MissionsCompleted").valueInputField->GetText(), "12");
  EXPECT_EQ(write("Progress.MissionsCompleted", "99999999999999999999"), "12");
  EXPECT_EQ(write(precise, "0.1"), "0.1");
  EXPECT_EQ(write("$Device.Model", "Pebble"), "Pebble");
  EXPECT_EQ(write("$General.InstalledAt", "01/31/2027 18:00:00"), "2027-01-31T18:00:00Z");
  EXPECT_EQ(write("$General.InstalledAt", "tomorrow"), "2027-01-31T18:00:00Z");
  const std::string language = std::exchange(Device::Current().language, "de");
  Console().Refresh();
  EXPECT_EQ(row("$General.InstalledAt").valueInputField->GetText(), "31.01.2027 18:00:00");
  EXPECT_EQ(write("$General.InstalledAt", "01.02.2027 08:00:00"), "2027-02-01T08:00:00Z");
  Device::Current().language = language;
  row(truth).toggle->SetOn(true);
  EXPECT_EQ(traits.GetTrait(truth).Text(), "True");
}

TEST_F(PlayerTabs, StoreASpaceOnce) {
  const Guid beta = Guid::New();
  phone.settings->Bundles.AllSpaces = {{"Alpha", Guid::New()}, {"Beta", beta}};
  Restart();
  Show(Mode::Settings);
  SpacesTab& tab = *Rows<SpacesTab>().at(0);
  EXPECT_EQ(tab.currentSpaceText->text, "No Space");
  tab.Accept();
  EXPECT_EQ(tab.errorText->text, "You trying to set same space as before.");
  tab.inputField->SetText("beta");
  tab.Accept();
  EXPECT_EQ(tab.errorText->text, "Can't parse space id as Guid.");

  tab.dropDown->SetValue(1);
  tab.Accept();
  EXPECT_EQ(phone.device.store->GetText("QV_CurrentSpace"), beta.Text());
  EXPECT_EQ(tab.currentSpaceText->text, beta.Text());
  EXPECT_EQ(tab.errorText->text, "Can't set space with \"QV_LIVE\" define.");
  EXPECT_FALSE(tab.acceptButton->interactable || tab.dropDown->interactable || tab.inputField->interactable);
}

struct NotedProfile : PlayerProfileOf<NotedProfile> {
  std::string note = "<b>as it is</b>";
  void Describe(Fields& fields) override { fields("Note", note); }
  bool Merge(IPlayerProfile&) override { return false; }
};

TEST_F(PlayerTabs, ShowTheProfileAsItIsWritten) {
  Restart();
  Show(Mode::PlayerProfile);
  EXPECT_EQ(FirstText(), "Null reference!");

  phone.makeProfile = [] { return std::make_shared<NotedProfile>(); };
  Restart();
  Show(Mode::PlayerProfile);
  const Text& text = Rows<TextSceneObject>().at(0)->GetText();
  EXPECT_EQ(text.text, "{\n  \"Note\": \"<b>as it is</b>\"\n}");
  EXPECT_FALSE(text.rich);
  Show(Mode::Flows);
  EXPECT_TRUE(Rows<TextSceneObject>().at(0)->GetText().rich);
}

}  // namespace
}  // namespace lumora
