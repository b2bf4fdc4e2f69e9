#include "framework/contracts/assets.h"
#include "sdk/core/qv_api.h"
#include "ui/asset_bundles/asset_bundles_storage.h"
#include "ui/asset_bundles/assets_managers.h"
#include "ui/asset_bundles/config_asset_bundles.h"
#include "ui/testing.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

struct Note : Asset {
  std::string text;
  std::shared_ptr<Note> attached;
  void Describe(Fields& fields) override {
    fields("text", text);
    fields("attached", attached);
  }
};
struct Other : Asset {
  void Describe(Fields&) override {}
};

constexpr const char* HeartOffer = R"({"class": "Note", "attached": "Heart"})";
std::string NoteText(const std::string& text) { return R"({"class": "Note", "text": ")" + text + "\"}"; }

// Files of the configuration that are there at once.
struct Binaries : IQVBinaries {
  std::map<std::string, std::pair<std::string, std::string>, std::less<>> files;  // location and bytes by path
  std::optional<QVBinaryInfo> Find(std::string_view path) override {
    const auto found = files.find(path);
    return found == files.end() ? std::nullopt : std::optional(QVBinaryInfo{.Location = found->second.first});
  }
  std::vector<std::string> NamesIn(std::string_view group) override {
    std::vector<std::string> names;
    for (const auto& [path, file] : files)
      if (path.starts_with(std::string(group) + '.')) names.push_back(path.substr(group.size() + 1));
    return names;
  }
  std::string Read(std::string_view path) override { return files.at(std::string(path)).second; }
  void Download(std::string_view path, std::function<void(std::string)> success,
                std::function<void(const std::exception&)>) override {
    success(Read(path));
  }
};

class AssetBundles : public ShellTest {
 protected:
  AssetBundles() {
    const auto needs = [](const char* other) {
      return ZipFile{"index.json", R"({"dependencies": [")" + std::string(other) + "\"]}"};
    };
    Start({{"Note.json", NoteText("resources")}, {"PopupsFader.json", R"({"components": [{"class": "FaderView"}]})"}},
          {{"popups_module", {{"PopupsCanvas.json", R"({"components": [{"class": "Canvas"}]})"}}},
           {"lives_module", {{"Note.json", NoteText("lives")}}},
           {"shop_module", {{"Note.json", NoteText("shop")}, {"Offer.json", HeartOffer}, needs("icons")}},
           {"icons", {{"Heart.json", NoteText("heart")}}},
           {"left", {needs("right")}},
           {"right", {needs("left")}}},
          Library<Note, Other>("Test"));
    QVApi::Init(project->Get<IPlayerProfileManager>()->GetInstance(), {});
    sdk->binaries = binaries;
  }
  // Puts a bundle into the configuration.
  void Deliver(const std::string& bundle, const Files& files) {
    binaries->files["asset_bundles." + bundle + ".bundle"] = {"x/1", WriteZip(files)};
  }
  // A container as a module binds it.
  template <class Manager>
  std::shared_ptr<Container> Module(const std::string& bundle) {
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

  const std::shared_ptr<Binaries> binaries = std::make_shared<Binaries>();
};

TEST_F(AssetBundles, AModuleLoadsFromItsOwnBundle) {
  const auto lives = Module<IAssetBundlesAssetsManagerAsyncSync>("lives_module");
  const auto shop = Module<IAssetBundlesAssetsManagerAsync>("shop_module");
  EXPECT_EQ(lives->Get<IAssetsManagerSync>()->Load<Note>("Note")->text, "lives");
  EXPECT_EQ(project->Get<IAssetsManagerSync>()->Load<Note>("Note")->text, "resources");
  const auto fromShop = LoadAsync(*shop->Get<IAssetsManagerAsync>(), "Note");
  const auto fromResources = LoadAsync(*lives->Get<IAssetsManagerAsync>("Resources"), "Note");
  Step(5);
  EXPECT_EQ(fromShop->text, "shop");
  EXPECT_EQ(fromResources->text, "resources");
  EXPECT_EQ(lives->Get<IAssetsManagerSync>()->Load<Other>("Note"), nullptr);
}

