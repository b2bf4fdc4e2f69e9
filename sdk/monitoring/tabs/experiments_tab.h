#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/widgets/controls.h"
#include "sdk/content/experiments/runtime_experiment_instance.h"
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

// An experiment. Testers choose another part of the player's in it, and then apply or discard that.
class MonitoringExperimentEntry final : public PoolObject {
 public:
  using Experiment = backend::pelagon2::analytics::Experiment;

  Ref<Text> id, entryName, participationText;
  Ref<Dropdown> segmentsDropdown, variantsDropdown;
  Ref<Toggle> toggle;  // whether the player takes part
  Ref<Object> controlButtons;
  Ref<Button> applyChangesButton;

  void SetExperimentValues(SharedExperiment experiment);          // one that is held
  void SetExperimentValues(const Experiment& waitingExperiment);  // can only be read
  void VerifyChanges();
  void Apply();    // then it shows what the SDK says
  void Discard();  // shows that again

  void Describe(Fields& fields) override;
  void ResetState() override;

 private:
  // Indices of the lists; -1 for none.
  struct Choice {
    int segment = -1, variant = -1;
    bool participation = false;
    bool operator==(const Choice&) const = default;
  };
  Choice Applied() const;  // as the SDK has it
  Choice Chosen() const;
  void Fill(const Experiment& experiment);

  SharedExperiment held;
};

// The experiments that the SDK holds, and those that wait.
class ExperimentsTab final : public MonitoringTab {
 public:
  void Open() override;
};

}  // namespace lumora
