// The few entities of the contracts that do more than hold data.
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/draw/texture.h"
#include "engine/objects/template.h"
#include "engine/objects/value_fields.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/shop.h"

namespace lumora {

std::string GameFieldExitSignalEntity::Text() const {
  return "Type: GameFieldExitSignalEntity; LevelNum " + std::to_string(LevelNum) + "; IsFailed " +
         (IsFailed ? "True" : "False");
}

// --- inventory

void BaseInventoryItemEntity::Describe(Fields& fields) {
  fields("serializedId", Id);
  fields("serializedAmount", Amount);
}

// Takes the four maps as they come and does not check that they agree; GetCurrencySource and
// GetCurrencySink can work out the last two from the balances. Without an id the transaction gets
// a new one.
TransactionEntity::TransactionEntity(Amounts balanceBefore, Amounts balanceAfter, Amounts currencySource,
                                     Amounts currencySink, std::optional<Guid> id)
    : Id(id ? *id : Guid::New()),
      BalanceBefore(std::move(balanceBefore)),
      BalanceAfter(std::move(balanceAfter)),
      CurrencySource(std::move(currencySource)),
      CurrencySink(std::move(currencySink)) {}

namespace {

std::optional<std::string> TextOf(const TransactionEntity::Amounts& amounts) {
  // No amounts give nullopt and not an empty object, so a caller has to check before using the
  // text.
  if (amounts.Empty()) return std::nullopt;
  std::string text;
  JsonWriter out(text);
  out.BeginObject();
  for (const auto& [id, amount] : amounts) {
    out.Key(id.Text());
    out.Int(amount);
  }
  out.EndObject();
  return text;
}

// For every item of `of` the amount that `after` has beyond `before`, when its sign is the wanted one.
TransactionEntity::Amounts Changes(const TransactionEntity::Amounts& of, const TransactionEntity::Amounts& before,
                                   const TransactionEntity::Amounts& after, int sign) {
  const auto amountIn = [](const TransactionEntity::Amounts& amounts, const Guid& id) {
    // A missing item counts as 0, so one that appears or vanishes changes by its whole amount.
    const int* amount = amounts.Find(id);
    return amount ? *amount : 0;
  };
  TransactionEntity::Amounts changes;
  for (const auto& [id, ignored] : of) {
    const int change = amountIn(after, id) - amountIn(before, id);
    // The sign only selects, and the change keeps its own: with -1, A falling from 5 to 1 is
    // stored as -4. A change of 0 passes for neither sign.
    if (change * sign > 0) changes[id] = change;
  }
  return changes;
}

}  // namespace

// Tells the balance before the transaction, not the one after it.
std::optional<std::string> TransactionEntity::GetCurrencyBalanceText() const { return TextOf(BalanceBefore); }
std::optional<std::string> TransactionEntity::GetCurrencySourceText() const { return TextOf(CurrencySource); }
std::optional<std::string> TransactionEntity::GetCurrencySinkText() const { return TextOf(CurrencySink); }
// Goes through after, since an item that has grown from 0 or more must be in there, new ones
// included.
TransactionEntity::Amounts TransactionEntity::GetCurrencySource(const Amounts& before, const Amounts& after) {
  return Changes(after, before, after, 1);
}
// Goes through before, so an item that is gone entirely is found, too: B with 2 and then absent
// gives -2.
TransactionEntity::Amounts TransactionEntity::GetCurrencySink(const Amounts& before, const Amounts& after) {
  return Changes(before, before, after, -1);
}

// --- shop

bool SoftCurrencyPackageEntity::IsSoftCurrencyPackageValid() const {
  // Looks at the first entry alone; later ones may have any amount. The test for an empty list has
  // to come first.
  const auto begins = [](const auto& list) { return !list.empty() && list[0].Amount > 0; };
  return !SoftCurrencyPackageId.empty() && begins(Costs) && begins(Items);
}
bool OfferConfigEntity::IsSoftCurrencyOffer() const {
  return SoftCurrencyPackage && SoftCurrencyPackage->IsSoftCurrencyPackageValid();
}
std::string OfferConfigEntity::Id() const {
  // A package that is present but incomplete does not count, and the offer then goes by the guid.
  return IsSoftCurrencyOffer() ? SoftCurrencyPackage->SoftCurrencyPackageId : TallyholdPackageId.Text();
}

// --- rewards

ItemId::ItemId(std::string text) : Guid(lumora::Guid::Parse(text).value_or(lumora::Guid())) {}

void FieldTraits<ItemTypeWithItems>::Read(ItemTypeWithItems& field, const Json& json, FieldReader& reader) {
  // Everything is read into a fresh value and moved over at the end: absent keys leave defaults,
  // and an exception on the way leaves field untouched.
  ItemTypeWithItems read;
  for (const auto& [key, value] : json.Members()) {
    if (key == "ItemType") {
      FieldTypeOf<CollectItemType>().read(&read.ItemType, value, reader);
    } else if (key == "ChestIds") {
      FieldTypeOf<std::vector<ChestId>>().read(&read.ChestIds, value, reader);
    } else if (key == "serializedIds") {
      for (const Json& id : value.Items()) {
        // An empty id is dropped silently, while one that does not parse is logged and dropped.
        if (id.Text().empty()) continue;
        if (const auto guid = Guid::Parse(id.Text())) {
          read.Items.emplace_back(*guid);
        } else {
          ZemblaLogger::LogError("Could not parse id field!");
        }
      }
    } else {
      // A new key needs its branch above, its line in Write and its name in this message.
      value.Fail('"' + key + "\" is not known here; expected one of: ItemType, ChestIds, serializedIds");
    }
  }
  field = std::move(read);
}

// Writes all three keys even when their lists are empty. Ids that Read dropped are not in Items
// and so do not come back.
void FieldTraits<ItemTypeWithItems>::Write(const ItemTypeWithItems& field, JsonWriter& out) {
  out.BeginObject();
  out.Key("ItemType");
  FieldTypeOf<CollectItemType>().write(&field.ItemType, out);
  out.Key("ChestIds");
  FieldTypeOf<std::vector<ChestId>>().write(&field.ChestIds, out);
  out.Key("serializedIds");
  FieldTypeOf<std::vector<ItemId>>().write(&field.Items, out);
  out.EndObject();
}

void ChestTypeDefinition::Describe(Fields& fields) {
  fields("Id", Id);
  fields("Sprite", Sprite);
  fields("ChestOpeningFlowBase", ChestOpeningFlowBase);
  fields("ChestOpeningFlowLid", ChestOpeningFlowLid);
  fields("ChestOpeningFlowTemplate", ChestOpeningFlowTemplate);
}

// The first match wins. The pointer leads into TypesList, so it holds only until that list changes
// or goes away.
const ChestTypeDefinition* ChestTypesConfig::Find(const std::string& chestId) const {
  for (const ChestTypeDefinition& type : TypesList)
    if (type.Id.Id == chestId) return &type;
  return nullptr;
}

void ChestOpeningFlowEntity::SetChest(std::string config, const Guid& instanceId) {
  configId = std::move(config);
  chestInstanceId = instanceId;
}

void ChestOpeningFlowEntity::SetRewards(const Items& items, IInventoryItemsInfoManager& catalogue,
                                        IItemsIconsManager& icons) {
  // Without this a second call would add to the rewards of the first.
  rewards.clear();
  for (const BaseInventoryItemEntity& item : items) {
    const std::optional<ItemInformation> known = catalogue.GetItemById(item.Id);
    // Items the catalogue does not know are left out, so there may be fewer rewards than items.
    if (!known) continue;
    AddReward(item, known->NameForDisplay.empty() ? known->Name : known->NameForDisplay, known->Name,
              icons.GetIconSprite(item.Id), item.Amount, known->Description);
  }
}

// Appends without merging, so two entries of the same item stay two rewards.
void ChestOpeningFlowEntity::AddReward(const BaseInventoryItemEntity& item, std::string name, std::string fullName,
                                       std::shared_ptr<Sprite> sprite, int amount, std::string description) {
  rewards.push_back(
      {item, std::move(name), std::move(fullName), "", std::move(sprite), amount, std::move(description)});
}

// --- notifications

void GameNotificationBase::Describe(Fields& fields) {
  fields("Id", Id);
  fields("Title", Title);
  fields("Body", Body);
  fields("Subtitle", Subtitle);
  fields("Group", Group);
  fields("BadgeNumber", BadgeNumber);
  fields("ShouldAutoCancel", ShouldAutoCancel);
  fields("DeliveryTime", DeliveryTime);
  fields("SmallIcon", SmallIcon);
  fields("LargeIcon", LargeIcon);
  fields("MetaData", MetaData);
  fields("LocalNotificationsLoginPromptSource", LocalNotificationsLoginPromptSource);
  fields("Scheduled", scheduled);
}

std::string GameNotificationBase::Text() const {
  // An empty icon name reads as null, while a missing DeliveryTime leaves its place empty.
  const auto icon = [](const std::string& name) { return name.empty() ? "null" : name; };
  return "DeliveryTime: " + (DeliveryTime ? DeliveryTime->Text("yyyy-MM-dd HH:mm:ss") : "") + " \nTitle: " + Title +
         " \nSubtitle: " + Subtitle + " \nBody: " + Body + " \nMetaData: " + MetaData +
         " \nLargeIcon: " + icon(LargeIcon) + " \nSmallIcon: " + icon(SmallIcon) + " \n";
}

PendingNotification::PendingNotification(Notification notification) : NotificationBase(std::move(notification)) {
  // The member is tested, as the parameter has been moved from by now.
  if (!NotificationBase) throw std::invalid_argument("notificationBase");
}

// Empty fields keep their labels and lines, so the layout stays the same whatever is set.
std::string LocalNotificationConfig::Text() const {
  return "Seconds " + std::to_string(Seconds) + "\nTitle " + Title + "\nBody " + Body + "\nGroup " + Group +
         "\nIconSmall " + IconSmall + "\nIconLarge " + IconLarge + '\n';
}

}  // namespace lumora
