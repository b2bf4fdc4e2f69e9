#pragma once
#include <memory>

#include "engine/objects/object.h"

// Parts of the user interface that look grey while they cannot be used, and a few things to do to pictures.
// Unused in this game.
namespace lumora {

class Graphic;
class Material;
class SeededRandom;
class Texture;

// Shows it by a colour, in place of the grey material.
class BaseGrayscaleComponent : public Component {
 public:
  Color NormalColor, DisabledColor{0.5f, 0.5f, 0.5f, 1};
  bool Interactable() const { return IsInteractable; }
  void SetInteractable(bool on);

  void Describe(Fields& fields) override;
  void Enabled() override { SetInteractable(IsInteractable); }

 private:
  virtual Graphic* Target() const { return nullptr; }
  bool IsInteractable = true;
};
class GrayscaleImage final : public BaseGrayscaleComponent {
  Graphic* Target() const override;
};
class GrayscaleText final : public BaseGrayscaleComponent {
  Graphic* Target() const override;
};

// All ignore a null object.
namespace GrayscaleUtils {
inline constexpr std::string_view GRAYSCALE_MATERIAL_PATH = "materials/UIGrayscaleMaterial";
std::shared_ptr<Material> GetGrayscaleMaterial(World& world);
void SetMaterial(Object* object, std::shared_ptr<Material> material);  // of its graphic
inline void SetNoneMaterial(Object* object) { SetMaterial(object, nullptr); }
void SetEnableUI(Object* object, bool on);  // buttons and graphics, of all below it too
}  // namespace GrayscaleUtils

namespace TextureUtils {
std::shared_ptr<Texture> CreateTexture(int width, int height, const Color& color);
void RemoveColor(Texture& texture, const Color& color);  // makes it clear
void RemoveBackGround(Texture& texture);                 // the colour of its corners, if all four have the same
}  // namespace TextureUtils

namespace ColorUtils {
Color GetRandomColor(SeededRandom& random, float alpha);  // no channel is ever 1
}

}  // namespace lumora
