#include "engine/native/shaders.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <stdexcept>

#include "base/log.h"

namespace lumora {

// Colours are multiplied by their alpha throughout, which lets soft edges blend without dark seams.
static constexpr const char* VertexSource = R"(#version 300 es
uniform mat4 worldToView;
uniform vec4 _Color;
uniform mediump vec4 _Intensivity;
layout(location = 0) in vec3 position;
layout(location = 1) in vec2 corner;
layout(location = 2) in vec4 tint;
out vec2 uv;
out vec2 place;
out vec4 color;
void main() {
  gl_Position = worldToView * vec4(position, 1.0);
  place = position.xy;
  uv = corner;
  vec4 full = tint * _Color;
  color = vec4(full.rgb * full.a, full.a) * _Intensivity.x;
})";

static constexpr const char* FragmentStart = R"(#version 300 es
precision mediump float;
uniform sampler2D picture;
in highp vec2 uv;
in highp vec2 place;  // in the world
in vec4 color;
float Brightness(vec4 of) { return dot(of.rgb, vec3(0.3, 0.59, 0.11)); }
)";

// Each shader has a Paint() between these two.
static constexpr const char* FragmentEnd = R"(
uniform vec4 _FadeIntensivity;
uniform vec4 _FadeColor;
out vec4 result;
void main() {
  vec4 full = Paint();
  result = vec4(mix(full.rgb, Brightness(full) * _FadeColor.rgb, _FadeIntensivity.x), full.a);
})";

struct ShaderSource {
  const char* name;
  const char* body;
  std::vector<std::pair<std::string, Vec4>> values;
  std::vector<std::string> textures;
};

static const std::vector<ShaderSource>& AllShaders() {
  static const std::vector<ShaderSource> sources = {
      {"Sprite", "vec4 Paint() { return texture(picture, uv) * color; }", {}, {}},
      {"Grayscale",
       R"(uniform vec4 _Amount;
          vec4 Paint() {
            vec4 full = texture(picture, uv) * color;
            return vec4(mix(full.rgb, vec3(Brightness(full)), _Amount.x), full.a);
          })",
       {{"_Amount", {1}}},
       {}},
      {"Fill",
       R"(uniform vec4 _Amount;
          uniform vec4 _Fill;
          vec4 Paint() {
            vec4 full = texture(picture, uv) * color;
            return vec4(mix(full.rgb, _Fill.rgb * full.a, _Amount.x), full.a);
          })",
       {{"_Amount", {1}}, {"_Fill", {1, 1, 1, 1}}},
       {}},
      {"Flow",
       R"(uniform vec4 _parameters;
          uniform vec4 _Amount;
          uniform vec4 _Tiling;
          uniform sampler2D _FlowMap;
          vec4 Paint() {
            // The map in full precision: the sampler's own mixing has 256 steps, which the time makes visible.
            highp vec2 size = vec2(textureSize(_FlowMap, 0)), texel = clamp(uv * size - 0.5, vec2(0.0), size - 1.0);
            ivec2 from = ivec2(texel), to = min(from + 1, ivec2(size) - 1);
            highp vec2 part = fract(texel);
            highp vec4 one = mix(texelFetch(_FlowMap, from, 0), texelFetch(_FlowMap, ivec2(to.x, from.y), 0), part.x),
                       next = mix(texelFetch(_FlowMap, ivec2(from.x, to.y), 0), texelFetch(_FlowMap, to, 0), part.x),
                       map = mix(one, next, part.y);
            highp vec2 flow = (map.rg / max(map.a, 0.01) - 0.5) * _Amount.x;
            highp vec2 at = uv * _Tiling.xy;
            vec4 early = texture(picture, at + flow * _parameters.x);
            vec4 late = texture(picture, at + flow * _parameters.y);
            return mix(early, late, _parameters.z) * color * map.a;
          })",
       {{"_parameters", {}}, {"_Amount", {0.1f}}, {"_Tiling", {1, 1}}},
       {"_FlowMap"}},
      {"Shadows",
       R"(uniform highp vec4 _ShadowMapPosX, _ShadowMapPosY, _ShadowScaleUv, _ShadowScrollU, _ShadowScrollV;
          uniform vec4 _ShadowFloorPower;
          uniform sampler2D _ShadowTex;
          vec4 Paint() {
            highp vec2 at = (place - vec2(_ShadowMapPosX.x, _ShadowMapPosY.x)) * _ShadowScaleUv.x + 0.5;
            float light = texture(_ShadowTex, at + vec2(_ShadowScrollU.x, _ShadowScrollV.x)).a;
            float strength = 2.0 * ((light - 0.5) * _ShadowFloorPower.x + 0.5);
            return vec4(mix(color.rgb, vec3(1.0), min(strength, 1.0)), 1.0);
          })",
       {{"_ShadowMapPosX", {}},
        {"_ShadowMapPosY", {}},
        {"_ShadowScaleUv", {}},
        {"_ShadowScrollU", {}},
        {"_ShadowScrollV", {}},
        {"_ShadowFloorPower", {}}},
       {"_ShadowTex"}},
      {"Wobble",
       R"(uniform highp vec4 _wobbleParams, _ShadowScrollU, _ShadowScrollV;
          vec4 Paint() {
            highp float time = (_ShadowScrollU.x + _ShadowScrollV.x) * _wobbleParams.w;
            return texture(picture, uv + _wobbleParams.yz * sin(place.yx * _wobbleParams.x + time)) * color;
          })",
       {{"_wobbleParams", {}}, {"_ShadowScrollU", {}}, {"_ShadowScrollV", {}}},
       {}},
      {"Shimmer",
       R"(uniform highp vec4 _Phase;
          uniform vec4 _Amount;
          vec4 Paint() {
            highp float wave = sin(_Phase.x + place.x * 2.3 + place.y * 1.7) + sin(_Phase.x * 1.7 + place.x * 3.1);
            return texture(picture, uv) * color * (1.0 + wave * 0.5 * _Amount.x);
          })",
       {{"_Phase", {}}, {"_Amount", {0.2f}}},
       {}},
      {"Sheen",
       R"(uniform vec4 _AddTexOffset;
          uniform vec4 _ScrollX;
          uniform sampler2D _AddTex;
          vec4 Paint() {
            vec4 full = texture(picture, uv) * color;
            vec2 at = uv + _AddTexOffset.xy + vec2(_ScrollX.x, 0.0);
            vec3 light = texture(_AddTex, at).rgb * step(abs(at.x - 0.5), 0.5);
            return vec4(full.rgb + light * full.a, full.a);
          })",
       {{"_AddTexOffset", {}}, {"_ScrollX", {}}},
       {"_AddTex"}},
      {"Cutout",
       R"(uniform vec4 _Intensivity;
          vec4 Paint() {
            vec4 own = texture(picture, uv);
            if (own.a * _Intensivity.x < 0.5) discard;
            return own * color;
          })",
       {},
       {}},
  };
  return sources;
}

