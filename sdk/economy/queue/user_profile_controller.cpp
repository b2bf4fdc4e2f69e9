#include "sdk/economy/queue/user_profile_controller.h"

#include "backend/rpc/client_transport.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/economy/queue/tallyhold_exceptions.h"

namespace lumora {

void UserProfileController::RetrieveFullUserProfile(
    int offset, std::function<void(const backend::tallyhold::UserProfile&)> onSuccess, OnFail onFail) {
  using Answer = backend::tallyhold::UserProfileService::OutRetrieve;
  const auto onAnswer = [onSuccess, onFail](const Answer& answer) {
    if (const auto* profile = answer.As<Answer::UserProfile>()) return onSuccess(profile->Value);
    const auto& failure = answer.As<Answer::CommonFailure>()->Value;
    QVDebug::Tallyhold.LogError(
        "UserProfileController:: Retrieve full user profile failed due to \"CommonFailure\". Code: {0}. Error: "
        "\"{1}\".",
        {std::to_string(failure.Code), failure.Message});
    onFail(std::make_exception_ptr(CommonFailureTallyholdException(failure.Message)));
  };
  userProfileService.Retrieve({}, {}, backend::shared::OffsetLimit{.Limit = INT16_MAX, .Offset = offset}, onAnswer,
                              onFail, {}, &TransportFactory::TransportContextJwtFailOnAuth);  // a buyer may be waiting
}

void RetrieveUserProfileRequest::Process(SdkRuntime& sdk, RequestOutcome outcome) {
  const auto succeed = [this, outcome] {
    outcome.Succeed();
    if (onSuccess) onSuccess();
  };
  sdk.Get<TallyholdController>().ProcessRetrieveFullUserProfile(succeed, outcome.Fail);
}

}  // namespace lumora
