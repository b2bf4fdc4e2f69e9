#include "framework/preloader/preloader_config.h"

#include "base/log.h"
#include "base/text.h"
#include "engine/device/device.h"
#include "framework/contracts/callbacks.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {

constexpr const char* StoreKey = "preloaderConfig";

std::string CachedText(const PreloaderConfigRepository::Config& config) {
  if (!config) return "null";
  Json json = Json::Object();
  json["BackgroundText"] = config->BackgroundText ? Json(*config->BackgroundText) : Json();
  json["BackgroundRawImage"] = config->BackgroundRawImage ? Json(ToBase64(*config->BackgroundRawImage)) : Json();
  return json.Write();
}

}  // namespace

PreloaderConfigRepository::Config PreloaderConfigRepository::Get() const {
  const KeyValueStore& store = *Device::Current().store;
  if (!store.Has(StoreKey)) return {};
  try {
    const Json json = Json::Parse(store.GetText(StoreKey));
    if (!json.IsObject()) return {};
    PreloaderConfigEntity config;
    if (const Json* text = json.Find("BackgroundText"); text && !text->IsNull()) config.BackgroundText = text->Text();
    if (const Json* image = json.Find("BackgroundRawImage"); image && !image->IsNull()) {
      std::string bytes;
      if (FromBase64(image->Text(), bytes)) config.BackgroundRawImage = std::move(bytes);
    }
    return config;
  } catch (const JsonError& error) {
    log::Error(std::string("The kept preloader configuration cannot be read: ") + error.what());
    return {};
  }
}

void PreloaderConfigRepository::GetFromConfigAsync(std::function<void(Config)> done) const {
  const auto node = QVConfig::TryGetNode(PreloaderNode);
  if (!node) return done({});
  const std::string text = node->TryGetString("text").value_or("");
  node->GetBinaryAsync(
      "image",
      [=](std::string image) {
        done(PreloaderConfigEntity{text, std::move(image)});
      },
      [=](std::exception_ptr) {
        done(PreloaderConfigEntity{text, {}});
      });
}

void PreloaderConfigRepository::UpdateAsync(std::function<void()> done) const {
  GetFromConfigAsync([done = std::move(done)](const Config& config) {
    // Writing a large picture as text takes longer than a frame.
    Tools::MainThreadDispatcher& threads = SdkRuntime::Required().dispatcher;
    threads.StartPoolThread([&threads, config, done] {
      threads.Dispatch([text = CachedText(config), done] {
        Device::Current().store->SetText(StoreKey, text);
        Call(done);
      });
    });
  });
}

void PreloaderConfigRepository::ClearAsync() const { Device::Current().store->Delete(StoreKey); }

}  // namespace lumora
