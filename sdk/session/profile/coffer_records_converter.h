#pragma once
#include <string>

#include "backend/api/coffer.h"
#include "base/json.h"

namespace lumora {

// Each member of a profile's stored JSON is one record of the backend.
struct CofferRecordsConverter {
  using Records = OrderedMap<backend::coffer::CofferRecordId, backend::coffer::CofferRecord>;
  static constexpr const char* DataTag = "data";

  static backend::coffer::IdentifiedCofferRecord JsonToCofferRecord(const std::string& name, const Json& value);
  static Json ToJson(const Records& records);  // without those that cannot be decoded
};

}  // namespace lumora
