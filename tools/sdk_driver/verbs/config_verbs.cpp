/*
 * Reads the configuration in force, steers its downloads and updates, and reports its changes as
 * news. Reading values or sources goes through ConfigRoot and so needs an initialised SDK;
 * watching does not, and can begin earlier.
 */
#include <stdexcept>

#include "sdk/content/config/qv_config.h"
#include "tools/sdk_driver/driver.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

// Throws before init instead of following an empty root, so the verb answers with a failure.
QVConfigGroup ConfigRoot() {
  const auto root = QVConfig::GetRootGroup();
  return root ? *root : throw std::logic_error("the SDK is not initialised");
}

void TellConfigValue(Order& order) {
  const QVConfigGroup root = ConfigRoot();
  const auto group = root.TryGetNode(order[0]);
  // A path is tried as a group first and taken for a single value only if there is none.
  order.Say(group ? group->ToJson().Write() : *ConfigVariableUtils::GetStringValue(&root.GetRuntimeNode(order[0])));
}

void TellConfigSource(Order& order) {
  // Indexed by the alternative that Source holds, so the order must be that of its variant: index
  // 2 is "experiment".
  constexpr const char* layers[] = {"document", "mutation", "experiment", "prediction"};
  order.Say(layers[ConfigRoot().GetRuntimeNode(order[0]).Source->index()]);
}

void WatchConfig(Order& order) {
  // The handlers stay subscribed after this order is done, so they hold the driver's news and not
  // the order.
  auto& news = order.driver.news;
  QVConfig::OnConfigDownloaded().On([&news] { news.push_back("config downloaded"); }).Forever();
  QVConfig::OnConfigApplied().On([&news](uint32_t) { news.push_back("config applied"); }).Forever();
  QVConfig::OnMutationsRecalculated().On([&news] { news.push_back("config mutated"); }).Forever();
}

}  // namespace

Verbs ConfigVerbs() {
  return {
      {"config PATH", "a value, or a group as JSON", TellConfigValue},
      {"config-source PATH", "the layer that decides it", TellConfigSource},
      {"config-version", "of the one in force, and whether a newer one waits",
       [](Order& order) {
         order.Say(std::to_string(QVConfig::ConfigVersion()) +
                   (QVConfig::IsPreparingConfigExists() ? ", one waits" : ""));
       }},
      {"download-config", "looks for a newer one", [](Order&) { QVConfig::DownloadRemoteUpdates(); }},
      {"apply-config", "and its experiments; tells whether a newer one has come into force",
       [](Order& order) { order.Say(QVConfig::ApplyLocalUpdates(true) ? "yes" : "no"); }},
      {"mutate-config", "judges its mutations again; tells whether that changes any",
       [](Order& order) { order.Say(QVConfig::RecalculateConfigMutations() ? "yes" : "no"); }},
      {"watch-config", "also before init: from now on it is news when one is downloaded, applied or mutated",
       WatchConfig},
  };
}

}  // namespace lumora::driver
