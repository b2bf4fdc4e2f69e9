/*
 * Binds the board's mediator and its animations for one scene.
 */
#include "modules/puzzle/scene_installer.h"

#include "framework/module_frame/bindings.h"
#include "modules/puzzle/scene_loader.h"
#include "puzzle/pieces/animation_factory.h"
#include "puzzle/view/field_mediator.h"

namespace lumora {

void ZudaDerViewSceneInstaller::InstallBindings(Container& scene) {
  // The concrete classes live in a child container. The scene gets them through their interfaces,
  // both drawn from that same child, so they can share its instances.
  const std::shared_ptr<Container> board = scene.Child();
  board->Bind<AnimationFactory>().ToSelf().Single();
  board->Bind<Match3FieldMediator>().ToSelf().Single();
  scene.Bind<IAnimationFactory>().From<AnimationFactory>(board).Single();
  scene.Bind<IMatch3FieldMediator>().From<Match3FieldMediator>(board).Single();
  LoadFrom(scene, ZudaDerBundle);
}

}  // namespace lumora
