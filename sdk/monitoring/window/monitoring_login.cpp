/*
 * Compares the SHA-256 digest of the typed text with the one in the settings. On a mismatch the
 * window stays and says so; on a match it closes itself and calls back. Initialize has to come
 * before Login, which reads the settings kept there.
 */
#include "sdk/monitoring/window/monitoring_login.h"

#include "engine/objects/world.h"
#include "sdk/core/settings/settings.h"
#include "sdk/core/util/hashing.h"

namespace lumora {

void MonitoringLogin::Describe(Fields& fields) {
  fields("PasswordInput", PasswordInput);
  fields("OutText", OutText);
  fields.Operation("Login", &MonitoringLogin::Login);
  fields.Operation("Close", &MonitoringLogin::Close);
}

void MonitoringLogin::Initialize(const DebugSettings& settings, std::function<void()> callback) {
  // Kept as a pointer, so the settings have to outlive this window.
  debugSettings = &settings;
  onLogin = std::move(callback);
  PasswordInput->BeginEdit();
}

void MonitoringLogin::Login() {
  if (SHA256Digest::Get(PasswordInput->GetText()) != debugSettings->MonitoringProdPasswordHash) {
    OutText->text = "Invalid password!";
    return;
  }
  Close();
  if (onLogin) onLogin();
}

void MonitoringLogin::Close() { GetWorld().Destroy(Owner()); }

}  // namespace lumora
