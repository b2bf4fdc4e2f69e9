#include "sdk/monitoring/tabs/events_tab.h"

#include "base/text.h"
#include "engine/widgets/layout.h"
#include "sdk/content/config/qv_config_group.h"
#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/monitoring/qv_monitoring.h"
#include "sdk/monitoring/tabs/config_containers.h"
#include "sdk/monitoring/tabs/config_texts.h"
#include "sdk/monitoring/tabs/waiting_documents.h"

namespace lumora {
namespace {

// Of an event that waits.
struct NoExperiments final : IExperimentsTree {
  const RuntimeConfigNode* TryGetNode(std::string_view, const TreeIdentifier&) const override { return nullptr; }
};

// An event that is not sound may lack it.
template <class Setting>
std::string TextOr(Setting read) {
  try {
    return read();
  } catch (const std::exception&) {
    return "?";
  }
}

}  // namespace

// --- an event

void MonitoringEventEntry::Describe(Fields& fields) {
  fields("id", id);
  fields("entryName", entryName);
  fields("startDate", startDate);
  fields("endDate", endDate);
  fields("minVersion", minVersion);
  fields("participationText", participationText);
  fields("toggle", toggle);
  fields("contentToHide", contentToHide);
  fields("icon", icon);
  fields("Scroll", Scroll);
  fields("normalHeight", normalHeight);
  fields("openedHeight", openedHeight);
  fields.Operation("ChangeSize", &MonitoringEventEntry::ChangeSize);
  fields.Operation("ChangeEventParticipation", &MonitoringEventEntry::ChangeEventParticipation);
}

void MonitoringEventEntry::SetEventValues(SharedGameEvent event, SceneObjectsPool& pool) {
  SetEventValues(event->Tree, pool);
  held = std::move(event);
  toggle->interactable = true;
  ShowParticipation();
}

void MonitoringEventEntry::SetEventValues(std::shared_ptr<GameEventTree> tree, SceneObjectsPool& pool) {
  held = nullptr;
  id->text = std::to_string(tree->Id);
  entryName->text = TextOr([&] { return tree->Name(); });
  startDate->text = TextOr([&] { return ShortDate(tree->StartDate()); });
  endDate->text = TextOr([&] { return ShortDate(tree->EndDate()); });
  minVersion->text = TextOr([&] { return tree->MinVersion(); });
  participationText->text = "";
  toggle->interactable = false;
  toggle->SetOnSilently(false);
  Resize(false);

  const auto list = std::make_shared<BaseInfiniteScrollDataProvider>();
  list->Add(std::make_shared<ConfigTreeDataContainer>("Event Config", tree, tree->GetRootGroup().Paths()));
  rows = &pool;
  Scroll->Initialize(list, pool);
}

void MonitoringEventEntry::ShowParticipation() {
  participationText->text = GetParticipationText(held->SerializedData->Participation);
  toggle->SetOnSilently(held->SerializedData->TakesPart());
}

void MonitoringEventEntry::ChangeEventParticipation() {
  if (!held) return;
  QVMonitoring::ChangeGameEventParticipation(held->Tree->Id, toggle->IsOn());
  if (held) ShowParticipation();  // whom the SDK tells may close the console
}

void MonitoringEventEntry::ChangeSize() {
  Resize(!Opened());
  if (auto* const tab = Owner().InParents<ISEventsTab>()) tab->OnEntryToggle(*this);
}

void MonitoringEventEntry::Resize(bool isOpened) {
  contentToHide->SetActive(isOpened);
  icon->SetLocalEuler({0, 0, isOpened ? 0.0f : 90.0f});
  Owner().Get<LayoutItem>()->preferredHeight = isOpened ? openedHeight : normalHeight;
}

void MonitoringEventEntry::ResetState() {
  if (rows) Scroll->Initialize(nullptr, *rows);
  held = nullptr;
}

// --- all of them

void ISEventsTab::OnEntryToggle(const MonitoringEventEntry& entry) {
  if (!entry.Opened()) return;
  for (MonitoringEventEntry* const other : root->All<MonitoringEventEntry>())
    if (other != &entry && other->Opened()) other->ChangeSize();
}

void ISEventsTab::Open() {
  const auto& controller = Sdk().Get<GameEventsController>();
  CreateText(
      Compose("<color=#800080ff>Available Events: {0}</color>", {std::to_string(controller.HeldEvents().Size())}));
  for (const auto& [id, event] : controller.HeldEvents()) Spawn<MonitoringEventEntry>().SetEventValues(event, Pool());

  const std::vector<int64_t>& waiting = controller.PreparingGameEvents();
  CreateText(Compose("<color=#808000ff>Preparing Events: {0}</color>", {std::to_string(waiting.size())}));
  static const NoExperiments none;
  for (const int64_t id : waiting)
    if (auto document = ReadWaitingDocument(Sdk(), FileSource::Event, id, SpeedGameEvent::Parse))
      Spawn<MonitoringEventEntry>().SetEventValues(std::make_shared<GameEventTree>(Sdk(), none, std::move(*document)),
                                                   Pool());
}

}  // namespace lumora
