#pragma once
#include <gmock/gmock.h>

#include <string>
#include <vector>

#include "backend/rpc/transport_exception.h"
#include "base/text.h"
#include "sdk/core/persistence/cryptography.h"
#include "sdk/testing_online.h"

namespace lumora {

// For tests: a device and its server. An error in the log fails the test, unless the test takes it.
struct IdentityFixture : OnlineTest {
  // Lists how calls have ended: "done", or the failure's message.
  struct Outcomes : std::vector<std::string> {
    std::function<void()> Done() {
      return [this] { push_back("done"); };
    }
    OnFail Failed() {
      return [this](std::exception_ptr error) { push_back(backend::MessageOf(last = error)); };
    }
    std::exception_ptr last;
  };

  ~IdentityFixture() override { EXPECT_THAT(TakeErrors(), ::testing::IsEmpty()); }
  std::vector<std::string> TakeErrors() { return std::exchange<std::vector<std::string>>(errors, {}); }
  size_t CallsOf(std::string_view method) const { return server.Calls(method).size(); }

  // --- the device's files, in the clear
  std::filesystem::path PathOf(std::string_view name) const { return phone.device.persistentData / name; }
  Cryptography Cipher() const {
    return {phone.settings->Keys.CryptographySalt, phone.settings->Keys.CryptographyVector};
  }
  Json Saved(std::string_view name) {
    phone.Use().files.BringHome();
    return Json::Parse(Cipher().Decrypt(ReadFile(PathOf(name)).value(), phone.settings->General.AppIdString));
  }
  void Plant(std::string_view name, std::string_view json) const {
    WriteFile(PathOf(name), Cipher().Encrypt(json, phone.settings->General.AppIdString));
  }

  Outcomes outcomes;
};

}  // namespace lumora
