#pragma once
#include <functional>

#include "engine/widgets/input_field.h"

namespace lumora {

struct DebugSettings;

// Asks for the console's password. Its template is "LoginMonitoring".
class MonitoringLogin final : public Component {
 public:
  Ref<InputField> PasswordInput;
  Ref<Text> OutText;

  void Initialize(const DebugSettings& settings, std::function<void()> onLogin);
  void Login();
  void Close();

  void Describe(Fields& fields) override;

 private:
  const DebugSettings* debugSettings = nullptr;
  std::function<void()> onLogin;
};

}  // namespace lumora