TEST_F(AssetBundles, OneLoadAtATimeComesFromABundle) {
  const auto module = Module<IAssetBundlesAssetsManagerAsync>("lives_module");
  const auto assets = module->Get<IAssetsManagerAsync>();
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

TEST_F(AssetBundles, WhatABundleNeedsComesAndGoesWithIt) {
  const auto storage = Local();
  ASSERT_TRUE(storage->LoadAssetBundleSync("shop_module"));
  EXPECT_TRUE(IsLoaded("icons"));
  storage->UnloadAssetBundle("icons", true);  // still needed
  EXPECT_TRUE(IsLoaded("icons"));
  storage->UnloadAssetBundle("shop_module", true);
  EXPECT_FALSE(IsLoaded("shop_module"));
  EXPECT_FALSE(IsLoaded("icons"));

  storage->LoadAssetBundleSync("icons");  // somebody asks for it first
  bool isDone = false;
  storage->GetAssetBundleAccessor("shop_module")->LoadAssetBundle([&](BundlePointer) { isDone = true; }, {});
  Step(3);
  EXPECT_TRUE(isDone);
  storage->UnloadAssetBundle("shop_module", false);
  EXPECT_TRUE(IsLoaded("icons"));
  storage->UnloadAssetBundle("icons", false);
  EXPECT_FALSE(IsLoaded("icons"));
}

TEST_F(AssetBundles, BundlesThatNeedEachOtherAreLoadedAllTheSame) {
  EXPECT_THAT(errors, testing::Contains(HasSubstr("need each other")));
  EXPECT_TRUE(Local()->LoadAssetBundleSync("left"));
  EXPECT_TRUE(Local()->LoadAssetBundleSync("right"));
}

TEST_F(AssetBundles, RemoteOnesComeWithTheConfiguration) {
  Deliver("lives_module", {{"Note.json", NoteText("remote")}});
  const auto managerOf = [this](const char* bundle) {
    const auto assets = project->Get<IAssetBundlesAssetsManagerAsyncSync>("Remote");
    dynamic_cast<ISetable<std::string>&>(*assets).Set(bundle);
    return assets;
  };
  const auto loaded = LoadAsync(*managerOf("lives_module"), "Note");
  Step(5);
  EXPECT_EQ(loaded->text, "remote");
  const auto icons = LoadAsync(*managerOf("icons"), "Heart");  // is not among them
  Step(5);
  EXPECT_EQ(icons->error, "Binary info by path \"asset_bundles.icons.bundle\" is null!");
}

TEST_F(AssetBundles, LocalAndRemoteOnesOfOneNameAreIndependent) {
  Deliver("lives_module", {{"Note.json", NoteText("remote")}});
  const auto local = Local(), remote = project->Get<IAssetBundlesStorage>("Remote");
  const auto noteOf = [](auto& storage) {
    return storage->LoadAssetBundleSync("lives_module")->template Load<Note>("Note");
  };
  for (const bool localFirst : {true, false}) {
    noteOf(localFirst ? local : remote);
    EXPECT_EQ(noteOf(local)->text, "lives");
    EXPECT_EQ(noteOf(remote)->text, "remote");
    const BundlePointer stays = (localFirst ? local : remote)->LoadAssetBundleSync("lives_module");
    (localFirst ? remote : local)->UnloadAssetBundle("lives_module", true);
    EXPECT_TRUE(stays->IsAlive());
    (localFirst ? local : remote)->UnloadAssetBundle("lives_module", true);
  }
}

TEST_F(AssetBundles, WhatABundleNeedsComesFromItsOwnSource) {
  const auto heartOf = [this](const char* source) {
    const auto storage = project->Get<IAssetBundlesStorage>(source);
    storage->UnloadAssetBundle("shop_module", false);
    return storage->LoadAssetBundleSync("shop_module")->Load<Note>("Offer")->attached->text;
  };
  Deliver("shop_module", {{"Offer.json", HeartOffer}, {"index.json", R"({"dependencies": ["icons"]})"}});
  Deliver("icons", {{"Heart.json", NoteText("remote heart")}});
  EXPECT_EQ(heartOf("Remote"), "remote heart");
  EXPECT_EQ(heartOf("Local"), "heart");
  EXPECT_EQ(heartOf("Remote"), "remote heart");
}

TEST_F(AssetBundles, RebindEntriesChooseWhereAModuleLoadsFrom) {
  Deliver("lives_module", {{"Note.json", NoteText("remote lives")}});
  Deliver("shop_module", {{"Note.json", NoteText("remote shop")}});
  Deliver("icons", {{"Heart.json", NoteText("remote heart")}});
  const auto managerOf = [this](const char* bundle, const char* concrete) {
    const auto config = std::make_shared<RebindConfigScriptableObject>();
    config->RebindConfigEntity.RebindConfigs = {{"IAssetsManagerSync", concrete}};
    const auto module = Module<ResourcesAssetsManagerAsync>(bundle);
    module->Bind<RebindConfigScriptableObject>().Instance(config);
    return module->Get<IAssetsManagerSync>();
  };
  const std::pair<std::shared_ptr<IAssetsManagerSync>, const char*> modules[] = {
      {managerOf("lives_module", "RemoteAssetBundleAssetsManagerAsync"), "remote lives"},
      {managerOf("shop_module", "RemoteAssetBundleAssetsManagerAsync"), "remote shop"},
      {managerOf("lives_module", "BuiltinAssetBundleAssetsManagerAsync"), "lives"},
      {managerOf("shop_module", "BuiltinAssetBundleAssetsManagerAsync"), "shop"}};
  for (const auto& [assets, text] : modules) EXPECT_EQ(assets->Load<Note>("Note")->text, text);
  EXPECT_TRUE(project->Child()->Get<IRebindFactory<IAssetsManagerAsync>>()->Create());
}

TEST_F(AssetBundles, APlaceholderCanStandForASource) {
  const auto module = project->Child();
  module->Bind<IAssetBundlesStorage>("Local").To<PlaceholderAssetBundlesStorageManager>();
  module->Bind<PendingAssetBundles>().ToSelf();
  const auto assets = module->Make<BuiltinAssetBundleAssetsManagerAsync>();
  assets->Set("lives_module");
  EXPECT_EQ(assets->Load<Note>("Note"), nullptr);
}

TEST_F(AssetBundles, TheNewestVersionOfAConfiguredBundleStays) {
  const std::string path = "shop.offer.asset_bundle.android.view";
  const QVConfigGroup model("offer", std::make_shared<const Json>(Json::Object()));
  const auto load = [&](const char* location) {
    binaries->files[path] = {location, WriteZip({{"Note.json", NoteText(location)}})};
    EXPECT_EQ(AssetBundlePathUtility::TryGetFullPathToAssetBundle("shop", model), path);
    const auto note = world.Use<AssetBundleLoadingUtility>().LoadFromConfigAssetBundleSync<Note>(path, "Note");
    return note ? note->text : "";
  };
  EXPECT_EQ(AssetBundlePathUtility::TryGetFullPathToAssetBundle("shop", model), std::nullopt);
  EXPECT_EQ(load("offers/a/7"), "offers/a/7");
  EXPECT_EQ(load("offers/a/9"), "offers/a/9");
  EXPECT_EQ(load("offers/a/8"), "offers/a/9");
  errors.clear();
  EXPECT_EQ(load("offers/a/new"), "");
  EXPECT_THAT(errors, ElementsAre("Failed to parse version for asset bundle: offers/a/new",
                                  "Failed to check asset bundle version for offers/a/new"));
}

}  // namespace
}  // namespace lumora
