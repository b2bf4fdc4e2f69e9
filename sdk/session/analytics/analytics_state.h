#pragma once
#include <vector>

#include "backend/api/whirlo.h"
#include "sdk/core/persistence/state_loader_with_migration.h"
#include "sdk/core/settings/settings.h"

namespace lumora {

struct ClientEventQueueMember {
  backend::whirlo::ClientEvent Event;
  std::vector<AnalyticsEventTraitData> RequiredNotNullTraits;  // columns whose traits had no value yet
  void Describe(Fields& fields);
};

struct AnalyticsStateVersion1 {
  std::vector<ClientEventQueueMember> Queue;  // what the backend has not accepted yet, oldest first
  void Describe(Fields& fields);
};

// Also reads the queue of version 0, in which an event was one map of values.
StateLoaderWithMigration AnalyticsStateLoader(const std::filesystem::path& versionFile);

void SetEventTime(backend::whirlo::ClientEvent& event, DateTime time);

}  // namespace lumora
