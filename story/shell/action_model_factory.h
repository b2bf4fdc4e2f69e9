#pragma once
#include <memory>

#include "story/missions/actions/executor.h"

namespace lumora {

class Container;

// Makes the executor for a model of any kind. Unused in this game: each node makes its own.
class ActionModelFactory {
 public:
  void Inject(Injector& needs);

  // With its needs filled. Null, and a line in the log, for a kind that has none.
  std::shared_ptr<BaseExecutor> Create(const BaseActionModel& model, const std::shared_ptr<IStoryService>& service,
                                       TriggeredBy source) const;
  static std::vector<ActionInstanceData> Kinds();  // also the one that waits, which has no executor

 private:
  std::shared_ptr<Container> container;
};

}  // namespace lumora
