#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "sdk/core/qv_api.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

class ConfigController;
struct ServiceEndpoints;

// The whole SDK of one device: it builds the controllers in their order, and connects them. The program makes one, and
// the static facades answer through it.
class ApiController : public SdkRuntime {
 public:
  explicit ApiController(World& world, SdkSetup setup = {});
  ~ApiController();

  static ApiController& Of(SdkRuntime& runtime) { return static_cast<ApiController&>(runtime); }
  static ApiController* AfterInit(std::string_view action);  // the current one, if SdkStateChecker lets the action pass

  // One of these two, once. The profile may be null.
  void Init(std::shared_ptr<IPlayerProfile> profile, std::function<void()> onReady);
  void MultithreadInit(std::shared_ptr<IPlayerProfile> profile, std::function<void()> onReady, OnFail onFail);
  void Login(std::function<void()> onDone);  // once
  void SaveData();
  std::shared_ptr<IPlayerProfile> PlayerProfile() const { return isInitialized ? profile : nullptr; }
  BaseLogonStrategy CustomLogonStrategy;
  ConfigController* configController = nullptr;  // once it is built; reads are too many to search for it each time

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
