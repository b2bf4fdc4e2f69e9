/*
 * Tries a configuration or an event document on a running game and turns what the game throws or
 * logs into mistakes with a path and a reason. ReadConfig and ReadEvent hand their work to Read,
 * which clears the shared records, runs the work under Guarded and passes each error text to
 * Understand. Meanwhile a hook in the game's content collects the paths that are asked for, and
 * Understand uses them to find a path inside free text. The records belong to one reading at a
 * time, so readings on the same reader must not overlap.
 */
#include "tools/live/publisher/game_reader.h"

#include <algorithm>
#include <regex>

#include "base/log_recorder.h"
#include "base/text.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "framework/config/config_check.h"
#include "framework/module_frame/bindings.h"
#include "framework/module_frame/modules_settings.h"
#include "framework/rebinder/rebind_command.h"
#include "game/checks/checked_game.h"
#include "game/profiles.h"
#include "sdk/content/config/checked_content.h"
#include "sdk/content/config/config_controller.h"
#include "sdk/content/experiments/experiments_controller.h"
#include "sdk/content/files/file_storage_controller.h"
#include "sdk/content/game_events/qv_game_event.h"
#include "sdk/content/game_events/runtime_game_event_instance.h"
#include "tools/live/publisher/first_steps.h"

namespace lumora::live {
namespace {

// In the words of content/README.md.
std::string KindOfNode(const std::string& className) {
  static const std::map<std::string, std::string> kinds{{"RuntimeConfigInt", "a whole number"},
                                                        {"RuntimeConfigLong", "a long number"},
                                                        {"RuntimeConfigDouble", "a number"},
                                                        {"RuntimeConfigBool", "true or false"},
                                                        {"RuntimeConfigString", "a text"},
                                                        {"RuntimeConfigDateTime", "a date"},
                                                        {"RuntimeConfigBinaryInfo", "a file"},
                                                        {"RuntimeConfigFlowId", "a flow"},
                                                        {"RuntimeConfigPackageId", "a package"},
                                                        {"RuntimeConfigItemId", "an item"},
                                                        {"RuntimeConfigLadderId", "a ladder"},
                                                        {"RuntimeConfigFormula", "a formula"},
                                                        {"RuntimeConfigFormulaSegmentation", "segments"},
                                                        {"RuntimeConfigGroup", "a group"}};
  // A class name that is not in the table goes into the message as it is.
  const auto kind = kinds.find(className);
  return kind == kinds.end() ? className : kind->second;
}

// What the game's readers throw and log names the path in one of these ways.
Reading::Mistake Understand(const std::string& text, const std::set<std::string, std::less<>>& asked) {
  static const std::regex missing(R"re(Value "([^"]*)" not found\.)re"),
      wrongKind(R"re(Value "([^"]*)" isn't type (\w+) \(but (\w+)\)\.)re"),
      broken(R"re(Can't read (.*) of the configuration: ([^]*))re");
  std::smatch found;
  if (std::regex_search(text, found, missing))
    return {found[1], '"' + found.str(1).substr(found.str(1).rfind('.') + 1) + "\" is missing"};
  if (std::regex_search(text, found, wrongKind))
    return {found[1], "expected " + KindOfNode(found[2]) + ", found " + KindOfNode(found[3])};
  // Goes through the colons from last to first. For each, the whole text before it is tried as a
  // path, then the pieces that begin after a space, shortest first. With "shop.price" asked, "Bad
  // shop.price: too low" fails as "Bad shop.price", then matches from the space at 3 and leaves
  // "too low". The tests against 0 keep the subtractions from wrapping round.
  for (size_t colon = text.rfind(": "); colon != text.npos && colon > 0; colon = text.rfind(": ", colon - 1))
    for (size_t start = colon; start != text.npos; start = start > 0 ? text.rfind(' ', start - 1) : text.npos) {
      const size_t first = text[start] == ' ' ? start + 1 : 0;
      if (const std::string path = text.substr(first, colon - first); asked.contains(path))
        return {path, text.substr(colon + 2)};
    }
  if (std::regex_search(text, found, broken)) return {found[1], found[2]};
  return {"", text};
}

class GameReader final : public DocumentReader {
 public:
  GameReader(const std::string& profile, const std::map<std::string, std::string>& files)
      : profile(profile), files(files), game({.profile = profile}) {
    // A request counts only if it is of the sort being read: one with an event id while isEvent is
    // set, one without while it is not. The hook holds this reader's address, so the reader must
    // stay where it was built.
    game.game.Sdk().Use<CheckedContent>() = {[this](std::optional<int64_t> event, std::string_view path) {
                                               if (event.has_value() == isEvent) asked.emplace(path);
                                             },
                                             &files};
  }

  Reading ReadConfig(const Json& document, bool onEachPlatform) override {
    // Lives outside the work so that the rebinding trial can use the same configuration
    // afterwards. If parsing throws, it stays null, but the mistake then keeps the trial from
    // running.
    std::shared_ptr<const SpeedConfig> config;
    Reading reading = Read(false, [&] {
      config = std::make_shared<SpeedConfig>(SpeedConfig::Read(document));
      const Platform platform = Device::Current().platform;
      for (const Platform each : {Platform::Android, Platform::Iphone}) {  // each may have looks of its own
        if (each == Platform::Iphone && !onEachPlatform) break;
        Device::Current().platform = each;
        game.game.Sdk().Get<ConfigController>().Replace(config);
        // Guarded one by one, so an exception from one check doesn't keep the next from running,
        // and a single reading can report several mistakes.
        for (const auto& check : game.Project().All<ConfigCheck>()) Guarded(check->run);
      }
      Device::Current().platform = platform;
    });
    // The trial plays a whole start of the game, so it waits until the checks have found nothing.
    // FindOutOfReach takes no profile, which is why a reader with one skips it.
    if (reading.mistakes.empty() && profile.empty()) TryRebindings(config, reading);
    return reading;
  }

  Reading ReadEvent(const Json& document, const Json* published) override {
    // Built before Read begins, because Read clears the asked paths first and what the published
    // event asks for then doesn't mix with those of the new document.
    const auto before = published ? std::optional(MakeEvent(*published)) : std::nullopt;
    return Read(true, [&] {
      const QVGameEvent event = MakeEvent(document);
      const std::string kind = event.GetString("eventType");
      std::vector<std::string> kinds;
      for (const auto& check : game.Project().All<EventCheck>()) {
        // The first check of this kind decides and ends the search. The kinds gathered on the way
        // are needed only when none fits, to list them in the refusal.
        if (check->kind == kind) return check->run(event, before ? &*before : nullptr);
        kinds.push_back('"' + check->kind + '"');
      }
      Refuse(event, "eventType", "nothing in the game presents this kind of event; there are " + Join(kinds, ", "));
    });
  }

  std::vector<BundleMistake> ReadBundle(const std::string& location) override {
    const log::Recorder silence;
    std::vector<BundleMistake> mistakes;
    for (const auto& [file, line, column, reason] :
         game.game.Sdk().Get<FileStorageController>().GetAssetBundleFileSync(location)->Check())
      mistakes.push_back({file, line, column, reason});
    return mistakes;
  }

  std::vector<std::string> OtherProfiles() override {
    Assets& assets = game.game.world.Use<Assets>();
    std::vector<std::string> names = ProfileNames(assets);
    // The default's name is compared from its last slash on: "Sets/Kids" drops "Kids" but not
    // "ids", since the slash is part of the ending.
    std::erase_if(names, [own = ModulesSettingsInstaller::Default(assets)->name](const std::string& name) {
      return own.ends_with('/' + name);
    });
    return names;
  }

 private:
  // Whether the game still works when modules are installed again can only be tried.
  void TryRebindings(const std::shared_ptr<const SpeedConfig>& config, Reading& reading) {
    const auto rebindings = game.Project().Get<IRepository<ModuleRebinderConfig>>()->Get();
    if (!rebindings || !rebindings->IsEnabled || rebindings->ModulesToRebind.empty()) return;
    // An empty answer means both the map and a level were reached. Otherwise the answer completes
    // the sentence, as in "nobody gets to the map".
    const std::string missed = FindOutOfReach(config, files);
    if (!missed.empty())
      reading.mistakes.push_back({"rebind_module_config", "with these modules nobody gets to " + missed});
  }

  QVGameEvent MakeEvent(const Json& document) {
    SdkRuntime& sdk = game.game.Sdk();
    // The document is written back to text because the event parser takes text. The instance
    // starts with empty saved data, so the checks see an event without progress.
    const auto tree = std::make_shared<GameEventTree>(sdk, sdk.Get<ExperimentsController>().Overlay(),
                                                      SpeedGameEvent::Parse(document.Write()));
    return QVGameEvent(std::make_shared<RuntimeGameEventInstance>(tree, std::make_shared<SerializedGameEventData>()));
  }

  // Exceptions come before logged errors in the result. Errors are understood before the asked
  // paths are moved into the reading, as Understand searches them.
  Reading Read(bool event, const std::function<void()>& work) {
    const log::Recorder silence;
    const log::Errors logged;
    isEvent = event;
    asked.clear();
    thrown.clear();
    Guarded(work);
    Reading reading;
    for (const auto& errors : {thrown, std::vector<std::string>(logged)})
      for (const std::string& error : errors) reading.mistakes.push_back(Understand(error, asked));
    const auto namesNoPlace = [](const Reading::Mistake& mistake) { return mistake.path.empty(); };
    // Once one mistake names a path, those without one are dropped; if none does, they stay, so a
    // failed reading is not mistaken for a good one.
    if (!std::ranges::all_of(reading.mistakes, namesNoPlace)) std::erase_if(reading.mistakes, namesNoPlace);
    reading.asked = std::move(asked);
    return reading;
  }

  // Calls may nest: ReadConfig's checks run guarded inside work that is guarded itself, and both
  // add to the same list. Only what derives from std::exception is caught.
  void Guarded(const std::function<void()>& work) {
    try {
      work();
    } catch (const std::exception& error) {
      thrown.push_back(error.what());
    }
  }

  const std::string profile;
  const std::map<std::string, std::string>& files;
  bool isEvent = false;
  std::vector<std::string> thrown;
  std::set<std::string, std::less<>> asked;
  // Declared last, so it is destroyed first, while the records its hook writes to still exist.
  CheckedGame game;
};

}  // namespace

// The reader keeps a reference to the files, not a copy, so the map must outlive it.
std::unique_ptr<DocumentReader> ReadWithGame(const std::string& profile,
                                             const std::map<std::string, std::string>& files) {
  return std::make_unique<GameReader>(profile, files);
}

}  // namespace lumora::live
