#pragma once
#include <memory>
#include <string>

#include "engine/assets/asset.h"
#include "framework/commands/command.h"

namespace lumora {

class Injector;
class World;

// What checks the receipts of the real stores, in DER as base64: content/resources/Configs/ReceiptValidation. One that
// is left empty lets the device's store vouch for itself, which only the local one does.
struct ReceiptValidationSettings : Asset {
  static constexpr const char* FileName = "Configs/ReceiptValidation";

  std::string GooglePublicKey, AppleRootCert;
  void Describe(Fields& fields) override {
    fields("GooglePublicKey", GooglePublicKey);
    fields("AppleRootCert", AppleRootCert);
  }
};

// Hands them to the SDK, which takes them only before it is initialised.
class LumoraPaymentsSetupCommand : public BaseCommand {
 public:
  void Inject(Injector& needs);
  int Order() const override { return -1000; }
  std::string Description() const override { return "Setting up payments"; }
  Routine Execute() override;

 private:
  std::shared_ptr<World> world;
};

}  // namespace lumora
