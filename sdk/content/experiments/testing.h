#pragma once
#include <string>
#include <vector>

#include "backend/api/pelagon2_analytics.h"
#include "backend/local/content_store.h"
#include "backend/wire/codec.h"
#include "sdk/content/formulas/testing.h"

namespace lumora {

// For tests: an experiment on the configuration that is open to all. Each value makes a variant, numbered from 1, with
// an equal share.
struct TestExperiment : backend::pelagon2::analytics::Experiment {
  using Target = backend::pelagon2::analytics::ExperimentTarget;

  explicit TestExperiment(int64_t id, const std::string& path = "offer.price", const std::vector<int>& values = {10}) {
    Id = id;
    Version = 1;
    General.Name = "Trial";
    General.MinVersion = "1.0";
    General.StartsAt = DateTime(2020, 1, 1).As(DateTime::Kind::Utc);
    General.EndsAt = DateTime(2999, 1, 1).As(DateTime::Kind::Utc);
    General.TargetSegment = Condition(formula_json::Literal(true));
    General.Exposure = 1;
    General.Target = Target::config{};
    for (const int value : values) {
      auto& variant = Variants.emplace_back();
      variant.Id = Variants.size();
      variant.Active = true;
      variant.Distribution = 1.0f / values.size();
      variant.Treatments.push_back({{Whole(value)}, path});
    }
  }
  TestExperiment& OnGameEvent(int64_t id) {
    General.Target = Target::gameevent{{1, id}};
    return *this;
  }

  static backend::pelagon::common::NodeVar Whole(int value) { return backend::pelagon::common::NodeVar::nin{{value}}; }
  static backend::pelagon::common::Formula Condition(const std::string& operand) {
    return backend::FromJson<backend::pelagon::common::Formula>(formula_json::FormulaJson(operand));
  }
};

// These are then the whole list.
inline void PublishExperiments(const ContentStore& store, const std::vector<TestExperiment>& experiments) {
  std::vector<Json> list;
  for (const backend::pelagon2::analytics::Experiment& one : experiments) {
    store.PutBundle(ContentStore::Experiments, one.Id, one.Version, {backend::ToJson(one)});
    list.push_back(Json::Parse(backend::ToJson(backend::pelagon2::analytics::ExperimentPromoted{
        .EndsAt = one.General.EndsAt, .Version = static_cast<int32_t>(one.Version), .Id = one.Id})));
  }
  store.Promote(ContentStore::Experiments, list);
}

}  // namespace lumora
