/*
 * Decides from the raw text of an answer whether the login is no longer valid, and then logs the
 * player out through the identity service. Answers without such a code are passed over without a
 * log entry, so callers may hand in any failed answer.
 */
#include "modules/social_network/facebook_error_handling_manager.h"

#include <cctype>

#include "base/log.h"
#include "modules/social_network/facebook_entities.h"

namespace lumora {
namespace {

// The code with a comma behind it, and not as the end of a longer number or word.
bool HoldsCode(std::string_view text, std::string_view code) {
  for (size_t at = text.find(code); at != text.npos; at = text.find(code, at + 1)) {
    const char before = at ? text[at - 1] : ' ';
    const bool isWhole = !std::isalnum(static_cast<unsigned char>(before)) && before != '.' && before != '-';
    // In "code":190, the code counts; in 1190, the digit before it rules it out, and the search
    // goes on one character further.
    if (isWhole && text.substr(at + code.size()).starts_with(',')) return true;
  }
  return false;
}

const SocialAnswer& AnswerIn(const BaseResponseEntity& response) {
  // A response of another type is read as an empty answer, which holds no code.
  static const SocialAnswer none;
  const auto* known = dynamic_cast<const FacebookBaseResponseDataEntity*>(&response);
  return known ? known->Response : none;
}

}  // namespace

bool FacebookErrorHandlingManager::IsErrorContainLogoutCode(const BaseResponseEntity& response) {
  const std::string& raw = AnswerIn(response).raw;
  return HoldsCode(raw, "190") || HoldsCode(raw, "2500");
}

void FacebookErrorHandlingManager::HandleResultError(const BaseResponseEntity& response) {
  if (!IsErrorContainLogoutCode(response)) return;
  const SocialAnswer& answer = AnswerIn(response);
  // Only the logged text is cut; the codes were looked for in the whole answer. Without the marker
  // find gives npos and all of it stays.
  const std::string raw = answer.raw.substr(0, answer.raw.find(FacebookSettingsDataEntity::FB_ID_ERROR_TRIM_STRING));
  log::Warning("FB error: " + WithoutSecrets(answer.error) + " | raw: " + WithoutSecrets(raw));
  // The pointer is weak because the identity manager itself holds an error handler by shared
  // pointer; two shared ones would keep each other alive.
  if (const auto known = identity.lock()) known->Logout();
}

}  // namespace lumora
