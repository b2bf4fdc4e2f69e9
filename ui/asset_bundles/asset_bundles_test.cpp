/*
 * Tests the bundle storages, the asset managers and the config bundle loader against a whole
 * project with small made-up bundles. The AssetBundles fixture gives some bundle names to both the
 * shipped and the configured source but with different texts, so the text of a loaded Note tells
 * where it came from. Module stands for a game module, LoadAsync collects what a background load
 * brings, and Step has to run before its Answer is read.
 */
#include "framework/contracts/assets.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/config/testing.h"
#include "sdk/whole/qv_api.h"
#include "ui/asset_bundles/asset_bundles_storage.h"
#include "ui/asset_bundles/assets_managers.h"
#include "ui/asset_bundles/config_asset_bundles.h"
#include "ui/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// `attached` refers to another asset by name, which shows whether references into other bundles
// are resolved.
struct Note : Asset {
  std::string text;
  std::shared_ptr<Note> attached;
  void Describe(Fields& fields) override {
    fields("text", text);
    fields("attached", attached);
  }
};
// No file has this class, so loading one as Other is a type mismatch.
struct Other : Asset {
  void Describe(Fields&) override {}
};

// Heart lies in the bundle icons, not next to the offer, so what `attached` holds depends on which
// icons bundle is open.
constexpr const char* HeartOffer = R"({"class": "Note", "attached": "Heart"})";
// The text goes in unescaped, so it must hold no quotes or backslashes.
std::string NoteText(const std::string& text) { return R"({"class": "Note", "text": ")" + text + "\"}"; }

// Bundles that the configuration names.
Json ConfigWithBundles(ShippedFiles& shipped) {
  const auto bundle = [&](const std::string& location, const std::vector<ZipFile>& files) {
    return shipped.Add("bundle", location, WriteZip(files));
  };
  Json config;
  Json& remote = config["asset_bundles"];
  remote["lives_module"]["bundle"] = bundle("lives/1", {{"Note.json", NoteText("remote lives")}});
  remote["shop_module"]["bundle"] = bundle("shop/1", {{"Note.json", NoteText("remote shop")},
                                                      {"Offer.json", HeartOffer},
                                                      {"index.json", R"({"dependencies": ["icons"]})"}});
  remote["icons"]["bundle"] = bundle("icons/1", {{"Heart.json", NoteText("remote heart")}});
  // Four locations that differ after the last slash alone and so count as versions of one bundle,
  // offers/a. The last, "new", is no number and has to be rejected.
  for (const std::string version : {"7", "8", "9", "new"}) {
    Json& android = config["shop"]["offer_" + version]["asset_bundle"]["android"];
    // A text variable next to the binary one, which the search for the bundle has to skip.
    android["note"] = "no file";
    android["view"] = bundle("offers/a/" + version, {{"Note.json", NoteText("offers/a/" + version)}});
  }
  return config;
}

class AssetBundles : public ShellTest {
 protected:
  AssetBundles() {
    const auto needs = [](const char* other) {
      return ZipFile{"index.json", R"({"dependencies": [")" + std::string(other) + "\"]}"};
    };
    ShippedFiles shipped;
    // Fills `shipped` as a side effect, so it has to run before shipped.Pack below.
    SdkSetup setup = OfflineSdk(ConfigWithBundles(shipped));
    const auto settings = ShippedSettings();
    setup.settings = settings;
    sdk.emplace(world, std::move(setup));
    Start({shipped.Pack(*settings),
           {"Note.json", NoteText("resources")},
           {"PopupsFader.json", R"({"components": [{"class": "FaderView"}]})"}},
          {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}},
           {"lives_module", {{"Note.json", NoteText("lives")}}},
           {"shop_module", {{"Note.json", NoteText("shop")}, {"Offer.json", HeartOffer}, needs("icons")}},
           {"icons", {{"Heart.json", NoteText("heart")}}},
           {"toys", {needs("icons")}},
           {"left", {needs("right")}},
           {"right", {needs("left")}}},
          Library<Note, Other, BinariesPackage>("Test"));
    // Comes after Start, as the player profile is taken from the project container.
    QVApi::Init(project->Get<IPlayerProfileManager>()->GetInstance(), {});
  }
  // A container as a module binds it.
  template <class Manager>
  std::shared_ptr<Container> Module(const std::string& bundle) {
    // Binds what CreateAssetsManager works from: the class to build and the bundle to set it to.
    const std::shared_ptr<Container> module = project->Child();
    module->Bind<ServiceClass>().Value(ServiceClass::Of<Manager>());
    module->Bind<std::string>("asset_bundle").Value(bundle);
    return module;
  }
  std::shared_ptr<IAssetBundlesStorage> Local() { return project->Get<IAssetBundlesStorage>("Local"); }
  bool IsLoaded(const char* bundle) { return world.Use<Assets>().FindBundle(bundle) != nullptr; }

  // Loads in the background and tells what came of it.
  struct Answer {
    std::string text, error;
    long frame = 0;
  };
  template <class T = Note>
  std::shared_ptr<Answer> LoadAsync(IAssetsManagerAsync& assets, const std::string& name) {
    // Shared with both callbacks, which may run after this method has returned. Until one does,
    // text and error are empty and frame is 0.
    auto answer = std::make_shared<Answer>();
    assets.LoadAsync<T>(
        name,
        [=, this](std::shared_ptr<T> asset) {
          answer->text = asset->name;
          if constexpr (std::is_same_v<T, Note>) answer->text = asset->text;
          answer->frame = world.clock.frame;
        },
        [=](const std::exception& error) { answer->error = error.what(); });
    return answer;
  }
};

