#pragma once
#include <memory>
#include <string>
#include <string_view>

#include "engine/draw/texture.h"

namespace lumora {

// Named values for a shader.
struct Properties {
  OrderedMap<std::string, Color> colors;
  OrderedMap<std::string, float> numbers;
  OrderedMap<std::string, Vec4> vectors;
  OrderedMap<std::string, std::shared_ptr<Texture>> textures;

  void Describe(Fields& fields);
  bool Has(std::string_view name) const;
  bool Empty() const { return colors.Empty() && numbers.Empty() && vectors.Empty() && textures.Empty(); }
  bool operator==(const Properties&) const = default;
};

enum class Blend { Normal, Additive, Multiply };
enum class Stencil { Off, Write, Inside, Outside };  // against the number "_StencilRef", 1 when there is none

// How triangles are painted. Shaders:
//   "Sprite"     texture times vertex colour times "_Color"; an unknown name means this one, too
//   "Grayscale"  the same without its colours, as far as "_Amount" says (1)
//   "Fill"       the texture's shape in one colour, "_Fill", as far as "_Amount" says (1)
//   "Flow"       the texture, repeated "_Tiling" times, drifts along the map "_FlowMap" by "_parameters", and shows as
//                far as the map does
//   "Shadows"    the shadow map "_ShadowTex" as it lies in the world, in the vertex colour; for the blend "Multiply"
//   "Wobble"     the texture sways by "_wobbleParams", as a reflection does
//   "Shimmer"    its light sways with the number "_Phase", as far as "_Amount" says (0.2)
//   "Cutout"     a sprite only where it is at least half opaque, so that a stencil takes its shape
//                (with a clear "_Color": an unseen mask)
//
// All of them know
//   "_Intensivity"      how much of it is there, from 0 to 1 (1)
//   "_FadeIntensivity"  how far it has sunk into a dusk of "_FadeColor", from 0 to 1 (0)
class Material final : public Asset {
 public:
  std::string shader = "Sprite";
  Blend blend = Blend::Normal;
  Stencil stencil = Stencil::Off;
  Properties properties;

  void Describe(Fields& fields) override;
  Color GetColor() const;  // "_Color", white when there is none
  void SetColor(const Color& color) { properties.colors["_Color"] = color; }
  // Paints like no material at all, whatever else it says.
  bool IsPlain() const;
  // What things without a material are said to have. It is called "Default"; changing it changes nothing.
  static const std::shared_ptr<Material>& Default();
  // A copy that can be changed without the others noticing. It has the same name.
  std::shared_ptr<Material> Copy() const;
};

template <>
inline constexpr std::string_view EnumNames<Blend>[] = {"Normal", "Additive", "Multiply"};
template <>
inline constexpr std::string_view EnumNames<Stencil>[] = {"Off", "Write", "Inside", "Outside"};

}  // namespace lumora
