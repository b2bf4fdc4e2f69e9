/*
 * Downloads over HTTP for the device: Get gives the request to the client, whose callbacks come
 * back through Dispatch and are posted to the World, so done runs there. An empty error in the
 * WebAnswer means success.
 */
#include "game/back_ends/http_web.h"

#include "backend/rpc/http/http_client.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

constexpr std::chrono::seconds LongestStall{30};
constexpr size_t LargestDownload = 512 << 20;

class HttpWeb : public IWeb, backend::IMainThreadDispatcher {
 public:
  explicit HttpWeb(World& world) : world(world), client({std::shared_ptr<void>(), this}) {}

  void Get(const std::string& address, std::function<void(WebAnswer)> done) override {
    const backend::HttpRequest request{
        .url = address, .stall = LongestStall, .maxBodySize = LargestDownload, .repeatable = true};
    client.Send(request, [done = std::move(done)](backend::HttpResponse response) {
      // 404 / 100 is 4, so that answer gets an error beside its body; 200 to 299 give 2 and pass
      // unchanged.
      if (response.error.empty() && response.status / 100 != 2)
        response.error = "the server answered " + std::to_string(response.status);
      done({std::move(response.body), std::move(response.error)});
    });
  }
  void Dispatch(std::function<void()> action) override { world.Post(std::move(action)); }

 private:
  World& world;
  backend::HttpClient client;  // ends first
};

}  // namespace

std::shared_ptr<IWeb> ConnectWeb(World& world) { return std::make_shared<HttpWeb>(world); }

}  // namespace lumora
