/*
 * Keeps a mission's sub-models, one for each type, and works out where a repeatable mission stands
 * in its cycle of availability and cooldown.
 */
#include "story/missions/mission_models.h"

#include <chrono>
#include <cmath>

#include "base/text.h"
#include "base/zembla_logger.h"

namespace lumora {

void MissionCommonModel::Add(SubModel subModel) {
  if (!FindSubModel(*subModel.type)) return subModels.push_back(std::move(subModel));
  ZemblaLogger::LogError(Compose("You are trying to add subModel {0} ", {subModel.typeName}) +
                         Compose(" to Model {0}, but it already has instance of same type", {ToString()}));
}

void* MissionCommonModel::FindSubModel(const std::type_info& type) const {
  // The type_info objects are compared, not their addresses, since one type may have more than one
  // such object.
  for (const SubModel& subModel : subModels)
    if (*subModel.type == type) return subModel.model.get();
  return nullptr;
}

std::string MissionCommonModel::ToString() const {
  std::vector<std::string> names;
  for (const SubModel& subModel : subModels) names.push_back(subModel.typeName);
  return TypeName<MissionCommonModel>() + " UID: " + uid + " Name: " + Name + " subModels: " + Join(names, ",");
}

// With 60 seconds available and a cooldown of 40, the period is 100. Never completed and first
// available 250 seconds ago gives 50: still available. Completed 10 seconds ago gives 10 + 60 =
// 70: ten seconds into the cooldown. Rounding down keeps the result from going negative when `now`
// lies before the start: -10 becomes 90. The period must be above zero, as IsRepeatable ensures.
double RepeatableMissionModel::SinceAvailable(DateTime now, DateTime firstAvailable,
                                              const DateTime* lastComplete) const {
  const TimeSpan passed = now.ToUtc() - (lastComplete ? *lastComplete : firstAvailable).ToUtc();
  const double seconds = std::chrono::duration<double>(passed).count() + (lastComplete ? AvailableDuration : 0);
  const double period = AvailableDuration + Cooldown;
  return seconds - std::floor(seconds / period) * period;
}

void RepeatableMissionModel::Describe(Fields& fields) {
  fields("Repeatable", Repeatable);
  fields("Cooldown", Cooldown);
  fields("AvailableDuration", AvailableDuration);
}

}  // namespace lumora
