#include "tests/runs/account.h"

#include <algorithm>
#include <fstream>
#include <utility>

#include "backend/wire/codec.h"
#include "base/files.h"
#include "base/json.h"
#include "sdk/core/api_controller.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/economy/payments/qv_payments.h"
#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/economy/store/local_store.h"

namespace lumora {
namespace {

using Units = std::vector<backend::tallyhold::ItemUnit>;
using backend::tallyhold::InventoryService;

// What can become of a change.
constexpr const char *Opening = "owned before", *Sent = "sent", *Dropped = "dropped unsent";
constexpr const char* Refused = "refused by the server";                // somebody else has spent the same
constexpr const char* Unheard = "acted on, and not heard by the game";  // which sends it again

Account::Goods Sum(const Units& gained, const Units& spent) {
  Account::Goods sum;
  const auto add = [&](const Units& units, int sign) {
    for (const auto& unit : units)
      if (unit.Amount != 0) sum[QVInventoryItems::GetItemById(unit.Item.Id)->Name] += sign * unit.Amount;
  };
  add(gained, 1);
  add(spent, -1);
  return sum;
}

Account::Goods GoodsOf(const TallyholdQueueRequestBase& request) {
  if (const auto* grant = dynamic_cast<const GrantItemsRequest*>(&request)) return Sum(grant->Items, {});
  if (const auto* dispose = dynamic_cast<const DisposeItemsRequest*>(&request)) return Sum({}, dispose->Items);
  if (const auto* trade = dynamic_cast<const TradeRequest*>(&request))
    return Sum(trade->GrantItems, trade->DisposeItems);
  return {};
}

Account::Goods GoodsOf(const LocalBackend::Call& call) {
  if (call.name.ends_with("/grant")) return Sum(backend::FromJson<InventoryService::InGrant>(call.body).Items, {});
  if (call.name.ends_with("/dispose")) return Sum({}, backend::FromJson<InventoryService::InDispose>(call.body).Items);
  const auto trade = backend::FromJson<InventoryService::InTrade>(call.body);
  return Sum(trade.GrantItems, trade.ConsumeItems);
}

bool IsRefused(const LocalBackend::Call& call) { return call.answer.find("Failure") != call.answer.npos; }
bool ChangesGoods(const LocalBackend::Call& call) {
  return call.acted &&
         (call.name.ends_with("InventoryService/grant") || call.name.ends_with("InventoryService/trade") ||
          call.name.ends_with("InventoryService/dispose"));
}

Json ToJson(const Account::Goods& goods) {
  Json json = Json::Object();
  for (const auto& [item, amount] : goods) json[item] = amount;
  return json;
}
Account::Goods FromJson(const Json& json) {
  Account::Goods goods;
  for (const auto& [item, amount] : json.Members()) goods[item] = amount.Int();
  return goods;
}

}  // namespace

Account::Account(const std::filesystem::path& journey, ApiController& sdk, LocalBackend& server)
    : book(journey / "account.txt"), notes(journey / "data/files/account.txt"), sdk(sdk), server(server) {
  server.SetHook([this](const LocalBackend::Call& call, LocalBackend::Moment moment) {
    const std::lock_guard lock(hearing);
    if (moment == LocalBackend::Moment::AfterActing && ChangesGoods(call)) heard.push_back(call);
  });
  starting = sdk.behaviour.ApplicationUpdate([this](float, DateTime) {
    if (!queue && this->sdk.isInitialized) Open();
  });
}

Account::~Account() { server.SetHook({}); }

void Account::Open() {
  queue = &sdk.Get<TallyholdController>();
  if (!std::filesystem::exists(book)) {
    Goods owned;
    for (const auto& item : QVInventoryItems::GetAllAvailableItems())
      if (!server.Players().empty()) owned[item->Name] = server.Amount(server.Players().back(), item->Name);
    Enter(Opening, {.goods = owned});
    waiting = Queued();
  } else if (const auto noted = ReadFile(notes)) {
    for (const Json changes = Json::Parse(*noted); const Json& change : changes.Items())
      waiting.push_back({change.At("claim").Text(), FromJson(change.At("goods"))});
  }
  following = sdk.behaviour.ApplicationUpdate([this](float, DateTime) { Look(); });  // after the queue's own update
}

std::vector<Account::Change> Account::Queued() const {
  std::vector<Change> changes;
  for (const auto& request : queue->GetQueue())
    if (Goods goods = GoodsOf(*request); !goods.empty()) changes.push_back({"", std::move(goods), request});
  return changes;
}

void Account::Look() {
  if (queue->HasUnsaved()) return;
  std::vector<Change> now = Queued(), before = std::exchange(waiting, now);
  const auto isThere = [&](const Change& change) {
    const auto found = std::ranges::find_if(now, [&](const Change& other) {
      return change.request ? change.request == other.request
                            : change.goods == other.goods && change.claim == other.claim;
    });
    if (found == now.end()) return false;
    now.erase(found);
    return true;
  };
  std::erase_if(before, isThere);
  if (before.empty() && now.empty()) return;
  for (const Change& left : before) Enter(FateOf(left), left);

  Json noted = Json::List();
  for (const Change& change : waiting)
    noted.Add(Json::Object({{"claim", change.claim}, {"goods", ToJson(change.goods)}}));
  WriteFile(notes, noted.Write(true));
}

std::string Account::FateOf(const Change& left) {
  const std::lock_guard lock(hearing);
  for (auto call = heard.begin(); call != heard.end(); ++call) {
    if (call->status == 0 || GoodsOf(*call) != left.goods) continue;
    const char* const fate = IsRefused(*call) ? Refused : Sent;
    heard.erase(call);
    return fate;
  }
  return Dropped;
}

void Account::EndRun() {
  if (!queue) return;
  Look();
  sdk.Settle();  // what is under way arrives, but the device's disk will not know
  const std::lock_guard lock(hearing);
  for (const LocalBackend::Call& call : std::exchange(heard, {}))
    if (const Goods goods = GoodsOf(call); !goods.empty() && !IsRefused(call)) Enter(Unheard, {.goods = goods});
}

void Account::Enter(const std::string& fate, const Change& change) const {
  std::ofstream(book, std::ios::app) << Json::Object({{"fate", fate},
                                                      {"claim", change.claim},
                                                      {"goods", ToJson(change.goods)},
                                                      {"time", sdk.device.utcNow().IsoText()}})
                                            .Write()
                                     << '\n';
}

std::vector<Account::Entry> Account::Entries() const {
  std::vector<Entry> entries;
  std::ifstream lines(book);
  for (std::string line; std::getline(lines, line);) {
    const Json entry = Json::Parse(line);
    entries.push_back(
        {entry.At("fate").Text(), {entry.At("claim").Text(), FromJson(entry.At("goods"))}, entry.At("time").Text()});
  }
  return entries;
}

Account::Goods Account::Paid() const {
  Goods paid;
  for (const auto& order : dynamic_cast<LocalStore&>(*sdk.setup.appStore).Transactions())
    for (const auto& [id, package] : QVPayments::Store().Packages)
      if (package.StoreId == order.product)
        for (const auto& goods : package.Goods) paid[QVInventoryItems::GetItemById(goods.ItemId)->Name] += goods.Amount;
  return paid;
}

std::string Account::Complaint() const {
  const std::vector<Entry> entries = Entries();
  Goods due = Paid();
  for (const Entry& entry : entries)
    if (entry.fate != Refused)
      for (const auto& [item, amount] : entry.change.goods) due[item] += amount;
  std::string complaint;
  for (const auto& [item, amount] : due) {
    const int owned = server.Amount(QVApi::UserId(), item);
    if (owned == amount) continue;
    complaint += "the server has " + std::to_string(owned) + ' ' + item + ", not " + std::to_string(amount) + ":\n";
    for (const Entry& entry : entries)
      if (const auto change = entry.change.goods.find(item); change != entry.change.goods.end())
        complaint += "  " + entry.time + "  " + std::to_string(change->second) + "  " + entry.fate + "  " +
                     entry.change.claim + '\n';
    if (const int paid = Paid()[item]) complaint += "  " + std::to_string(paid) + "  bought with money\n";
  }
  return complaint;
}

}  // namespace lumora
