#pragma once
#include <gtest/gtest.h>

#include <string>
#include <utility>
#include <vector>

#include "backend/local/local_backend.h"
#include "base/log_recorder.h"
#include "base/text.h"
#include "sdk/testing.h"

namespace lumora {

// For tests: a device, not yet started, and its server.
class OnlineTest : public testing::Test {
 protected:
  using Fault = LocalBackend::Fault;

  // All that is no answer of the service, but for silence, which takes real time.
  static std::vector<std::pair<std::string, Fault>> BadAnswers() {
    return {{"reset", Fault::Reset()},     {"401", Fault::Status(401)},
            {"429", Fault::Status(429)},   {"500", Fault::Status(500)},
            {"html", Fault::Html()},       {"half", Fault::HalfBody()},
            {"empty", Fault::EmptyBody()}, {"unknown branch", Fault::Body(R"({"Perhaps": {}})")}};
  }

  // Whoever plays here, though his device does not hear of it. The owner was the first to link an account.
  void BecomePartOf(const Guid& owner) {
    server.Perform(QVApi::UserId(), "signet/MutationsService/bind",
                   Replace(server.Calls("bind").at(0).body, owner.Text(), QVApi::UserId().Text()));
  }

  log::Recorder quiet;
  log::Errors errors;
  LocalBackend server{{}};
  TestDevice phone{server.Address()};
};

}  // namespace lumora
