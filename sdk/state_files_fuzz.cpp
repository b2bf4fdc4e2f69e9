// Any changes to the files of a device that is in use: the SDK starts, logs in, answers, works off its queues and
// quits. An input is a list of changes of eight bytes: the file, the place in it (two), the kind of change, and four to
// use. Run it at the top of the source tree.
#include <fstream>

#include "backend/local/local_backend.h"
#include "base/log.h"
#include "sdk/content/ladders/testing.h"
#include "sdk/core/persistence/cryptography.h"
#include "sdk/economy/coupons/qv_coupons.h"
#include "sdk/economy/inventory/qv_inventory.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/economy/payments/qv_payments.h"
#include "sdk/session/analytics/qv_telemetry.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

// Keeps its entries as plain Json, so they need no class of their own whatever the changes put
// into them.
struct ProfileOfParts : PlayerProfileOf<ProfileOfParts> {
  OrderedMap<std::string, Json> parts;
  void Describe(Fields& fields) override { fields("PlayerProfileEntities", parts, {CofferExpandDictionary}); }
  bool Merge(IPlayerProfile&) override { return false; }
};

// Lists a value before what it contains, so there is at least one place: {"a": [1, 2]} gives the
// object, the list, 1 and 2. The pointers lead into the document and hold until its structure
// changes, so a list serves for one change.
void ListPlaces(Json& value, std::vector<Json*>& places) {
  places.push_back(&value);
  if (value.IsObject())
    for (auto& member : value.Members()) ListPlaces(member.value, places);
  if (value.IsList())
    for (Json& item : value.Items()) ListPlaces(item, places);
}

// The first byte chooses between replacing up to three bytes and replacing all the rest; the other
// three are put in. The modulo allows the end of the text, and so an empty text too. With
// "abcdef", place 9 and a first byte other than zero, 9 % 7 = 2, so "cde" is replaced.
void ChangeBytes(std::string& text, size_t place, std::string_view bytes) {
  text.replace(place % (text.size() + 1), bytes[0] ? 3 : text.size(), bytes.substr(1));
}

void ChangeDocument(Json& document, size_t place, int kind, std::string_view bytes) {
  // Counters keep some room: only a forger could put one at the very end of its range.
  static const Json odd = Json::Parse(R"([null, {}, [], [null], [{}], "", true, 0, -1, 99, 2100000000, -2100000000,
    9000000000000000000, -9000000000000000000, 1e308, "0001-01-01T00:00:00Z", "9999-12-31T23:59:59-14:00",
    "5000000.00:00:00", "-5000000.00:00:00", "00000000-0000-0000-0000-000000000000"])");
  std::vector<Json*> places;
  ListPlaces(document, places);
  Json& value = *places[place % places.size()];
  // Without the cast a negative char would become a huge number.
  const size_t number = uint8_t(bytes[0]);
  // Kind 0 changes the structure: it drops a member, repeats an item or edits a text. Numbers,
  // booleans, nulls and empty containers have nothing of the sort and fall through to the
  // replacement below.
  if (kind == 0 && value.IsObject() && !value.Members().empty()) {
    value.Members().erase(value.Members().begin() + number % value.Members().size());
  } else if (kind == 0 && value.IsList() && !value.Items().empty()) {
    value.Add(Json(value.Items()[number % value.Items().size()]));
  } else if (kind == 0 && value.IsText()) {
    std::string text = value.Text();
    ChangeBytes(text, number, bytes);
    value = text;
  } else {
    std::vector<Json> choice = odd.Items();
    // Kind 2 keeps the JSON kind, so the change gets past checks of type and reaches the code that
    // uses the value. The list above must hold a value of each kind, or the modulo below would
    // divide by zero.
    if (kind > 1) std::erase_if(choice, [&](const Json& one) { return one.GetKind() != value.GetKind(); });
    value = choice[number % choice.size()];
  }
}

bool WriteQuickly(const fs::path& path, std::string_view text) {
  return fs::remove(path), !!(std::ofstream(path) << text);
}

void ChangeFile(const General::Settings& settings, const fs::path& file, std::string_view change) {
  const Cryptography cipher{settings.Keys.CryptographySalt, settings.Keys.CryptographyVector};
  const std::string& key = settings.General.AppIdString;
  // Bytes 1 and 2 give place 258, which is 1 * 256 + 2. Of the sixteen kinds, 0 to 14 spread
  // evenly over the three document changes, and 15 changes the encrypted text itself.
  const size_t place = uint8_t(change[1]) << 8 | uint8_t(change[2]), kind = uint8_t(change[3]) % 16;
  std::string text = ReadFile(file).value();
  try {
    // Throwing leads to the same handler as a file that cannot be decrypted or parsed. The text is
    // assigned last, so the handler still finds the file as it was read.
    if (kind == 15) throw std::runtime_error("in front of the cipher");
    Json document = Json::Parse(cipher.Decrypt(text, key));
    ChangeDocument(document, place, kind % 3, change.substr(4));
    text = cipher.Encrypt(document.Write(), key);
  } catch (const std::runtime_error&) {
    ChangeBytes(text, place, change.substr(4));
  }
  WriteQuickly(file, text);
}

// The results are dropped, since reading the state is the point. Run calls this before the login
// and again after it.
void LookAtEverything() {
  QVInventory::Inventory();
  QVPayments::LocalPurchaseHistory();
  QVPayments::UserSubsAndDeliveries();
  QVCoupons::Coupons();
  QVTelemetry::SessionsPerDay();
  AllTimeLadder().FetchCachedScores();
}

void Run(std::string_view changes) {
  TestDevice phone;
  fs::copy("tests/old_data/1.0.0", phone.folder.path, fs::copy_options::recursive);
  phone.device.KeepDataIn(phone.folder.path);
  std::vector<fs::path> files(fs::directory_iterator(phone.device.persistentData), {});
  // A directory is listed in no fixed order; sorting makes the same input change the same file in
  // each run.
  std::ranges::sort(files);
  // A rest of fewer than eight bytes is ignored. All changes are made before the phone starts, so
  // it meets them as it loads.
  for (; changes.size() >= 8; changes.remove_prefix(8))
    ChangeFile(*phone.settings, files[uint8_t(changes[0]) % files.size()], changes.substr(0, 8));

  LocalBackend server({.folder = phone.folder.path / "backend"});
  // Server and phone get the same fixed time, so what an input does does not depend on the day it
  // is run.
  server.SetClock(DateTime(2026, 1, 1, 12, 30, 0, 0, DateTime::Kind::Utc));
  phone.ShiftClock(server.Now() - phone.device.utcNow());
  phone.setup.backend = server.Address();
  phone.makeProfile = [] { return std::make_shared<ProfileOfParts>(); };
  phone.Start();
  LookAtEverything();
  // Done before the login, so there is something under way when the phone logs in.
  QVInventory::GrantItems({QVInventoryItemsGenerated::Crystal(), 1});
  AllTimeLadder().UpdateScore(300);
  phone.Launch();
  QVPayments::InitStore({}, {});
  QVApi::SaveData();
  phone.Wait(2);
  LookAtEverything();
  phone.Quit();
}

}  // namespace
}  // namespace lumora

// libFuzzer calls this for each input. An exception that escapes from Run ends the process and is
// reported with the input.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  lumora::log::SetPrinting(false);
  lumora::Run({reinterpret_cast<const char*>(data), size});
  return 0;
}
