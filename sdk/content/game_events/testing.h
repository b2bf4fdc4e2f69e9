#pragma once
#include <string>
#include <vector>

#include "backend/api/pelagon2_liveops.h"
#include "backend/local/content_store.h"
#include "backend/wire/codec.h"
#include "sdk/content/config/testing.h"
#include "sdk/content/formulas/testing.h"

namespace lumora {

// For tests: a game event that is open to all, from an hour ago and for another one. Its values are in the plain form
// of ConfigDocument.
struct TestGameEvent {
  explicit TestGameEvent(int64_t id, DateTime now = DateTime::UtcNow()) : id(id) {
    Set("startDate", (now - std::chrono::hours(1)).IsoText()).Set("endDate", (now + std::chrono::hours(1)).IsoText());
    Set("targetSegment", Json::Object({{"nfo", Condition(formula_json::Literal(true))}}));
  }
  TestGameEvent& Set(std::string_view setting, Json value) {
    values["general"][setting] = std::move(value);
    return *this;
  }
  // The players for whom the condition holds get another value.
  TestGameEvent& Mutate(const std::string& path, const std::string& condition, const Json& value) {
    mutations.Add(ConfigMutation(path, path, Condition(condition), Json::Object({{"", value}})));
    return *this;
  }
  std::string Document() const {
    Json document = ConfigDocument(values, version, mutations);
    document["id"] = id;
    return document.Write();
  }
  static Json Condition(const std::string& operand) { return Json::Parse(formula_json::FormulaJson(operand)); }

  int64_t id;
  uint32_t version = 1;
  Json values = Json::Parse(R"({"content": {"prize": 5}, "general": {"name": "Cup", "minVersion": "1.0",
      "useDeviceTime": false, "useFixedDuration": false, "duration": 0, "exclusive": false, "exposure": 1}})");
  Json mutations = Json::List();
  std::vector<ContentStore::File> files;
  uint32_t configVersion = 0;  // that it was published with
};

// These are then the whole list.
inline void PublishGameEvents(const ContentStore& store, const std::vector<TestGameEvent>& events) {
  std::vector<Json> list;
  for (const TestGameEvent& one : events) {
    store.PutBundle(ContentStore::GameEvents, one.id, one.version, {one.Document(), one.files, one.configVersion});
    const Json& general = one.values.At("general");
    const std::string& end = general.At("endDate").Text();
    list.push_back(Json::Parse(backend::ToJson(
        backend::pelagon2::liveops::GameEventPromoted{.DeviceTime = general.At("useDeviceTime").Bool(),
                                                      .EndsAt = DateTime::ParseIso(end).value_or(DateTime()),
                                                      .Version = one.version,
                                                      .Id = {one.id, 1},
                                                      .EndsAtStringified = end})));
  }
  store.Promote(ContentStore::GameEvents, list);
}

}  // namespace lumora
