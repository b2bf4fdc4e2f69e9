/*
 * Answers config lookups by dotted path, and holds the events and checks that a game can attach
 * to. QVConfig gets the config and the binaries from the ApiController and gives an empty result
 * when either is missing, while QVConfigGroup walks a JSON tree that it shares. Groups stay usable
 * on their own, because each keeps the whole tree alive.
 */
#include "sdk/content/qv_config.h"

#include <stdexcept>

#include "sdk/core/api_controller.h"

namespace lumora {
inline namespace stand_in {

std::shared_ptr<const Json> QVConfigGroup::Find(std::string_view path) const {
  const Json* found = node.get();
  while (found && !path.empty()) {
    // For "a.b" the first round looks up "a" and leaves "b"; the second finds no dot, takes all of
    // "b" and leaves nothing. Both min calls keep the missing dot within the path's length. An
    // empty path skips the loop and gives the node itself.
    const size_t dot = std::min(path.find('.'), path.size());
    found = found->IsObject() ? found->Find(path.substr(0, dot)) : nullptr;
    path.remove_prefix(std::min(dot + 1, path.size()));
  }
  // The pointer aims at the inner value but shares ownership of the root, so the value cannot be
  // freed while a caller holds it.
  return found ? std::shared_ptr<const Json>(node, found) : nullptr;
}

std::optional<QVConfigGroup> QVConfigGroup::TryGetNode(std::string_view path) const {
  auto found = Find(path);
  if (!found || !found->IsObject()) return {};
  // The group is named after the last part: "shop.offers" gives "offers". Without a dot, npos + 1
  // wraps to 0 and the whole path is the name.
  return QVConfigGroup(std::string(path.substr(path.rfind('.') + 1)), std::move(found));
}

std::optional<std::string> QVConfigGroup::TryGetString(std::string_view path) const {
  const auto found = Find(path);
  return found && found->IsText() ? std::optional(found->Text()) : std::nullopt;
}

std::vector<QVConfigGroup> QVConfigGroup::Groups() const {
  std::vector<QVConfigGroup> groups;
  for (const Json::Member& member : node->Members())
    if (member.value.IsObject()) groups.emplace_back(member.key, std::shared_ptr<const Json>(node, &member.value));
  return groups;
}

std::optional<QVBinaryInfo> QVConfigGroup::TryGetBinaryInfo(std::string_view path) const {
  const auto file = Find(path);
  if (!file || !file->IsText()) return {};
  // Only a text value counts as a binary here, and its name comes from the path: "shop.offers"
  // gives "offers.json". TryGetBinarySync returns that same text as the content.
  return QVBinaryInfo{std::string(path.substr(path.rfind('.') + 1)) + ".json", 1};
}
std::optional<std::string> QVConfigGroup::TryGetBinarySync(std::string_view path) const { return TryGetString(path); }

void QVConfigGroup::GetBinaryAsync(std::string_view path, std::function<void(std::string bytes)>,
                                   std::function<void(const std::exception&)> failure) const {
  // The failure callback runs before this call returns, and the success callback is never used.
  if (failure) failure(std::runtime_error("There is no connection to fetch " + name + '.' + std::string(path)));
}

std::optional<QVConfigGroup> QVConfig::TryGetNode(std::string_view path) {
  ApiController* const controller = ApiController::AfterInit("get config data");
  return controller ? QVConfigGroup("", controller->config).TryGetNode(path) : std::nullopt;
}

std::optional<QVBinaryInfo> QVConfig::TryGetBinaryInfo(std::string_view path) {
  ApiController* const controller = ApiController::AfterInit("get config data");
  // The binaries can be absent even when the controller exists, so both are tested here and in the
  // methods below.
  return controller && controller->binaries ? controller->binaries->Find(path) : std::nullopt;
}

std::vector<std::string> QVConfig::GetBinaryNames(std::string_view group) {
  ApiController* const controller = ApiController::AfterInit("get config data");
  return controller && controller->binaries ? controller->binaries->NamesIn(group) : std::vector<std::string>();
}

std::optional<std::string> QVConfig::GetBinarySync(std::string_view path) {
  ApiController* const controller = ApiController::AfterInit("get config data");
  if (!controller || !controller->binaries) return std::nullopt;
  return controller->binaries->Read(path);
}

void QVConfig::GetBinaryAsync(std::string_view path, std::function<void(std::string bytes)> success,
                              std::function<void(const std::exception&)> failure) {
  // Capturing by reference works because fail is used only during this call, and before failure is
  // moved into Download.
  const auto fail = [&](const std::string& why) {
    if (failure) failure(std::runtime_error(why));
  };
  if (!QVApi::IsInit()) return fail("SdkState init check wasn't complete!");
  ApiController* const controller = &ApiController::Of(SdkRuntime::Required());
  if (!controller->binaries || !controller->binaries->Find(path))
    return fail("Binary info by path \"" + std::string(path) + "\" is null!");
  controller->binaries->Download(path, std::move(success), std::move(failure));
}

// With no connection nothing is ever downloaded, and nothing comes into force.
bool QVConfig::ApplyLocalUpdates(bool) { return false; }
bool QVConfig::RecalculateConfigMutations() { return false; }
bool QVGameEvents::ApplyLocalUpdates(bool) { return false; }

// These objects are created on first use, so other files can subscribe during their own static
// initialisation. Each call returns the same object.
Event<uint32_t>& QVConfig::OnConfigApplied() {
  static Event<uint32_t> event;
  return event;
}
Event<>& QVConfig::OnMutationsRecalculated() {
  static Event<> event;
  return event;
}
Event<>& QVConfig::OnConfigDownloaded() {
  static Event<> event;
  return event;
}
std::function<bool(const QVPreparingConfig&)>& QVConfig::CustomAvailabilityChecking() {
  static std::function<bool(const QVPreparingConfig&)> check;
  return check;
}
void QVConfig::AppendAvailabilityCheck(std::function<bool(const QVPreparingConfig&)> check) {
  auto& all = CustomAvailabilityChecking();
  // Each new function wraps the earlier chain, so checks run in the order they were added. The
  // first one added finds no earlier check, hence the test; check itself must not be empty.
  all = [earlier = std::move(all), check = std::move(check)](const QVPreparingConfig& config) {
    if (earlier) earlier(config);
    return check(config);
  };
}
Event<const QVExperiment&, uint16_t, const std::string&>& QVExperiments::OnExperimentApplied() {
  static Event<const QVExperiment&, uint16_t, const std::string&> event;
  return event;
}
Event<const QVExperiment&>& QVExperiments::OnExperimentRemoved() {
  static Event<const QVExperiment&> event;
  return event;
}

}  // namespace stand_in
}  // namespace lumora
