#include "engine/draw/material.h"

namespace lumora {

void Properties::Describe(Fields& fields) {
  fields("colors", colors);
  fields("numbers", numbers);
  fields("vectors", vectors);
  fields("textures", textures);
}

bool Properties::Has(std::string_view name) const {
  return colors.Contains(name) || numbers.Contains(name) || vectors.Contains(name) || textures.Contains(name);
}

void Material::Describe(Fields& fields) {
  fields("shader", shader);
  fields("blend", blend);
  fields("stencil", stencil);
  fields("properties", properties);
}

Color Material::GetColor() const {
  const Color* color = properties.colors.Find("_Color");
  return color ? *color : Color();
}

bool Material::IsPlain() const {
  const auto is = [this](std::string_view name, float usual) {
    const float* number = properties.numbers.Find(name);
    return !number || *number == usual;
  };
  return shader == "Sprite" && blend == Blend::Normal && stencil == Stencil::Off && !properties.colors.Find("_Color") &&
         !properties.colors.Find("_FadeColor") && is("_Intensivity", 1) && is("_FadeIntensivity", 0);
}

const std::shared_ptr<Material>& Material::Default() {
  static const std::shared_ptr<Material> material = [] {
    auto made = std::make_shared<Material>();
    made->name = "Default";
    return made;
  }();
  return material;
}

std::shared_ptr<Material> Material::Copy() const {
  auto copy = std::make_shared<Material>();
  copy->name = name;
  copy->shader = shader;
  copy->blend = blend;
  copy->stencil = stencil;
  copy->properties = properties;
  return copy;
}

}  // namespace lumora
