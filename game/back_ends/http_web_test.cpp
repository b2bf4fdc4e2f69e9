/*
 * Checks that downloads through the device's web reach their callbacks while the World is stepped,
 * for a picture as well as for a path that the server refuses.
 */
#include "game/back_ends/http_web.h"

#include <gtest/gtest.h>

#include <thread>

#include "backend/rpc/server/web_server.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

TEST(HttpWeb, DownloadsArriveOnTheMainThreadBetweenFrames) {
  const backend::WebServer server({}, {.onRequest = [](const backend::WebRequest& request) {
                                    return request.path == "/avatar" ? backend::WebAnswer{200, "picture"}
                                                                     : backend::WebAnswer{404, "no such picture"};
                                  }});
  World world;
  Device::Current().web = ConnectWeb(world);
  std::vector<std::string> answers;
  for (const char* path : {"/avatar", "/nothing"}) {
    // Each round waits for one answer more than this, which keeps the answers in the order of the
    // paths.
    const size_t before = answers.size();
    Download(world, "http://127.0.0.1:" + std::to_string(server.Port()) + path,
             [&](const WebAnswer& answer) { answers.push_back(answer.error.empty() ? answer.body : answer.error); });
    for (int i = 0; i < 5000 && answers.size() == before; ++i) {
      world.Step(0.02);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }
  EXPECT_EQ(answers, (std::vector<std::string>{"picture", "the server answered 404"}));
  // The web holds a reference to the local World, so the device lets go of it before the World
  // ends.
  Device::Current().web = nullptr;
}

}  // namespace
}  // namespace lumora
