#include "sdk/monitoring/tabs/experiments_tab.h"

#include <algorithm>

#include "backend/wire/codec.h"
#include "base/text.h"
#include "sdk/content/experiments/experiments_controller.h"
#include "sdk/monitoring/qv_monitoring.h"
#include "sdk/monitoring/tabs/config_texts.h"
#include "sdk/monitoring/tabs/waiting_documents.h"

namespace lumora {
namespace {

template <class Entry, class Id>
int IndexOf(const std::vector<Entry>& entries, const Id& id) {
  const auto found = std::ranges::find(entries, id, &Entry::Id);
  return found == entries.end() ? -1 : static_cast<int>(found - entries.begin());
}

template <class Entry>
void Offer(Dropdown& dropdown, const std::vector<Entry>& entries) {
  std::vector<std::string> names;
  for (const Entry& entry : entries) names.push_back(entry.Name);
  dropdown.SetOptions(std::move(names));
  dropdown.SetValueSilently(-1);
  dropdown.interactable = !entries.empty();
}

}  // namespace

void MonitoringExperimentEntry::Describe(Fields& fields) {
  fields("id", id);
  fields("entryName", entryName);
  fields("participationText", participationText);
  fields("segmentsDropdown", segmentsDropdown);
  fields("variantsDropdown", variantsDropdown);
  fields("toggle", toggle);
  fields("controlButtons", controlButtons);
  fields("applyChangesButton", applyChangesButton);
  fields.Operation("VerifyChanges", &MonitoringExperimentEntry::VerifyChanges);
  fields.Operation("Apply", &MonitoringExperimentEntry::Apply);
  fields.Operation("Discard", &MonitoringExperimentEntry::Discard);
}

void MonitoringExperimentEntry::Fill(const Experiment& experiment) {
  id->text = std::to_string(experiment.Id);
  entryName->text = experiment.General.Name;
  Offer(*segmentsDropdown, experiment.General.Segments);
  Offer(*variantsDropdown, experiment.Variants);
  controlButtons->SetActive(false);
}

void MonitoringExperimentEntry::SetExperimentValues(SharedExperiment experiment) {
  held = std::move(experiment);
  Fill(held->Experiment);
  toggle->interactable = true;
  Discard();
}

void MonitoringExperimentEntry::SetExperimentValues(const Experiment& waitingExperiment) {
  held = nullptr;
  Fill(waitingExperiment);
  participationText->text = "";
  toggle->interactable = false;
  toggle->SetOnSilently(false);
}

auto MonitoringExperimentEntry::Applied() const -> Choice {
  const SerializedExperimentData& saved = *held->SerializedData;
  const bool takesPart = saved.TakesPart();
  return {IndexOf(held->Experiment.General.Segments, takesPart ? saved.SegmentId.value_or("") : ""),
          IndexOf(held->Experiment.Variants, takesPart ? saved.VariantId : 0), takesPart};
}

auto MonitoringExperimentEntry::Chosen() const -> Choice {
  return {segmentsDropdown->Value(), variantsDropdown->Value(), toggle->IsOn()};
}

// Who joins needs a variant, and a segment where there are some.
void MonitoringExperimentEntry::VerifyChanges() {
  if (!held) return;
  const Choice chosen = Chosen();
  controlButtons->SetActive(chosen != Applied());
  applyChangesButton->interactable =
      !chosen.participation ||
      (chosen.variant >= 0 && (chosen.segment >= 0 || held->Experiment.General.Segments.empty()));
}

void MonitoringExperimentEntry::Apply() {
  const Choice chosen = Chosen();
  if (!held || !applyChangesButton->interactable) return;
  const auto& [general, variants] = std::tie(held->Experiment.General, held->Experiment.Variants);
  QVMonitoring::ChangeExperimentParticipation(
      held->Experiment.Id, chosen.participation, chosen.variant < 0 ? uint16_t(0) : variants[chosen.variant].Id,
      chosen.segment < 0 ? std::nullopt : std::optional(general.Segments[chosen.segment].Id));
  Discard();
}

void MonitoringExperimentEntry::Discard() {
  if (!held) return;
  const Choice applied = Applied();
  segmentsDropdown->SetValueSilently(applied.segment);
  variantsDropdown->SetValueSilently(applied.variant);
  toggle->SetOnSilently(applied.participation);
  participationText->text = GetParticipationText(held->SerializedData->Participation);
  controlButtons->SetActive(false);
}

void MonitoringExperimentEntry::ResetState() {
  held = nullptr;
  segmentsDropdown->SetOptions({});
  variantsDropdown->SetOptions({});
}

void ExperimentsTab::Open() {
  const auto& controller = Sdk().Get<ExperimentsController>();
  const LoadedExperiments& all = controller.Experiments();
  CreateText(Compose("<color=#800080ff>Available Experiments: {0}</color>", {std::to_string(all.size())}));
  for (const auto& [id, experiment] : all) Spawn<MonitoringExperimentEntry>().SetExperimentValues(experiment);

  const std::vector<int64_t>& waiting = controller.PreparingExperiments();
  if (waiting.empty()) return;
  CreateText(Compose("<color=#800080ff>Preparing Experiments: {0}</color>", {std::to_string(waiting.size())}));
  const auto read = [](const std::string& text) {
    return backend::FromJson<MonitoringExperimentEntry::Experiment>(text);
  };
  for (const int64_t id : waiting)
    if (const auto experiment = ReadWaitingDocument(Sdk(), FileSource::Experiment, id, read))
      Spawn<MonitoringExperimentEntry>().SetExperimentValues(*experiment);
}

}  // namespace lumora
