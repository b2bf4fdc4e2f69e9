/*
 * Greys out user interface objects and edits textures pixel by pixel. SetEnableUI walks an object
 * and all below it, switches the buttons, and leaves the look to a BaseGrayscaleComponent where
 * there is one, or else swaps the graphic's material. The texture functions compare whole pixels,
 * so a shade close to the removed one stays.
 */
#include "story/groundwork/utilities/grayscale.h"

#include "base/random.h"
#include "engine/assets/assets.h"
#include "engine/draw/material.h"
#include "engine/objects/world.h"
#include "engine/widgets/controls.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"

namespace lumora {

void BaseGrayscaleComponent::Describe(Fields& fields) {
  fields("DisabledColor", DisabledColor);
  fields("IsInteractable", IsInteractable);
  fields("NormalColor", NormalColor);
}

void BaseGrayscaleComponent::SetInteractable(bool on) {
  // The flag is kept even when there is no graphic, and Enabled applies it again.
  IsInteractable = on;
  if (Graphic* const shown = Target()) shown->color = on ? NormalColor : DisabledColor;
}

Graphic* GrayscaleImage::Target() const { return Owner().Get<Image>(); }
Graphic* GrayscaleText::Target() const { return Owner().Get<Text>(); }

std::shared_ptr<Material> GrayscaleUtils::GetGrayscaleMaterial(World& world) {
  return world.Use<Assets>().Load<Material>(GRAYSCALE_MATERIAL_PATH);
}

void GrayscaleUtils::SetMaterial(Object* object, std::shared_ptr<Material> material) {
  if (auto* const graphic = object ? object->Get<Graphic>() : nullptr) graphic->material = std::move(material);
}

void GrayscaleUtils::SetEnableUI(Object* object, bool on) {
  if (!object) return;
  if (auto* const button = object->Get<Button>()) button->interactable = on;
  // An object with its own colours gets no grey material, so the two looks do not add up.
  if (auto* const colors = object->Get<BaseGrayscaleComponent>()) {
    colors->SetInteractable(on);
  } else {
    // Null takes the grey material off; one that was set before it does not come back.
    SetMaterial(object, on ? nullptr : GetGrayscaleMaterial(object->GetWorld()));
  }
  object->ForEachChild([on](Object& child) { SetEnableUI(&child, on); });
}

std::shared_ptr<Texture> TextureUtils::CreateTexture(int width, int height, const Color& color) {
  return std::make_shared<Texture>(width, height, Pixel::Of(color));
}

void TextureUtils::RemoveColor(Texture& texture, const Color& color) {
  std::ranges::replace(texture.Change(), Pixel::Of(color), Pixel());
}

void TextureUtils::RemoveBackGround(Texture& texture) {
  if (texture.Pixels().empty()) return;
  const int right = texture.Width() - 1, top = texture.Height() - 1;
  const Pixel corner = texture.Get(0, 0);
  // For 4 by 3 pixels the corners lie at x 0 and 3, y 0 and 2. Their colour then goes everywhere,
  // inside the picture too.
  if (texture.Get(right, 0) == corner && texture.Get(0, top) == corner && texture.Get(right, top) == corner)
    RemoveColor(texture, corner.ToColor());
}

Color ColorUtils::GetRandomColor(SeededRandom& random, float alpha) {
  // NextInt(255) gives 0 to 254, so the highest channel is 254/255, about 0.996.
  const auto channel = [&] { return static_cast<float>(random.NextInt(255)) / 255; };
  return {channel(), channel(), channel(), alpha};
}

}  // namespace lumora
