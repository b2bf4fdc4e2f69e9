#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "sdk/testing.h"
#include "tools/local_backend/local_backend.h"

namespace lumora {
namespace {

struct Login : ::testing::Test {
  LocalBackend server{{}};
  TestDevice phone{server.Address()};
  log::Errors errors;
};

TEST_F(Login, TheFirstStartSignsUpAndTheSecondNeedsNoNewToken) {
  phone.Start();
  EXPECT_TRUE(QVApi::UserId().IsEmpty());
  phone.Launch();
  const Guid player = QVApi::UserId();
  EXPECT_EQ(server.Players(), std::vector{player});
  EXPECT_TRUE(QVApi::IsOnline());

  phone.Kill();
  phone.Launch();
  EXPECT_EQ(QVApi::UserId(), player);
  EXPECT_EQ(server.Calls("signup").size(), 1u);
  EXPECT_TRUE(server.Calls("loginWithPrimaryId").empty());
  EXPECT_THAT(errors, ::testing::IsEmpty());
}

}  // namespace
}  // namespace lumora
