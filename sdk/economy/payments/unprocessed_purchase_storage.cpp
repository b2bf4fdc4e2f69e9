#include "sdk/economy/payments/unprocessed_purchase_storage.h"

namespace lumora {
namespace {

std::optional<AnalyticsCustomVariables> ReadPurchaseAnalytics(const Json& json) try {
  AnalyticsCustomVariables read;
  for (const auto& [name, entry] : json.At("variables").Members()) {
    read.Add(name, PersistenceJsonSerializer.Deserialize<GenericVariable>(entry.At("Variable")),
             entry.At("ColumnName").Text());
  }
  return read;
} catch (const std::exception&) {
  return std::nullopt;  // the purchase matters more
}

Json PurchaseAnalyticsJson(const AnalyticsCustomVariables& data) {
  Json variables = Json::Object();
  for (const auto& [name, entry] : data.Variables) {
    variables[name] = Json::Object({{"Variable", PersistenceJsonSerializer.SerializeToJsonToken(entry.Variable)},
                                    {"ColumnName", entry.ColumnName}});
  }
  return Json::Object({{"variables", variables}});
}

}  // namespace

void FieldTraits<UnprocessedPurchase>::Read(UnprocessedPurchase& purchase, const Json& json, FieldReader&) {
  const Json* type = json.Find("Type");
  if (!type) json.Fail("Can't find \"type\" value.");
  purchase = {.PackageId = PersistenceJsonSerializer.Deserialize<Guid>(json.At("PackageId"))};
  if (const Json* bucket = json.Find("BucketId"); bucket && !bucket->IsNull()) purchase.BucketId = bucket->Text();
  if (const Json* data = json.Find("AnalyticsData")) purchase.AnalyticsData = ReadPurchaseAnalytics(*data);
  if (type->Text() == "purchaseAndDispose") {
    purchase.AndDispose.emplace();
    purchase.AndDispose->DisposeAll = json.At("DisposeAll").Bool();
    PersistenceJsonSerializer.DeserializeTo(json.At("DisposeItems"), purchase.AndDispose->DisposeItems);
  } else if (type->Text() != "purchase") {
    type->Fail("Can't find \"" + type->Text() + "\" type of UnprocessedPurchase.");
  }
}

void FieldTraits<UnprocessedPurchase>::Write(const UnprocessedPurchase& purchase, JsonWriter& out) {
  Json json = Json::Object({{"Type", purchase.AndDispose ? "purchaseAndDispose" : "purchase"},
                            {"BucketId", purchase.BucketId.empty() ? Json() : Json(purchase.BucketId)},
                            {"PackageId", purchase.PackageId.Text()}});
  if (purchase.AnalyticsData) json["AnalyticsData"] = PurchaseAnalyticsJson(*purchase.AnalyticsData);
  if (purchase.AndDispose) {
    json["DisposeAll"] = purchase.AndDispose->DisposeAll;
    json["DisposeItems"] = PersistenceJsonSerializer.SerializeToJsonToken(purchase.AndDispose->DisposeItems);
  }
  out.Value(json);
}

void UnprocessedPurchaseState::Describe(Fields& fields) {
  fields("PurchaseInfo", PurchaseInfo);
  BaseControllerState::Describe(fields);
}

UnprocessedPurchaseStorage::UnprocessedPurchaseStorage(SdkRuntime& sdk)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.UnprocessedPurchase}) {
  Load();
}

void UnprocessedPurchaseStorage::SetUnprocessedPurchase(UnprocessedPurchase purchase) {
  State.PurchaseInfo = std::move(purchase);
  if (!Flush()) persistenceManager.Delete();  // or an older record would pass for this one, with its disposal
}

void UnprocessedPurchaseStorage::MarkAsProcessed() {
  State.PurchaseInfo.reset();
  Save();
}

}  // namespace lumora
