#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "engine/draw/renderers.h"

// A render model is a view's handle on a renderer: it remembers what that is to show from inside and from outside, and
// applies it when it is refreshed. It owns neither renderer nor pictures.
namespace lumora {

enum class ObjectViewState { Default, Indoor, Outdoor, Editor, Hidden, IndoorOutdoor };

// What the machine for inside and outside asks of them.
class IViewRenderModel {
 public:
  virtual ~IViewRenderModel() = default;
  virtual void RefreshView(ObjectViewState state) = 0;
  virtual void PlayEffect(std::string_view property, float value) = 0;  // at once; it stays until it is written again
  virtual void SetEditorViewState(ObjectViewState) {}
};

// Of a sprite, or of a rig, which shows what it plays. Without a renderer it only remembers.
class ViewRenderModel final : public IViewRenderModel {
 public:
  bool IsInitalized() const { return bool(renderer); }
  void SetupRenderer(Renderer& renderer, std::shared_ptr<Material> material, SortingLayer layer);

  // --- these show at the next refresh
  void SetSprite(std::shared_ptr<Sprite> inside, std::shared_ptr<Sprite> outside);  // none: what shows stays
  void SetupMaterial(std::shared_ptr<Material> material) { renderMaterial = std::move(material); }
  void SetupEffectMaterial(std::shared_ptr<Material> material) { temporaryMaterial = std::move(material); }
  void StopEffectMaterial() { temporaryMaterial = nullptr; }
  void SetStencilValue(int value) { stencilRefValue = value; }
  void SetEditorViewState(ObjectViewState state) override { editorPreviewState = state; }
  void RefreshView(ObjectViewState state) override;

  // --- these at once
  void SetSortingLayer(SortingLayer layer);  // the renderer keeps the order that it has
  void ShowNothing();                        // until it is refreshed with a sprite
  void SetHidden(bool hidden);
  bool IsHidden() const { return isHidden; }
  bool CanBeSeen() const;  // false while the display still lacks a picture of what is to show
  void SetFlip(bool flip);
  void PlayEffect(std::string_view property, float value) override;
  void StopEffect(std::string_view property) {
    floatEffectsMap.Remove(std::string(property));
  }  // its last value stays on screen

 private:
  void ApplyEffect(const std::string& property, float value);

  Ref<Renderer> renderer;
  std::shared_ptr<Sprite> insideSprite, outsideSprite;
  std::shared_ptr<Material> renderMaterial, temporaryMaterial;
  OrderedMap<std::string, float> floatEffectsMap;
  ObjectViewState editorPreviewState = ObjectViewState::Indoor;
  int stencilRefValue = -1;  // none
  bool isHidden = false;
};

// Of the parts of a 3D object that are seen from one side. Those of the inside stay while the others fade in over them.
class ViewRenderModel3DAdapter final : public IViewRenderModel {
 public:
  ViewRenderModel3DAdapter(ObjectViewState side, std::vector<Ref<Renderer>> renders);

  void SetHidden(bool hidden);
  void RefreshView(ObjectViewState) override;
  void PlayEffect(std::string_view property, float value) override;

 private:
  const ObjectViewState side;
  const std::vector<Ref<Renderer>> renders;
  float currentAlpha;
  bool isHidden = false;
};

void SetFlipOf(Object& object, bool flip);  // however often it is asked
}  // namespace lumora
