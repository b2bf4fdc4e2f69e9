#pragma once
#include <memory>
#include <unordered_map>

#include "engine/objects/describe.h"
#include "puzzle/view/animation_factory.h"

namespace lumora {

class Container;

// The animations of one level: one object for each kind of view result that can be seen, made with the first one.
class AnimationFactory final : public IAnimationFactory, public Described {
 public:
  void Inject(Injector& needs) override;
  BaseAnimation* Create(const puzzle::ViewResult& result) override;

 private:
  void Initialize();

  std::shared_ptr<Container> container;
  std::unordered_map<const void*, std::shared_ptr<BaseAnimation>> viewToModelBindings;  // by the result's type
};

}  // namespace lumora
