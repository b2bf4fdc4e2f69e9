#include "tests/runs/account.h"

#include <algorithm>
#include <set>
#include <utility>

#include "backend/wire/codec.h"
#include "base/files.h"
#include "base/json.h"
#include "base/log.h"
#include "engine/assets/assets.h"
#include "framework/profile/player_profile_entities_container.h"
#include "game/game.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/economy/payments/qv_payments.h"
#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/economy/store/local_store.h"
#include "sdk/monitoring/testing/offline_request_processor.h"
#include "sdk/session/profile/player_profile_data_controller.h"
#include "story/missions/progress/mission_payments.h"

namespace lumora {
namespace {

using Units = std::vector<backend::tallyhold::ItemUnit>;
using backend::tallyhold::InventoryService;

std::filesystem::path BookOf(const std::filesystem::path& journey) { return journey / "account.txt"; }
std::filesystem::path NotesOf(const std::filesystem::path& journey) { return journey / "data/files/account.txt"; }

GoodsByName Sum(const Units& gained, const Units& spent) {
  GoodsByName sum;
  const auto add = [&](const Units& units, int sign) {
    for (const auto& unit : units)
      if (unit.Amount != 0) sum[QVInventoryItems::GetItemById(unit.Item.Id)->Name] += sign * unit.Amount;
  };
  add(gained, 1);
  add(spent, -1);
  std::erase_if(sum, [](const auto& one) { return one.second == 0; });  // what has only changed its bucket
  return sum;
}

GoodsByName GoodsOf(const TallyholdQueueRequestBase& request) {
  if (const auto* grant = dynamic_cast<const GrantItemsRequest*>(&request)) return Sum(grant->Items, {});
  if (const auto* dispose = dynamic_cast<const DisposeItemsRequest*>(&request)) return Sum({}, dispose->Items);
  const auto* const trade = dynamic_cast<const TradeRequest*>(&request);
  return trade ? Sum(trade->GrantItems, trade->DisposeItems) : GoodsByName();
}

GoodsByName GoodsOf(const LocalBackend::Call& call) {
  if (call.name.ends_with("/grant")) return Sum(backend::FromJson<InventoryService::InGrant>(call.body).Items, {});
  if (call.name.ends_with("/dispose")) return Sum({}, backend::FromJson<InventoryService::InDispose>(call.body).Items);
  const auto trade = backend::FromJson<InventoryService::InTrade>(call.body);
  return Sum(trade.GrantItems, trade.ConsumeItems);
}

std::string ClaimOfChange(const InventoryChangeRequest& change) {
  const bool isPrice = change.Claim.starts_with(MissionPaymentsPlayerProfile::FullName.text);
  const bool comesBack = change.Claim == InventoryChangeRequest::GivenBack;
  return isPrice || comesBack ? AccountBook::Prices : change.Claim;
}

bool ChangesGoods(const LocalBackend::Call& call) {
  static constexpr std::string_view Service = "tallyhold/InventoryService/";
  return call.name.starts_with(Service) &&
         std::set<std::string_view>{"grant", "dispose", "trade"}.contains(call.name.substr(Service.size()));
}
bool IsRefused(const LocalBackend::Call& call) { return call.answer.find("Failure") != call.answer.npos; }

std::vector<GoodsChange> ReadNotes(const std::filesystem::path& file) {
  std::vector<GoodsChange> changes;
  const Json noted = Json::Parse(ReadFile(file).value_or("[]"));
  for (const Json& change : noted.Items()) changes.push_back(GoodsChange::From(change));
  return changes;
}

std::string Now() { return Device::Current().utcNow().IsoText(); }

}  // namespace

Account::Account(const std::filesystem::path& journey, Game& game, LocalBackend& server)
    : book(BookOf(journey)), notes(NotesOf(journey)), game(game), server(server) {
  server.SetHook([this](const LocalBackend::Call& call, LocalBackend::Moment moment) {
    const std::lock_guard lock(hearing);
    const bool mayBeDone = moment == LocalBackend::Moment::AfterActing && (call.acted || call.status == 0);
    if (mayBeDone && ChangesGoods(call)) heard.push_back(call);
  });
  starting = game.Sdk().behaviour.ApplicationUpdate([this](float, DateTime) {
    if (!queue && this->game.Sdk().isInitialized) Open();
  });
}

Account::~Account() { server.SetHook({}); }

void Account::Bury(const std::filesystem::path& journey) {
  for (const GoodsChange& change : ReadNotes(NotesOf(journey)))
    AccountBook(BookOf(journey)).Enter(AccountBook::Removed, change);
}

void Account::GoElsewhere(const std::filesystem::path& journey) {
  if (const AccountBook book(BookOf(journey)); !book.IsNew()) book.Enter(AccountBook::Elsewhere, {.made = Now()});
}

void Account::Open() {
  queue = &game.Sdk().Get<TallyholdController>();
  if (book.IsNew()) book.Enter(AccountBook::Owned, {.goods = Owned(), .made = Now()});
  for (const GoodsChange& change : ReadNotes(notes)) waiting.push_back({change, nullptr});
  following = game.Sdk().behaviour.ApplicationUpdate([this](float, DateTime) { Look(); });  // after the queue's own
  // What has only waited for the profile may be answered before the next frame.
  arriving = game.Sdk().Get<PlayerProfileDataController>().OnBackendKnown.On([this] { Look(); });
}

void Account::Look() {
  const bool isInStep = game.Sdk().Get<PlayerProfileDataController>().IsInStep();
  if (!std::exchange(wasInStep, isInStep) && isInStep) EnterWhatIsGivenUp();
  if (!queue->HasUnsaved() && queued != queue->GetQueue()) FollowQueue();
  EnterUnheard([](const LocalBackend::Call& call) { return call.status == 0; });
  if (!std::exchange(wereGoodsInStep, QVApi::IsInStep()) && wereGoodsInStep) SeeWhatShows();
}

// With nothing on its way, the device has no reason to show other amounts than the server has.
void Account::SeeWhatShows() const {
  for (const auto& [item, amount] : Owned())
    if (const int shown = QVInventory::GetItemAmount(QVInventoryItems::GetItemByName(item)); shown != amount)
      log::Error("The player seems to own " + std::to_string(shown) + ' ' + item + ", and has " +
                 std::to_string(amount));
}

void Account::FollowQueue() {
  queued = queue->GetQueue();
  std::vector<Waiting> now;
  for (const auto& request : *queued)
    if (const auto* const change = dynamic_cast<const InventoryChangeRequest*>(request.get()))
      if (GoodsByName goods = GoodsOf(*change); !goods.empty())
        now.push_back({{.claim = ClaimOfChange(*change), .goods = std::move(goods)}, request});
  std::vector<Waiting> left;
  for (const Waiting& earlier : std::exchange(waiting, {})) {
    const auto same = std::ranges::find_if(now, [&](const Waiting& one) {
      return earlier.request ? earlier.request == one.request
                             : one.change.made.empty() && earlier.change.goods == one.change.goods &&
                                   earlier.change.claim == one.change.claim;
    });
    if (same == now.end()) {
      left.push_back(earlier);
    } else {
      same->change.made = earlier.change.made;
    }
  }
  for (Waiting& one : left)
    if (one.request) one.change.goods = GoodsOf(*one.request);  // a spending may have found less than it was to take
  std::erase_if(left, [](const Waiting& one) { return one.change.goods.empty(); });
  // What the server is found to have done leaves without another call: that of an equal change is not taken for its
  // own.
  std::ranges::stable_partition(left, [this](const Waiting& one) { return !book.IsUnheard(one.change); });
  for (const Waiting& one : left) book.Enter(FateOf(one), one.change);
  waiting = std::move(now);
  Json noted = Json::List();
  for (Waiting& one : waiting) {
    if (one.change.made.empty()) one.change.made = Now();
    noted.Add(one.change.ToJson());
  }
  WriteFile(notes, noted.Write(true));
}

std::string Account::FateOf(const Waiting& left) {
  const bool isSent = left.request && left.request->HasArrived();
  const std::lock_guard lock(hearing);
  const auto call = std::ranges::find_if(heard, [&](const LocalBackend::Call& one) {
    return one.acted && IsRefused(one) != isSent && GoodsOf(one) == left.change.goods;
  });
  if (call == heard.end()) return isSent ? AccountBook::Found : AccountBook::Dropped;
  heard.erase(call);
  return isSent ? AccountBook::Sent : AccountBook::Refused;
}

void Account::EndRun() {
  if (!queue) return;
  Look();
  // What is under way arrives, but the device's disk does not hear of it, and nothing follows.
  game.Sdk().transports.SetRequestProcessor(std::make_shared<OfflineRequestProcessor>(0));
  game.Sdk().Settle();
  for (const Waiting& one : waiting) {  // a slow network still has it, and will lose it
    const auto isIt = [&](const LocalBackend::Call& call) { return GoodsOf(call) == one.change.goods; };
    if (one.request && one.request->IsCurrentRequest() && std::ranges::none_of(heard, isIt))
      book.Enter(AccountBook::CutOff, one.change);
  }
  EnterUnheard([](const LocalBackend::Call&) { return true; });
}

// What the server has done, or would have if it had got it whole, and the device still waits to do.
void Account::EnterUnheard(const std::function<bool(const LocalBackend::Call&)>& isUnheard) {
  const std::lock_guard lock(hearing);
  std::erase_if(heard, [&](const LocalBackend::Call& call) {
    if (!isUnheard(call)) return false;
    const auto sent = std::ranges::find(waiting, GoodsOf(call), [](const Waiting& one) { return one.change.goods; });
    if (sent != waiting.end() && !IsRefused(call))
      book.Enter(call.acted ? AccountBook::Unheard : AccountBook::CutOff, sent->change);
    return true;
  });
}

// Where two copies of the player's story have met, one is given up. The device has just come into step, so it shows.
void Account::EnterWhatIsGivenUp() const {
  std::map<std::string, std::set<std::string>> times;
  std::map<std::string, size_t> givenUp;
  for (const auto& [fate, change] : book.Entries()) {
    if (fate == AccountBook::Sent || fate == AccountBook::Unheard) times[change.claim].insert(change.made);
    if (fate == AccountBook::GivenUp) ++givenUp[change.claim];
  }
  for (const auto& [claim, payments] : times) {
    const auto part = PartOf(claim);
    if (part && part->Line() == ProfileLine::Story && !Counts(claim) && payments.size() > givenUp[claim])
      book.Enter(AccountBook::GivenUp, {.claim = claim, .made = Now()});
  }
}

std::shared_ptr<BasePlayerProfile> Account::PartOf(const std::string& claim) const {
  const ClassInfo* const part = game.world.Use<Assets>().classes.Find(claim.substr(0, claim.find('/')));
  return part ? dynamic_cast<PlayerProfileEntitiesContainer&>(*game.Sdk().PlayerProfile()).Get(*part) : nullptr;
}

// What belongs to no line is never given up, though the profile may forget its name.
bool Account::Counts(const std::string& claim) const {
  const auto part = PartOf(claim);
  return part && (part->Line() == ProfileLine::Own || part->Counts(claim.substr(claim.find('/') + 1)));
}

GoodsByName Account::Owned() const {
  GoodsByName owned;
  if (!server.Players().empty())
    for (const auto& item : QVInventoryItems::GetAllAvailableItems())
      owned[item->Name] = server.Amount(server.Players().back(), item->Name);
  return owned;
}

GoodsByName Account::Bought() const {
  GoodsByName bought;
  for (const auto& order : dynamic_cast<LocalStore&>(*game.Sdk().setup.appStore).Transactions())
    for (const auto& [id, package] : QVPayments::Store().Packages)
      if (package.StoreId == order.product)
        for (const auto& goods : package.Goods)
          bought[QVInventoryItems::GetItemById(goods.ItemId)->Name] += goods.Amount;
  return bought;
}

std::string Account::Complaint() const {
  GoodsByName prices;
  for (const auto& [claim, goods] : game.Sdk().PlayerProfile()->Costs())
    for (const auto& [item, amount] : goods) prices[QVInventoryItems::GetItemById(item)->Name] += amount;
  return book.Complaint({[this](const std::string& claim) { return Counts(claim); }, Owned(), Bought(), prices});
}

}  // namespace lumora
