#include "sdk/session/profile/coffer_records_converter.h"

#include "sdk/session/profile/json_flattenizer.h"
#include "sdk/session/profile/player_profile_serializer.h"

namespace lumora {

backend::coffer::IdentifiedCofferRecord CofferRecordsConverter::JsonToCofferRecord(const std::string& name,
                                                                                   const Json& value) {
  return {.Tags = {{DataTag}},
          .IsPublic = name == BasePlayerProfileSerializer::PUBLIC,
          .Id = {name},
          .Updated = DateTime(0, DateTime::Kind::Utc),
          .Values = JsonFlattenizer::JsonToDictionary(value)};
}

Json CofferRecordsConverter::ToJson(const Records& records) {
  Json stored = Json::Object();
  for (const auto& [id, record] : records)
    if (auto value = JsonFlattenizer::ToJson(record.Values)) stored.Members().push_back({id.Id, std::move(*value)});
  return stored;
}

}  // namespace lumora