TEST_F(AssetBundles, AModuleLoadsFromItsOwnBundle) {
  const auto lives = Module<IAssetBundlesAssetsManagerAsyncSync>("lives_module");
  const auto shop = Module<IAssetBundlesAssetsManagerAsync>("shop_module");
  EXPECT_EQ(lives->Get<IAssetsManagerSync>()->Load<Note>("Note")->text, "lives");
  // The project names no bundle and falls back to the resources.
  EXPECT_EQ(project->Get<IAssetsManagerSync>()->Load<Note>("Note")->text, "resources");
  const auto fromShop = LoadAsync(*shop->Get<IAssetsManagerAsync>(), "Note");
  const auto fromResources = LoadAsync(*lives->Get<IAssetsManagerAsync>("Resources"), "Note");
  Step(5);
  EXPECT_EQ(fromShop->text, "shop");
  EXPECT_EQ(fromResources->text, "resources");
  // The asset is there but is a Note, so the typed load gives null.
  EXPECT_EQ(lives->Get<IAssetsManagerSync>()->Load<Other>("Note"), nullptr);
}

TEST_F(AssetBundles, OneLoadAtATimeComesFromABundle) {
  const auto module = Module<IAssetBundlesAssetsManagerAsync>("lives_module");
  const auto assets = module->Get<IAssetsManagerAsync>();
  // Two managers of one module share the pending names, so the second load starts after the first
  // has ended and answers in a later frame.
  const auto first = LoadAsync(*assets, "Note"), second = LoadAsync(*module->Get<IAssetsManagerAsync>(), "Note");
  dynamic_cast<IUnloadableAssets&>(*assets).UnloadIfNotBusy(true);  // waits, and keeps what was loaded
  Step(10);
  EXPECT_EQ(first->text, "lives");
  EXPECT_EQ(second->text, "lives");
  EXPECT_GT(second->frame, first->frame);
  EXPECT_FALSE(IsLoaded("lives_module"));
}

TEST_F(AssetBundles, FailuresNameTheirReasonAndFreeTheBundle) {
  const auto assets = Module<IAssetBundlesAssetsManagerAsync>("lives_module")->Get<IAssetsManagerAsync>();
  const auto nowhere = Module<IAssetBundlesAssetsManagerAsync>("nowhere")->Get<IAssetsManagerAsync>();
  // Three of these five loads queue for lives_module. `good` comes last and can succeed only if
  // the two failures before it released the name.
  const auto missing = LoadAsync(*assets, "Nothing");
  const auto misfit = LoadAsync<Other>(*assets, "Note");
  const auto noBundle = LoadAsync(*nowhere, "Note");
  const auto resource = LoadAsync(*project->Get<IAssetsManagerAsync>("Resources"), "Nothing");
  const auto good = LoadAsync(*assets, "Note");
  Step(15);
  EXPECT_EQ(missing->error,
            "[AssetBundlesAssets] Loaded asset is null. Object id = Nothing, bundlesPath = lives_module");
  EXPECT_EQ(misfit->error, "[AssetBundlesAssets] Can't cast asset to type");
  EXPECT_EQ(noBundle->error, "Can't find asset bundle \"nowhere\".");
  EXPECT_EQ(resource->error, "Asset not found");
  EXPECT_EQ(good->text, "lives");
}

// Fails at once with an empty message, which must still count as an answer.
struct SilentStorage : PlaceholderAssetBundlesStorageManager {
  void LoadAssetBundleAsync(const std::string&, OnSuccess<BundlePointer>, OnFailure failure) override {
    failure(std::runtime_error(""));
  }
};

