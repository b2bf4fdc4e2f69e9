#include "sdk/session/analytics/analytics_state.h"

#include <algorithm>

#include "sdk/core/time/time_utils.h"

namespace lumora {
namespace {

struct LegacyAnalyticsEvent {
  std::vector<AnalyticsEventTraitData> DynamicTraits;
  Json Values = Json::Object();
  void Describe(Fields& fields) {
    fields("DynamicTraits", DynamicTraits);
    fields("values", Values);
  }
};

struct LegacyAnalyticsState {
  std::vector<LegacyAnalyticsEvent> Queue;
  void Describe(Fields& fields) { fields("Queue", Queue); }
};

bool IsWholeNumber(const Json& value) {
  return value.IsNumber() && value.Number().find_first_of(".eE") == std::string::npos;
}

// Throws JsonError for an event that lacks something.
ClientEventQueueMember ConvertLegacyEventToQueueMember(LegacyAnalyticsEvent legacy) {
  const auto take = [&](const char* name) {
    const Json value = legacy.Values.At(name);
    legacy.Values.Remove(name);
    if (value.IsNumber() && !IsWholeNumber(value)) value.Fail("expected an integer");
    return value;
  };
  backend::whirlo::ClientEvent event;
  event.EventID = take("event_id").Int();
  event.Timezone = take("timezone").Int();
  event.AppVersion = take("app_version").Text();
  const Json at = take("event_at");
  const auto time = DateTime::Parse(at.Text(), Tools::TimeUtils::DATE_TIME_SHORT_FORMAT);
  if (!time) at.Fail("expected a time");
  SetEventTime(event, *time);
  legacy.Values.Remove("event_date");
  event.Online = take("online").Bool();
  event.DeviceDays = take("device_days").Int();
  event.DeviceSessions = take("device_sessions").Int();
  event.DeviceId = take("device_id").Text();
  event.DeviceIdType = take("device_id_type").Text();

  for (const auto& [column, value] : legacy.Values.Members()) {
    if (IsWholeNumber(value)) {
      event.Int8s[column] = value.Int64();
    } else if (value.IsNumber()) {
      event.Doubles[column] = value.Double();
    } else if (value.IsText()) {
      if (const auto stamp = DateTime::Parse(value.Text(), Tools::TimeUtils::ANALYTICS_TIMESTAMP_FORMAT))
        event.Datetimes[column] = *stamp;
      else
        event.Varchars[column] = value.Text();
    }
  }
  return {std::move(event), std::move(legacy.DynamicTraits)};
}

AnalyticsStateVersion1 AnalyticsMigrationFromZeroVersion(const LegacyAnalyticsState& legacy) {
  AnalyticsStateVersion1 state;
  for (const LegacyAnalyticsEvent& event : legacy.Queue) {
    try {
      state.Queue.push_back(ConvertLegacyEventToQueueMember(event));
    } catch (const JsonError&) {  // the others are still worth sending
    }
  }
  return state;
}

bool IsAnalyticsVersion1(const Json& document) {
  const Json* queue = document.Find("Queue");
  return queue && queue->IsList() &&
         std::ranges::all_of(queue->Items(), [](const Json& member) { return member.Find("Event"); });
}

}  // namespace

void ClientEventQueueMember::Describe(Fields& fields) {
  fields("Event", Event);
  fields("RequiredNotNullTraits", RequiredNotNullTraits);
}

void AnalyticsStateVersion1::Describe(Fields& fields) { fields("Queue", Queue); }

StateLoaderWithMigration AnalyticsStateLoader(const std::filesystem::path& versionFile) {
  return {"AnalyticsStateLoader",
          versionFile,
          {MigrationStep::Converting<LegacyAnalyticsState>(0, 1, AnalyticsMigrationFromZeroVersion)},
          1,
          IsAnalyticsVersion1};
}

void SetEventTime(backend::whirlo::ClientEvent& event, DateTime time) {
  const DateTime::Fields day = time.Split();
  event.EventAt = time;
  event.EventDate = {static_cast<int16_t>(day.year), static_cast<uint8_t>(day.month), static_cast<uint8_t>(day.day)};
}

}  // namespace lumora
