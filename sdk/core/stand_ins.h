#pragma once
#include "backend/rpc/client_transport.h"
#include "base/log.h"
#include "base/saved_json.h"
#include "sdk/core/qv_api.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/sdk_runtime.h"

// What goes when the real controllers come.
namespace lumora {

struct ProfileInPlainFile : BaseController {
  ProfileInPlainFile(SdkRuntime& sdk, IPlayerProfile& given) : BaseController(sdk), profile(Unowned(given)) {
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
  bool SaveUnsaved() override {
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
  // Each entry of a map marked with ExpandDictionary is a member of its own: "$ed.", the map, a dot and the key.
  static constexpr std::string_view ExpandedEntry = "$ed.";

  static Layout LayoutOfProfile(IPlayerProfile& profile) {
    Layout layout;
    Fields fields(layout, static_cast<Described*>(&profile));
    profile.Describe(fields);
    return layout;
  }

  std::filesystem::path ProfileFile() const { return folder / "player_profile.json"; }

  const std::filesystem::path folder = sdk.paths.PersistentDataPath;
  const std::shared_ptr<IPlayerProfile> profile;
  const Subscription focusing = sdk.behaviour.FocusChanged.On([this](bool hasFocus) {
    if (!hasFocus) SaveUnsaved();
  });
};

}  // namespace lumora