TEST_F(AssetBundles, AFailureWithoutWordsIsOneToo) {
  // Has to come before the manager is made, which keeps the storage it was injected with.
  project->Rebind<IAssetBundlesStorage>("Local").Instance(std::make_shared<SilentStorage>());
  const auto assets = Module<IAssetBundlesAssetsManagerAsync>("lives_module")->Get<IAssetsManagerAsync>();
  int failures = 0;
  // The second load waits for the first, so a count of 2 also shows that the first failure freed
  // the bundle.
  for (int i = 0; i < 2; ++i) assets->LoadAsync<Note>("Note", {}, [&](const std::exception&) { ++failures; });
  Step(10);
  EXPECT_EQ(failures, 2);
}

TEST_F(AssetBundles, WhatABundleNeedsComesAndGoesWithIt) {
  const auto storage = Local();
  std::vector<std::string> names;
  for (const auto& accessor : storage->GetAvailableAssetBundles()) names.push_back(accessor->Info.bundlePath);
  EXPECT_THAT(names, ElementsAre("icons", "left", "lives_module", "popups_module", "right", "shop_module", "toys"));

  ASSERT_TRUE(storage->LoadAssetBundleSync("shop_module"));
  EXPECT_TRUE(IsLoaded("icons"));
  storage->UnloadAssetBundle("icons", true);  // still needed
  EXPECT_TRUE(IsLoaded("icons"));
  // shop_module was the last to need icons, and nobody had asked for icons itself, so both go.
  storage->UnloadAssetBundle("shop_module", true);
  EXPECT_FALSE(IsLoaded("shop_module"));
  EXPECT_FALSE(IsLoaded("icons"));

  storage->LoadAssetBundleSync("icons");  // somebody asks for it first
  bool isDone = false;
  storage->GetAssetBundleAccessor("shop_module")->LoadAssetBundle([&](BundlePointer) { isDone = true; }, {});
  Step(3);
  EXPECT_TRUE(isDone);
  // Now icons stays, because it was asked for by name before shop_module needed it.
  storage->UnloadAssetBundle("shop_module", false);
  EXPECT_TRUE(IsLoaded("icons"));
  storage->UnloadAssetBundle("icons", false);
  EXPECT_FALSE(IsLoaded("icons"));
}

TEST_F(AssetBundles, WhatTwoBundlesNeedStaysForTheOneThatIsStillLoading) {
  const auto storage = Local();
  storage->LoadAssetBundleSync("toys");
  BundlePointer shop;
  // shop_module is still loading when toys goes, and its claim on icons has to count already.
  storage->LoadAssetBundleAsync("shop_module", [&](BundlePointer loaded) { shop = loaded; }, {});
  storage->UnloadAssetBundle("toys", true);
  EXPECT_TRUE(IsLoaded("icons"));
  Step(5);
  ASSERT_TRUE(shop);
  EXPECT_EQ(shop->Load<Note>("Offer")->attached->text, "heart");
  storage->UnloadAssetBundle("shop_module", true);
  EXPECT_FALSE(IsLoaded("icons"));
}

TEST_F(AssetBundles, BundlesThatNeedEachOtherAreLoadedAllTheSame) {
  // Reported while the project started, as this test has not asked for a bundle yet.
  EXPECT_THAT(errors, testing::Contains(HasSubstr("need each other")));
  EXPECT_TRUE(Local()->LoadAssetBundleSync("left"));
  EXPECT_TRUE(Local()->LoadAssetBundleSync("right"));
}

TEST_F(AssetBundles, RemoteOnesComeWithTheConfiguration) {
  const auto managerOf = [this](const char* bundle) {
    // Taken from the project and not through a module, so the bundle name is set by hand.
    const auto assets = project->Get<IAssetBundlesAssetsManagerAsyncSync>("Remote");
    dynamic_cast<ISetable<std::string>&>(*assets).Set(bundle);
    return assets;
  };
  const auto loaded = LoadAsync(*managerOf("lives_module"), "Note");
  Step(5);
  EXPECT_EQ(loaded->text, "remote lives");
  const auto icons = LoadAsync(*managerOf("left"), "Heart");  // is not among them
  Step(5);
  // left is a shipped bundle, so the error also shows that the remote source does not fall back to
  // local ones.
  EXPECT_EQ(icons->error, "Binary info by path \"asset_bundles.left.bundle\" is null!");
}

TEST_F(AssetBundles, LocalAndRemoteOnesOfOneNameAreIndependent) {
  const auto local = Local(), remote = project->Get<IAssetBundlesStorage>("Remote");
  const auto noteOf = [](auto& storage) {
    return storage->LoadAssetBundleSync("lives_module")->template Load<Note>("Note");
  };
  // Run in both orders, so that neither source depends on being opened first. Both bundles are
  // unloaded at the end of a pass, which gives the next one a fresh start.
  for (const bool localFirst : {true, false}) {
    noteOf(localFirst ? local : remote);
    EXPECT_EQ(noteOf(local)->text, "lives");
    EXPECT_EQ(noteOf(remote)->text, "remote lives");
    const BundlePointer stays = (localFirst ? local : remote)->LoadAssetBundleSync("lives_module");
    (localFirst ? remote : local)->UnloadAssetBundle("lives_module", true);
    EXPECT_TRUE(stays->IsAlive());
    (localFirst ? local : remote)->UnloadAssetBundle("lives_module", true);
  }
}

