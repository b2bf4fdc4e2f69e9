#include "sdk/core/api_controller.h"

#include "base/date_time.h"
#include "base/files.h"
#include "base/log.h"
#include "base/saved_json.h"

namespace lumora {
namespace {

ApiController* current = nullptr;

// Each entry of a map marked with ExpandDictionary is a member of its own: "$ed.", the map, a dot and the key.
constexpr std::string_view ExpandedEntry = "$ed.";

Layout LayoutOfProfile(IPlayerProfile& profile) {
  Layout layout;
  Fields fields(layout, static_cast<Described*>(&profile));
  profile.Describe(fields);
  return layout;
}

}  // namespace

ApiController::ApiController(std::filesystem::path folder, Json config)
    : config(std::make_shared<const Json>(std::move(config))), folder(std::move(folder)) {
  current = this;
}
ApiController::~ApiController() {
  if (current == this) current = nullptr;
}

ApiController* ApiController::Current() { return current; }

ApiController* ApiController::Ready(std::string_view action) {
  if (current && current->IsInit()) return current;
  log::Error("You trying to " + std::string(action) + " before user init.");
  return nullptr;
}

void ApiController::Init(std::shared_ptr<IPlayerProfile> gameProfile) {
  if (IsInit()) throw std::logic_error("QVApi.Init() called twice.");
  if (!gameProfile) throw std::invalid_argument("The SDK needs a player profile.");
  profile = std::move(gameProfile);
  LoadProfile();
}

void ApiController::LoadProfile() {
  if (folder.empty()) return;
  const auto aside = folder / ("player_profile.unreadable." + DateTime::UtcNow().Text("yyyyMMddHHmmss") + ".json");
  ReadSavedJson(ProfileFile(), aside, [this](const Json& saved) {
    Json fields = Json::Object();
    for (const auto& [key, value] : saved.Members()) {
      const size_t dot = key.find('.', ExpandedEntry.size());
      if (key.starts_with(ExpandedEntry) && dot != key.npos) {
        Json& entries = fields[key.substr(ExpandedEntry.size(), dot - ExpandedEntry.size())];
        if (entries.IsNull()) entries = Json::Object();
        entries.Members().push_back({key.substr(dot + 1), value});  // without a search: there may be very many
      } else {
        fields[key] = value;
      }
    }
    FieldReader reader;
    reader.ignoresUnknownKeys = true;
    LayoutOfProfile(*profile).Read(static_cast<Described*>(profile.get()), fields, reader);
  });
}

bool ApiController::SaveProfile() {
  if (folder.empty()) return true;
  Json saved = Json::Object();
  for (const Layout::Field& field : LayoutOfProfile(*profile).fields) {
    std::string text;
    JsonWriter out(text);
    out.onDevice = true;
    field.type->write(field.In(static_cast<const Described*>(profile.get())), out);
    Json value = Json::Parse(text);
    if (field.marks == Marks::ExpandDictionary) {
      for (auto& [key, entry] : value.Members())
        saved.Members().push_back({std::string(ExpandedEntry) + field.name + '.' + key, std::move(entry)});
    } else {
      saved[field.name] = std::move(value);
    }
  }
  if (WriteFile(ProfileFile(), saved.Write())) return true;
  log::Error("The player profile cannot be saved to " + ProfileFile().string());
  return false;
}

}  // namespace lumora
