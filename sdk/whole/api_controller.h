#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "sdk/core/sdk_runtime.h"
#include "sdk/whole/qv_api.h"

namespace lumora {

struct ServiceEndpoints;

// The whole SDK of one device: it builds the controllers in their order, and connects them. The program makes one, and
// the static facades answer through it.
class ApiController : public SdkRuntime {
 public:
  explicit ApiController(World& world, SdkSetup setup = {});
  ~ApiController();

  static ApiController& Of(SdkRuntime& runtime) { return static_cast<ApiController&>(runtime); }

  // One of these two, once. The profile may be null.
  void Init(std::shared_ptr<IPlayerProfile> profile, std::function<void()> onReady);
  void MultithreadInit(std::shared_ptr<IPlayerProfile> profile, std::function<void()> onReady, OnFail onFail);
  void Login(std::function<void()> onDone);  // once
  void SaveData();
  std::shared_ptr<IPlayerProfile> PlayerProfile() const { return isInitialized ? profile : nullptr; }
  BaseLogonStrategy CustomLogonStrategy;

 private:
  void InternalPreInit(std::function<void()> goOn);
  void InternalInit();
  void BuildSession();
  void BuildContent(const ServiceEndpoints& endpoints);  // in build_content.cpp
  void EndOfInit(const std::function<void()>& onReady);
  void OnCompletelySync();

  std::shared_ptr<IPlayerProfile> profile;
  bool initCalled = false, loginCalled = false;
};

}  // namespace lumora
