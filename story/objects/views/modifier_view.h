#pragma once
#include <vector>

#include "story/objects/views/base_object_view.h"

namespace lumora {

class RigPlayer;
class TileMap;
class TileMapRenderer;

// Draws a look's tiles over the ground. Its animation is one rig on each tile, which begin from left to right.
class MapModifierView final : public BaseObjectView {
 public:
  static constexpr int DEFAULT_SORTING_ORDER = 1, ANIMATION_TILE_SORTING_ORDER = 20;

  void PlayDefaultView() override { PlayTileMap(); }
  void PlayTileMap() override;  // cells that the look does not name keep what they had
  void UpdateToModel(const MapObjectModel& model) override;
  void SetSortingLayer(SortingLayer layer, int order) override;
  void HideView(bool hidden) override;
  bool IsViewHidden() const override;

  // Completes with the last tile; without such an animation, at once.
  void PlayAnimation(int trackIndex, const std::string& name, bool isLoop) override;
  void StopAnimation() override;
  void Update() override;

 private:
  void SetupEffectMaterial(const std::shared_ptr<Material>& material) override;
  void StopEffectMaterial() override;
  void SetupEffectProperty(std::string_view name, float value) override;
  void StopEffectProperty(std::string_view) override { StopEffectMaterial(); }

  struct TileAnimation {
    Ref<RigPlayer> player;
    Subscription completion;
  };
  Ref<TileMap> tileMap;
  Ref<TileMapRenderer> tileMapRenderer;
  std::shared_ptr<Material> cachedEffectMaterial;
  std::vector<TileAnimation> animations;
  size_t running = 0;
  bool isViewHidden = false;
};
}  // namespace lumora
