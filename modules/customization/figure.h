#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/ordered_map.h"
#include "engine/draw/mesh.h"
#include "framework/contracts/customization.h"
#include "modules/customization/catalogue.h"

// Figures that can be dressed: a skeleton, whose pieces come and go.
namespace lumora {

class MeshRenderer;
class Renderer;

struct AppliedCustomization {
  std::vector<Ref<Object>> Objects;  // made for the item
  std::shared_ptr<PlayerCustomizationEntity> Entity;
};

class PlayerCustomizationInstance : public BasePlayerCustomizationInstance {
 public:
  OrderedMap<std::string, AppliedCustomization> AppliedCustomizations;  // by category

  // In the place of what it wears of this category.
  void Dress(const std::string& categoryId, std::shared_ptr<PlayerCustomizationEntity> item);

  void Describe(Fields& fields) override;

 protected:
  virtual void Show(Object& /*piece*/) const {}  // a new one, in the way in which the figure is shown
  std::vector<Renderer*> Pieces() const;

 private:
  Object* Bone(const std::string& name);
  Object* Make(const PlayerCustomizationElement& element);

  Ref<Object> RootSkeleton;
  float outlineWidth = 0;                      // of its pieces, for one that is seen from near; 0: their own
  OrderedMap<std::string, Ref<Object>> Bones;  // all below it, known before anything is put on
};

// The player's avatar: always in the saved look.
class ActivePlayerCustomizationInstance final : public PlayerCustomizationInstance,
                                                public IActivePlayerCustomizationInstance {
 public:
  bool ManualInjectOnStart = false;  // for one that no container makes

  void Initialize();

  void SetVisible(bool visible) override;
  void SetupLayerName(SortingLayer layer) override;
  void SetStencil(int mask) override;
  bool Covers(Vec2 world) const override;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Start() override;
  void Destroyed() override;

 private:
  void Show(Object& piece) const override;

  std::shared_ptr<IPlayerCustomizationManager> manager;
  bool isVisible = true;
  std::optional<SortingLayer> layer;
  int stencil = 0;
};

// A figure on a screen, where a look is tried.
class PreviewPlayerCustomizationInstance final : public PlayerCustomizationInstance {
 public:
  std::string OverrideSortingLayer;  // empty: pieces keep their own
  int Order = 0;                     // in that layer

  void Describe(Fields& fields) override;

 private:
  void Show(Object& piece) const override;
};

// Follows the hand that holds it, but turns only with the whole figure: so nothing stands on its head in a raised arm.
struct HeldThing final : Component {
  void LateUpdate() override;
};

// What the bones of a skinned mesh are called, for those who write a catalogue. Unused in this game.
struct BonesSet final : Component {
  std::vector<std::string> Bones;
  std::string RootBone;
  void Describe(Fields& fields) override;
};

// Writes into the log, in each frame, on how many bones a mesh hangs. Unused in this game.
struct SkinnedMeshBones final : Component {
  Ref<MeshRenderer> Renderer;
  void Describe(Fields& fields) override;
  void Update() override;
};

}  // namespace lumora
