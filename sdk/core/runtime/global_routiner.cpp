#include "sdk/core/runtime/global_routiner.h"

#include "engine/objects/world.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

GlobalRoutiner::GlobalRoutiner(SdkRuntime& sdk) : sdk(sdk), routines(sdk.world.clock) {}

void GlobalRoutiner::Step() {
  for (const bool endOfFrame : {false, true}) routines.Step(endOfFrame);
}

Routines::Handle GlobalRoutiner::StartGlobalRoutine(std::function<Routine()> make) {
  if (sdk.dispatcher.IsMainThread()) return routines.Run(std::move(make));
  sdk.dispatcher.Enqueue([this, make] { routines.Run([this, make] { return ProcessAfterSdkInitaliazed(make); }); });
  return {};
}

Routine GlobalRoutiner::ProcessAfterSdkInitaliazed(std::function<Routine()> make) {
  while (!sdk.isInitialized) co_await Seconds(0.5);
  co_await make();
}

}  // namespace lumora
