#pragma once
#include <memory>

#include "engine/objects/object.h"

// Decorations of maps and screens that move by themselves, for ever. Frequencies are cycles a second.
namespace lumora {

class Image;
class Material;
class SpriteRenderer;

class PingPong : public Component {
 public:
  float speedMul = 1;
  void Describe(Fields& fields) override { fields("speedMul", speedMul); }

 protected:
  float FrameTime() const;  // of the game, times `speedMul`
  float Chance() const;     // from 0 to 1
};

// Swings around where its object was at its start, in real time: it goes on while the game stands still.
class Oscillation : public PingPong {
 public:
  float frequency = 1;
  float timeOffset = 0;  // cycles
  bool randomTimeOffset = false;

  void Describe(Fields& fields) override;
  void Start() override;

 protected:
  double Phase(float cyclesPerSecond) const;  // radians; `speedMul` is not in it
  float Wave(float cyclesPerSecond, float degreesAhead = 0) const;

  Vec3 homePos, homeScale, homeRot;
};

// Colours the first of its three targets that it has. Unused in this game.
struct ColorPingPong final : Oscillation {
  Color fromColor{0.5f, 0.5f, 0.5f, 1}, toColor;
  float saturate = 1;       // above 1 it rests at both ends
  bool switchHard = false;  // jumps between them
  float switchBias = 0;     // then: from -1, nearly always `toColor`, to 1, always `fromColor`
  Ref<Image> imageToAnimate;
  Ref<SpriteRenderer> spriteRendererToAnimate;
  std::shared_ptr<Material> materialToAnimate;

  void Describe(Fields& fields) override;
  void Update() override;
};

// Moves, swells, swings and colours in one rhythm.
struct ComboPingPong final : Oscillation {
  bool doMovePong = true, doScalePong = false, doSwingPong = false, DoColorPong = false;
  float frequency2 = 0;  // does not follow `speedMul`
  Vec3 moveDirection{0, 1, 0};
  float moveMaxMultiply = 0.05f, MulAdd = 0, scaleMaxMultiply = 0.05f;
  Vec3 axisToRotate{0, 0, 1};
  float amplitude1 = 1, amplitude2 = 0.5f;  // degrees, for each frequency
  bool localRotation = true;
  Color fromColor{0.5f, 0.5f, 0.5f, 1}, toColor;
  Ref<Image> imageToAnimate;
  std::shared_ptr<Material> materialToAnimate;

  void Describe(Fields& fields) override;
  void Update() override;
};

struct TwoWaveOscillation : Oscillation {
  float frequency2 = 0, scaleMaxMultiply = 0.05f;
  void Describe(Fields& fields) override;

 protected:
  float Factor() const;  // around 1
};

// Unused in this game.
struct RotatePingPong final : TwoWaveOscillation {
  Vec3 applyToAxis{0, 0, 1};  // degrees
  void Describe(Fields& fields) override;
  void Update() override;
};

struct ScalePingPong final : TwoWaveOscillation {
  void Update() override { Owner().SetLocalScale(homeScale * Factor()); }
};

// Wobbles: each axis swells at another moment.
struct ScalePingPongBubble final : Oscillation {
  float scaleMaxMultiplyX = 0.05f, scaleMaxMultiplyY = 0.05f, scaleMaxMultiplyZ = 0.05f;
  float YsyncDegrees = 90, ZsyncDegrees = 120;

  float GetScalar(float degreesAhead, float most) const { return Wave(frequency, degreesAhead) * most + 1; }
  void Describe(Fields& fields) override;
  void Update() override;
};

// --- these three follow the game's time

struct TranslatePingPong final : Oscillation {
  Vec3 moveDirection{0, 1, 0};
  float moveMaxMultiply = 0.05f, mulAdd = 1;
  float sinBias = 0, sinMaxClamp = 1;  // 0: no limit
  bool clampNegativeToZero = false, forcePositive = false;

  void Describe(Fields& fields) override;
  void Update() override;

 private:
  double currentTime = 0;  // cycles
};

struct RotateMe final : PingPong {
  Vec3 axis{0, 0, 1};
  float spin = 5;  // degrees a second

  void Describe(Fields& fields) override;
  void Update() override;
};

// Drifts for `totalTime` seconds and jumps back, like a cloud. Each pass is slower by chance, and so falls short of the
// distance. It takes its local position at the start for a place in the world. Unused in this game.
struct TranslatePingPongLoop final : PingPong {
  Vec3 moveDirection{1, 0, 0};
  float distance = 100, totalTime = 30, randomTimeAdd = 10;
  bool randomStartOffset = false;

  void Describe(Fields& fields) override;
  void Start() override;
  void Update() override;

 private:
  void BeginPass(float time);

  Vec3 homePos, targPos;
  float currentTime = 0, endTime = 0;
};

}  // namespace lumora
