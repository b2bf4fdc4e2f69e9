#include "story/shell/action_model_factory.h"

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "story/missions/actions/behavior_activity.h"
#include "story/missions/actions/choice.h"
#include "story/missions/map_actions/camera_actions.h"
#include "story/missions/map_actions/object_actions.h"
#include "story/missions/map_actions/spawn_action.h"
#include "story/missions/map_actions/upgrade_action.h"
#include "story/missions/people_actions/animation_actions.h"
#include "story/missions/people_actions/npc_actions.h"
#include "story/missions/people_actions/reset_action.h"
#include "story/ui/actions/ui_executors.h"

namespace lumora {
namespace {

template <class...>
struct ExecutorList {};
using Executors =
    ExecutorList<BehaviorActivityExecutor, SubmissionExecutor, MoveNpcExecutor, RotateNpcExecutor, SetNpcExecutor,
                 SpawnNpcExecutor, DespawnNpcExecutor, PlayAnimationNpcExecutor, StopAnimationNpcExecutor,
                 ResetExecutor, SetCameraExecutor, MoveCameraExecutor, ZoomCameraExecutor, FocusCameraExecutor,
                 ShakeCameraExecutor, MapObjectInteractExecutor, MapObjectInteractivityExecutor,
                 PlayObjectAnimationExecutor, ObjectsActivityExecutor, BlockerActivityExecutor, UnfadeGroupExecutor,
                 UpgradeMapObjectExecutor, SpawnObjectExecutor, ScreenFadeExecutor, LetterBoxExecutor, VignetteExecutor,
                 TextExecutor, ShowNotificationExecutor, BubbleNpcExecutor, ShowDialogExecutor>;

// An executor of the first of these classes that is for the model's kind.
template <class Executor, class... Others>
std::shared_ptr<BaseExecutor> ExecutorAmong(ExecutorList<Executor, Others...>, const BaseActionModel& model,
                                            const std::shared_ptr<IStoryService>& service, TriggeredBy source) {
  using Model = typename Executor::Model;
  if (model.ActionType == Model::Kind)
    return std::make_shared<Executor>(dynamic_cast<const Model&>(model), service, source);
  if constexpr (sizeof...(Others) > 0) return ExecutorAmong(ExecutorList<Others...>(), model, service, source);
  return nullptr;
}

template <class Model>
ActionInstanceData KindOf() {
  return {typeid(Model), std::string(EnumNames<ActionType>[static_cast<size_t>(Model::Kind)])};
}
template <class... All>
std::vector<ActionInstanceData> KindsOf(ExecutorList<All...>) {
  return {KindOf<typename All::Model>()..., KindOf<WaitActionModel>()};
}

}  // namespace

std::vector<ActionInstanceData> ActionModelFactory::Kinds() { return KindsOf(Executors()); }

void ActionModelFactory::Inject(Injector& needs) { needs(container); }

std::shared_ptr<BaseExecutor> ActionModelFactory::Create(const BaseActionModel& model,
                                                         const std::shared_ptr<IStoryService>& service,
                                                         TriggeredBy source) const {
  const auto executor = ExecutorAmong(Executors(), model, service, source);
  if (executor) {
    container->Inject(*executor);
  } else {
    ZemblaLogger::LogError("Not found action executor for {0}",
                           {std::string(EnumNames<ActionType>[static_cast<size_t>(model.ActionType)])});
  }
  return executor;
}

}  // namespace lumora
