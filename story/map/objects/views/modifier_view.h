#pragma once
#include <vector>

#include "story/map/objects/views/base_object_view.h"

namespace lumora {

class RigPlayer;
class TileMap;
class TileMapRenderer;

// One rig on each tile of a look, on children "AnimationPlayer_(x, y, 0)". They stand on the lowest corners of their
// cells, and appear and begin from left to right.
class TileAnimations {
 public:
  static constexpr int ANIMATION_TILE_SORTING_ORDER = 20;
  struct Request {
    int trackIndex = 0;
    std::string name;
    bool isLoop = false;
    SortingLayer layer{};
  };

  void Play(Object& parent, IServices& services, const BaseObjectUpgradeModel& look, const MapObjectModel& model,
            const Request& request);
  void Stop();  // and destroys them
  bool IsRunning() const { return running > 0; }
  bool HasEnded() const { return !tiles.empty() && !IsRunning(); }

 private:
  struct Playing {
    Ref<RigPlayer> player;
    Subscription completion;
  };
  std::vector<Playing> tiles;
  size_t running = 0;
};

// Draws a look's tiles over the ground: like its, with their pivots in the middle of their cells.
class MapModifierView final : public BaseObjectView {
 public:
  static constexpr int DEFAULT_SORTING_ORDER = 1;

  void PlayDefaultView() override { PlayTileMap(); }
  void PlayTileMap() override;  // cells that the look does not name keep what they had
  void UpdateToModel(const MapObjectModel& model) override;
  void SetSortingLayer(SortingLayer layer, int order) override;
  void HideView(bool hidden) override;
  bool IsViewHidden() const override;

  // Completes with the last tile; without such an animation, at once.
  void PlayAnimation(int trackIndex, const std::string& name, bool isLoop) override;
  void StopAnimation() override { animations.Stop(); }
  void Update() override;

 private:
  void SetupEffectMaterial(const std::shared_ptr<Material>& material) override;
  void StopEffectMaterial() override;
  void SetupEffectProperty(std::string_view name, float value) override;
  void StopEffectProperty(std::string_view) override { StopEffectMaterial(); }

  Ref<TileMap> tileMap;
  Ref<TileMapRenderer> tileMapRenderer;
  std::shared_ptr<Material> cachedEffectMaterial;
  TileAnimations animations;
  bool isViewHidden = false;
};
}  // namespace lumora
