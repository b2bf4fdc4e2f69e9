/*
 * Reads the receipt validation settings, turns both keys from base64 into bytes and passes them to
 * QVPayments.
 */
#include "modules/shop/payments_setup.h"

#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "sdk/economy/payments/qv_payments.h"

namespace lumora {

void LumoraPaymentsSetupCommand::Inject(Injector& needs) { needs(world); }

Routine LumoraPaymentsSetupCommand::Execute() {
  const auto decode = [](const char* name, const std::string& text) {
    std::string bytes;
    if (!FromBase64(text, bytes)) ZemblaLogger::LogError("{0} in the settings is no base64", {name});
    return bytes;
  };
  // Without the settings asset neither key is set, yet the command still completes.
  if (const auto settings = world->Use<Assets>().Load<ReceiptValidationSettings>(ReceiptValidationSettings::FileName)) {
    // The name goes along only so that a decoding error tells which of the two fields is broken.
    QVPayments::SetAppleRootCert(decode("AppleRootCert", settings->AppleRootCert));
    QVPayments::SetGooglePublicKey(decode("GooglePublicKey", settings->GooglePublicKey));
  }
  FireOnCompleteEvent();
  co_return;
}

}  // namespace lumora
