#pragma once
#include <memory>
#include <string>

#include "engine/animation/animator.h"

namespace lumora {

struct ChestTypesConfig;

// The chest on the opening screen: the base and the lid of its type, which an animator moves.
class OpeningChest final : public Component {
 public:
  void Init(const std::string& chestId);
  void Open() { chestViewAnimator->SetTrigger("Tap"); }

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  Ref<Animator> chestViewAnimator;
  Ref<Object> baseParent, lidParent;
  std::shared_ptr<ChestTypesConfig> types;
};

}  // namespace lumora
