#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/drawing.h"

namespace lumora {

// Throws std::runtime_error when a source does not compile.
unsigned MakeProgram(const std::string& vertexSource, const std::string& fragmentSource);

// The programs of the graphics card, found by the names that materials use. Each is made when it is first used.
class Shaders {
 public:
  Shaders();
  bool MakeNext();  // one that nobody has used yet; false when all are there

  // Makes the shader of a material the current one and gives it its values: the block's, else the material's, else the
  // global ones, else the shader's own. `bind` puts a texture onto a unit of the card.
  template <class Bind>
  void Use(const Material* material, const Properties* block, const Properties& globals, const Matrix& worldToView,
           Bind bind) {
    const Shader& shader = Start(material, worldToView);
    const Properties* const sources[] = {block, material ? &material->properties : nullptr,
                                         material ? &globals : nullptr};
    for (const Value& value : shader.values) Set(value, sources);
    for (size_t i = 0; i < shader.textures.size(); ++i)
      if (const Texture* texture = FindTexture(shader.textures[i], sources)) bind(i + 1, *texture);
  }

 private:
  struct Value {
    std::string name;
    int place;
    Vec4 otherwise;
  };
  struct Shader {
    std::string name;
    unsigned program = 0;
    int worldToView = 0;
    std::vector<Value> values;
    std::vector<std::string> textures;  // on units 1, 2, ...
  };
  using Sources = const Properties* const (&)[3];
  void Make(Shader& shader);
  const Shader& Start(const Material* material, const Matrix& worldToView);
  static void Set(const Value& value, Sources sources);
  static const Texture* FindTexture(const std::string& name, Sources sources);

  std::vector<Shader> shaders;  // the first is "Sprite"
};

}  // namespace lumora
