#include "puzzle/pieces/animation_factory.h"

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "puzzle/core/events/view_result.h"
#include "puzzle/pieces/pieces.h"

namespace lumora {

void AnimationFactory::Initialize() {
  for (const auto& [result, make] : AllPieces().animations) viewToModelBindings[result] = make(*container);
}

void AnimationFactory::Inject(Injector& needs) { needs(container); }

BaseAnimation* AnimationFactory::Create(const puzzle::ViewResult& result) {
  if (!container) container = Container::New();  // the animations do without sounds and signals then
  if (viewToModelBindings.empty()) Initialize();
  const auto found = viewToModelBindings.find(result.type->mark);
  if (found != viewToModelBindings.end()) return found->second.get();
  ZemblaLogger::LogError("There is no available animation for view result: {0}", {std::string(result.Name())});
  return nullptr;
}

}  // namespace lumora