static GLuint Compile(GLenum kind, const std::string& source) {
  const GLuint shader = glCreateShader(kind);
  const char* text = source.c_str();
  glShaderSource(shader, 1, &text, nullptr);
  glCompileShader(shader);
  GLint good = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
  if (good) return shader;
  char reason[1024] = "";
  glGetShaderInfoLog(shader, sizeof reason, nullptr, reason);
  throw std::runtime_error(std::string("a shader does not compile: ") + reason);
}

unsigned MakeProgram(const std::string& vertexSource, const std::string& fragmentSource) {
  const GLuint program = glCreateProgram();
  for (const GLuint shader : {Compile(GL_VERTEX_SHADER, vertexSource), Compile(GL_FRAGMENT_SHADER, fragmentSource)}) {
    glAttachShader(program, shader);
    glDeleteShader(shader);  // goes with the program
  }
  glLinkProgram(program);
  return program;
}

Shaders::Shaders() {
  for (const ShaderSource& source : AllShaders()) shaders.push_back({source.name});
}

bool Shaders::MakeNext() {
  const auto next = std::ranges::find(shaders, 0u, &Shader::program);
  if (next == shaders.end()) return false;
  Make(*next);
  return true;
}

void Shaders::Make(Shader& shader) {
  const std::pair<const char*, Vec4> common[] = {{"_Color", {1, 1, 1, 1}},
                                                 {"_Intensivity", {1}},
                                                 {"_FadeIntensivity", {0}},
                                                 {"_FadeColor", {0.52f, 0.45f, 0.66f}}};
  const ShaderSource& source = *std::ranges::find(AllShaders(), shader.name, &ShaderSource::name);
  try {
    shader.program = MakeProgram(VertexSource, std::string(FragmentStart) + source.body + FragmentEnd);
  } catch (const std::runtime_error& error) {
    if (&shader == &shaders.front()) throw;
    log::Error(shader.name + ": " + error.what());  // its materials look plain from now on
    if (!shaders.front().program) Make(shaders.front());
    shader = shaders.front();
    shader.name = source.name;
    return;
  }
  shader.textures = source.textures;
  glUseProgram(shader.program);
  const auto place = [&](const std::string& name) { return glGetUniformLocation(shader.program, name.c_str()); };
  shader.worldToView = place("worldToView");
  glUniform1i(place("picture"), 0);
  for (size_t i = 0; i < source.textures.size(); ++i) glUniform1i(place(source.textures[i]), static_cast<GLint>(i + 1));
  for (const auto& [name, otherwise] : common) shader.values.push_back({name, place(name), otherwise});
  for (const auto& [name, otherwise] : source.values) shader.values.push_back({name, place(name), otherwise});
}

const Shaders::Shader& Shaders::Start(const Material* material, const Matrix& m) {
  auto shader = shaders.begin();
  if (material) {
    shader = std::ranges::find(shaders, material->shader, &Shader::name);
    if (shader == shaders.end()) shader = shaders.begin();
  }
  if (!shader->program) Make(*shader);
  glUseProgram(shader->program);
  const float columns[] = {m.x.x, m.x.y, m.x.z, 0, m.y.x,      m.y.y,      m.y.z,      0,
                           m.z.x, m.z.y, m.z.z, 0, m.origin.x, m.origin.y, m.origin.z, 1};
  glUniformMatrix4fv(shader->worldToView, 1, GL_FALSE, columns);
  return *shader;
}

void Shaders::Set(const Value& value, Sources sources) {
  Vec4 found = value.otherwise;
  for (const Properties* source : sources) {
    if (!source || source->Empty()) continue;
    if (const Color* color = source->colors.Find(value.name)) {
      found = {color->r, color->g, color->b, color->a};
    } else if (const float* number = source->numbers.Find(value.name)) {
      found = {*number};
    } else if (const Vec4* vector = source->vectors.Find(value.name)) {
      found = *vector;
    } else {
      continue;
    }
    break;
  }
  glUniform4f(value.place, found.x, found.y, found.z, found.w);
}

const Texture* Shaders::FindTexture(const std::string& name, Sources sources) {
  for (const Properties* source : sources)
    if (source)
      if (const auto* texture = source->textures.Find(name); texture && *texture) return texture->get();
  return nullptr;
}

}  // namespace lumora
