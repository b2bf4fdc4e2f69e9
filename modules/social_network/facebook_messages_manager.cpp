/*
 * Reads, sends and removes the app requests between players. Each method hands a handler to the
 * network, and the handler passes the result to the caller's callback, a success to the signal bus
 * and an error to the error handler. Only reading is guarded by isSyncing; sending and removing
 * may overlap. The handlers capture this, so the manager has to live until the last answer is in.
 */
#include "modules/social_network/facebook_messages_manager.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "engine/device/device.h"
#include "modules/social_network/facebook_entities.h"

namespace lumora {
namespace {

constexpr int MostRecipients = 50;

// A cancelled answer is no success even if its error text is empty.
bool Succeeded(const SocialAnswer& answer) { return !answer.isCancelled && answer.error.empty(); }

// Anything but a list gives no requests. An entry that isn't an object is logged and left out, so
// one bad entry doesn't cost the others.
ISocialMessages::Requests RequestsIn(const Json& list) {
  ISocialMessages::Requests requests;
  if (!list.IsList()) return requests;
  for (const Json& one : list.Items()) {
    one.IsObject() ? requests.push_back(std::make_shared<FacebookRequestDataEntity>(one))
                   : log::Error("GetMessage: the entry of a request is not a dictionary");
  }
  return requests;
}

}  // namespace

void FacebookMessagesManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(errorHandling);
}

void FacebookMessagesManager::GetMessage(OnSuccess<std::optional<Requests>> responseCallback) {
  if (isSyncing) return;
  isSyncing = true;
  const auto answered = [=, this](const SocialAnswer& answer) {
    // Cleared before the callbacks, so that one of them may start the next read without being
    // ignored.
    isSyncing = false;
    if (!Succeeded(answer)) {
      const std::string text =
          Device::Current().language == "en" ? WithoutSecrets(answer.error) : "error text not in English";
      log::Error("GetMessage failed: cancelled " + std::string(answer.isCancelled ? "True" : "False") +
                 " error: " + text);
      // nullopt tells a failure from an empty list, which means that there are no requests.
      Call(responseCallback, std::nullopt);
      return errorHandling->HandleResultError(FacebookBaseResponseDataEntity(answer));
    }
    const Json* data = answer.dictionary ? answer.dictionary->Find("data") : nullptr;
    if (!data) return;
    Requests requests = RequestsIn(*data);
    log::Info("GetMessage: Retrieved " + std::to_string(requests.size()));
    // The list is moved away here, so its size has to be logged before.
    Call(responseCallback, std::move(requests));
    signalBus->Fire(OnSocialMessagesRetrieved{});
  };
  Device::Current().socialNetwork->Request("/me/apprequests", SocialNetwork::Method::Get, answered);
}

void FacebookMessagesManager::SendMessage(const std::vector<std::string>& recipientIds, const std::string& message,
                                          const std::string& title, const std::string& data,
                                          const std::vector<std::string>& /*filters*/,
                                          OnSuccess<std::shared_ptr<BaseResponseEntity>> responseCallback) {
  SocialNetwork& network = *Device::Current().socialNetwork;
  if (!network.IsLoggedIn()) {
    log::Error("SendMessage: Not logged in to Facebook! Please login.");
    return Call(responseCallback, nullptr);
  }
  std::vector<std::string> ids = recipientIds;
  // Removed before the list is split, so that empty ids take no places in a group. If no id is
  // left, nothing is sent and responseCallback isn't called.
  if (std::erase(ids, "")) log::Warning("SendMessage: Empty FB IDs detected in recipients list");

  // All groups share this handler, so the callback and the signal come once per group and one
  // group can fail while others succeed.
  const auto answered = [=, this](const SocialAnswer& answer) {
    const auto result = std::make_shared<FacebookAppRequestResultDataEntity>(answer);
    // A cancelled request without an error text isn't handed to the error handler, but the caller
    // still gets its result.
    if (!answer.error.empty()) errorHandling->HandleResultError(*result);
    Call(responseCallback, result);
    if (Succeeded(answer)) signalBus->Fire(OnSocialMessagesSent{});
  };
  for (auto first = ids.begin(); first != ids.end();) {
    // 120 recipients go out as 50, 50 and 20. The minimum keeps the iterator from passing the end
    // in the last group.
    const auto end = first + std::min<ptrdiff_t>(ids.end() - first, MostRecipients);
    const std::vector<std::string> page(first, end);
    log::Info("Sending FB AppRequest to " + std::to_string(page.size()) + " recipients: " + Join(page, ","));
    network.SendAppRequest({message, page, MostRecipients, data, title}, answered);
    first = end;
  }
}

void FacebookMessagesManager::RemoveRequestFromFacebook(const std::string& requestId,
                                                        std::function<void(bool)> callback) {
  const auto answered = [=, this](const SocialAnswer& answer) {
    log::Info("DeleteAppRequest: " + requestId + ' ' + WithoutSecrets(answer.raw));
    // The caller hears of both outcomes, and before the signal or the error handler does.
    Call(callback, Succeeded(answer));
    if (Succeeded(answer)) return signalBus->Fire(OnSocialMessagesRemoved{});
    errorHandling->HandleResultError(FacebookBaseResponseDataEntity(answer));
  };
  // The id of the request is itself the path to delete.
  Device::Current().socialNetwork->Request(requestId, SocialNetwork::Method::Delete, answered);
}

}  // namespace lumora
