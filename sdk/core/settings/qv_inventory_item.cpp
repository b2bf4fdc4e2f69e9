#include "sdk/core/settings/qv_inventory_item.h"

#include "sdk/core/json/json_serializer.h"

namespace lumora {

QVInventoryItem QVInventoryItem::FromJson(const Json& json) {
  QVInventoryItem item{.Id = JsonDotNetSerializer.Deserialize<Guid>(json.At("id")),
                       .Name = json.At("name").Text(),
                       .InitialAmount = JsonDotNetSerializer.Deserialize<int>(json.At("initialAmount"))};
  for (const auto& [key, value] : json.At("meta").Members()) item.Meta[key] = value.Text();
  return item;
}

Json QVInventoryItem::ToJson() const {
  Json json = Json::Object();
  json["id"] = Id.Text();
  json["name"] = Name;
  json["initialAmount"] = InitialAmount;
  json["meta"] = JsonDotNetSerializer.SerializeToJsonToken(Meta);
  return json;
}

}  // namespace lumora