TEST_F(AssetBundles, WhatABundleNeedsComesFromItsOwnSource) {
  const auto heartOf = [this](const char* source) {
    const auto storage = project->Get<IAssetBundlesStorage>(source);
    // Forces a fresh load. On the third call the local shop_module and icons are still open, and
    // Offer must find the remote Heart nevertheless.
    storage->UnloadAssetBundle("shop_module", false);
    return storage->LoadAssetBundleSync("shop_module")->Load<Note>("Offer")->attached->text;
  };
  EXPECT_EQ(heartOf("Remote"), "remote heart");
  EXPECT_EQ(heartOf("Local"), "heart");
  EXPECT_EQ(heartOf("Remote"), "remote heart");
}

TEST_F(AssetBundles, RebindEntriesChooseWhereAModuleLoadsFrom) {
  const auto managerOf = [this](const char* bundle, const char* concrete) {
    const auto config = std::make_shared<RebindConfigScriptableObject>();
    // The entry names the class as text and wins over the ServiceClass that Module binds, here the
    // resources manager.
    config->RebindConfigEntity.RebindConfigs = {{"IAssetsManagerSync", concrete}};
    const auto module = Module<ResourcesAssetsManagerAsync>(bundle);
    module->Bind<RebindConfigScriptableObject>().Instance(config);
    return module->Get<IAssetsManagerSync>();
  };
  // All four exist before the first load, which shows that they keep their bundle names apart.
  const std::pair<std::shared_ptr<IAssetsManagerSync>, const char*> modules[] = {
      {managerOf("lives_module", "RemoteAssetBundleAssetsManagerAsync"), "remote lives"},
      {managerOf("shop_module", "RemoteAssetBundleAssetsManagerAsync"), "remote shop"},
      {managerOf("lives_module", "BuiltinAssetBundleAssetsManagerAsync"), "lives"},
      {managerOf("shop_module", "BuiltinAssetBundleAssetsManagerAsync"), "shop"}};
  for (const auto& [assets, text] : modules) EXPECT_EQ(assets->Load<Note>("Note")->text, text);
  // A child without entries or a class of its own still gets a manager.
  EXPECT_TRUE(project->Child()->Get<IRebindFactory<IAssetsManagerAsync>>()->Create());
}

TEST_F(AssetBundles, APlaceholderCanStandForASource) {
  const auto module = project->Child();
  module->Bind<IAssetBundlesStorage>("Local").To<PlaceholderAssetBundlesStorageManager>();
  // Needed here because the module binds its list in its own container, out of reach of the
  // project's children.
  module->Bind<PendingAssetBundles>().ToSelf();
  const auto assets = module->Make<BuiltinAssetBundleAssetsManagerAsync>();
  assets->Set("lives_module");
  EXPECT_EQ(assets->Load<Note>("Note"), nullptr);
}

TEST_F(AssetBundles, TheNewestVersionOfAConfiguredBundleStays) {
  const auto pathOf = [](const std::string& node) {
    return AssetBundlePathUtility::TryGetFullPathToAssetBundle("shop", *QVConfig::GetNode(node));
  };
  const auto load = [&](const std::string& location) {
    // "offers/a/7" becomes "shop.offer_7"; value() throws if that node names no bundle.
    const std::string path = pathOf("shop.offer_" + location.substr(location.rfind('/') + 1)).value();
    const auto note = world.Use<AssetBundleLoadingUtility>().LoadFromConfigAssetBundleSync<Note>(path, "Note");
    return note ? note->text : "";
  };
  EXPECT_EQ(pathOf("shop.offer_7"), "shop.offer_7.asset_bundle.android.view");
  EXPECT_EQ(pathOf("shop"), std::nullopt);
  EXPECT_EQ(load("offers/a/7"), "offers/a/7");
  EXPECT_EQ(load("offers/a/9"), "offers/a/9");
  // Version 8 is older than the loaded 9, so the answer comes from 9.
  EXPECT_EQ(load("offers/a/8"), "offers/a/9");
  // Drops the dependency errors from the start, so that the two lines below stand alone.
  errors.clear();
  EXPECT_EQ(load("offers/a/new"), "");
  EXPECT_THAT(errors, ElementsAre("Failed to parse version for asset bundle: offers/a/new",
                                  "Failed to check asset bundle version for offers/a/new"));
}

}  // namespace
}  // namespace lumora
