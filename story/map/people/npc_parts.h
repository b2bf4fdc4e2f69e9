#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/customization.h"
#include "story/map/people/npc_model.h"

// What a person looks like.
namespace lumora {

class Container;
class Material;
class Renderer;
class Sprite;
class Template;

struct NpcMaterialModel {
  std::shared_ptr<Material> material;
  NpcState npcState{};
  void Describe(Fields& fields);
};

struct NpcPart {
  Ref<Renderer> renderer;
  std::vector<NpcMaterialModel> materialModel;  // only kept: states do not change materials

  std::shared_ptr<Material> FindMaterialForState(NpcState state) const;
  void Describe(Fields& fields);
};

// The renderers of one figure, and what the player has put on it. Parts without a renderer are passed over.
struct NpcParts {
  std::vector<NpcPart> parts;
  Ref<IActivePlayerCustomizationInstance> playerCustomization;  // of the avatar

  void SetupFloorLevelSorting(FloorLevel level) const;  // and that of the SortingGroup around them
  void SetVisibility(bool visible) const;
  void SetMaterialColor(Color color) const;
  void SetStencil(int mask) const;  // the mask with this number cuts the figure; 0: none does
  bool Covers(Vec2 world) const;    // roughly, as a finger needs it
  void Describe(Fields& fields);

 private:
  std::vector<Renderer*> Renderers() const;
};

struct NpcDialogSprite {
  std::string Name;
  std::shared_ptr<lumora::Sprite> Sprite;
  void Describe(Fields& fields);
};

// A person's portraits, by mood.
struct NpcDialogSprites final : Component {
  std::vector<NpcDialogSprite> dialogSprites;
  std::shared_ptr<Template> figure;  // instead of all of them, for one who changes: a body in all moods

  std::shared_ptr<Sprite> GetSpriteByName(const std::string& name) const {  // of two the first; may be null
    for (const NpcDialogSprite& entry : dialogSprites)
      if (entry.Name == name) return entry.Sprite;
    return nullptr;
  }
  void Describe(Fields& fields) override;
  void Created() override;
};

// Puts copies of templates below its object, with their needs filled. Unused in this game.
class SpawnSceneObjectComponent final : public Component {
 public:
  void SpawnSceneObject(std::shared_ptr<Template> source);  // null is ignored
  void Inject(Injector& needs) override;
  void Describe(Fields& fields) override;

 private:
  std::shared_ptr<Container> container;  // without one, that of the story's module
};

}  // namespace lumora
