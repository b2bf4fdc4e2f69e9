#include "story/ui/decorations/ping_pongs.h"

#include <numbers>

#include "base/random.h"
#include "engine/draw/renderers.h"
#include "engine/objects/world.h"
#include "engine/widgets/image.h"

namespace lumora {
namespace {

constexpr double RadiansOfCycle = 2 * std::numbers::pi;

// One for a world, for many decorations are copied without a container.
struct DecorationRandom : SeededRandom {
  explicit DecorationRandom(World&) {}
};

}  // namespace

float PingPong::FrameTime() const { return static_cast<float>(GetWorld().clock.delta) * speedMul; }
float PingPong::Chance() const { return GetWorld().Use<DecorationRandom>().NextFloat(1); }

void Oscillation::Describe(Fields& fields) {
  PingPong::Describe(fields);
  fields("frequency", frequency);
  fields("timeOffset", timeOffset);
  fields("randomTimeOffset", randomTimeOffset);
}

void Oscillation::Start() {
  homePos = Owner().LocalPosition();
  homeScale = Owner().LocalScale();
  homeRot = Owner().Rotation().Euler();
  if (randomTimeOffset) timeOffset = Chance() * 50;
}

double Oscillation::Phase(float cyclesPerSecond) const {
  return (GetWorld().clock.real * cyclesPerSecond + timeOffset) * RadiansOfCycle;
}

float Oscillation::Wave(float cyclesPerSecond, float degreesAhead) const {
  return static_cast<float>(std::sin(Phase(speedMul * cyclesPerSecond) + degreesAhead * DegreesToRadians));
}

void ColorPingPong::Describe(Fields& fields) {
  Oscillation::Describe(fields);
  fields("fromColor", fromColor);
  fields("toColor", toColor);
  fields("saturate", saturate);
  fields("switchHard", switchHard);
  fields("switchBias", switchBias);
  fields("imageToAnimate", imageToAnimate);
  fields("spriteRendererToAnimate", spriteRendererToAnimate);
  fields("materialToAnimate", materialToAnimate);
}

void ColorPingPong::Update() {
  const float wave = Wave(frequency);
  const Color color = switchHard ? (wave + std::clamp(switchBias, -1.f, 1.f) >= 0 ? fromColor : toColor)
                                 : Lerp(fromColor, toColor, Clamp01((wave * saturate + 1) / 2));
  if (imageToAnimate) {
    imageToAnimate->color = color;
  } else if (spriteRendererToAnimate) {
    spriteRendererToAnimate->color = color;
  } else if (materialToAnimate) {
    materialToAnimate->SetColor(color);
  }
}

void ComboPingPong::Describe(Fields& fields) {
  Oscillation::Describe(fields);
  fields("doMovePong", doMovePong);
  fields("doScalePong", doScalePong);
  fields("doSwingPong", doSwingPong);
  fields("DoColorPong", DoColorPong);
  fields("frequency2", frequency2);
  fields("moveDirection", moveDirection);
  fields("moveMaxMultiply", moveMaxMultiply);
  fields("MulAdd", MulAdd);
  fields("scaleMaxMultiply", scaleMaxMultiply);
  fields("axisToRotate", axisToRotate);
  fields("amplitude1", amplitude1);
  fields("amplitude2", amplitude2);
  fields("localRotation", localRotation);
  fields("fromColor", fromColor);
  fields("toColor", toColor);
  fields("imageToAnimate", imageToAnimate);
  fields("materialToAnimate", materialToAnimate);
}

void ComboPingPong::Update() {
  const double first = Phase(speedMul * frequency), second = frequency2 != 0 ? Phase(frequency2) : 0;
  const auto wave = static_cast<float>(std::sin(first + second));
  if (doMovePong) Owner().SetLocalPosition(homePos + moveDirection * (MulAdd + wave * moveMaxMultiply));
  if (doScalePong) Owner().SetLocalScale(homeScale * (wave * scaleMaxMultiply + 1));
  if (doSwingPong) {
    const auto swing = static_cast<float>(amplitude1 * std::sin(first) + amplitude2 * std::sin(second));
    const Quaternion turned = Quaternion::FromEuler(homeRot + axisToRotate * swing);
    localRotation ? Owner().SetLocalRotation(turned) : Owner().SetRotation(turned);
  }
  if (!DoColorPong) return;
  const Color color = Lerp(fromColor, toColor, Clamp01(wave + 1));
  if (imageToAnimate) imageToAnimate->color = color;
  if (materialToAnimate) materialToAnimate->SetColor(color);
}

void TwoWaveOscillation::Describe(Fields& fields) {
  Oscillation::Describe(fields);
  fields("frequency2", frequency2);
  fields("scaleMaxMultiply", scaleMaxMultiply);
}

float TwoWaveOscillation::Factor() const {
  return 1 + (Wave(frequency) + (frequency2 != 0 ? Wave(frequency2) : 0)) * scaleMaxMultiply;
}

void RotatePingPong::Describe(Fields& fields) {
  TwoWaveOscillation::Describe(fields);
  fields("applyToAxis", applyToAxis);
}

void RotatePingPong::Update() { Owner().SetRotation(Quaternion::FromEuler(homeRot + applyToAxis * Factor())); }

void ScalePingPongBubble::Describe(Fields& fields) {
  Oscillation::Describe(fields);
  fields("scaleMaxMultiplyX", scaleMaxMultiplyX);
  fields("scaleMaxMultiplyY", scaleMaxMultiplyY);
  fields("scaleMaxMultiplyZ", scaleMaxMultiplyZ);
  fields("YsyncDegrees", YsyncDegrees);
  fields("ZsyncDegrees", ZsyncDegrees);
}

void ScalePingPongBubble::Update() {
  Owner().SetLocalScale(homeScale * Vec3(GetScalar(0, scaleMaxMultiplyX), GetScalar(YsyncDegrees, scaleMaxMultiplyY),
                                         GetScalar(ZsyncDegrees, scaleMaxMultiplyZ)));
}

void TranslatePingPong::Describe(Fields& fields) {
  Oscillation::Describe(fields);
  fields("moveDirection", moveDirection);
  fields("moveMaxMultiply", moveMaxMultiply);
  fields("mulAdd", mulAdd);
  fields("sinBias", sinBias);
  fields("sinMaxClamp", sinMaxClamp);
  fields("clampNegativeToZero", clampNegativeToZero);
  fields("forcePositive", forcePositive);
}

void TranslatePingPong::Update() {
  currentTime += FrameTime() * frequency;
  float wave =
      static_cast<float>(std::sin((currentTime + timeOffset) * RadiansOfCycle)) + std::clamp(sinBias, -1.f, 1.f);
  if (sinMaxClamp != 0) wave = std::clamp(wave, -std::abs(sinMaxClamp), std::abs(sinMaxClamp));
  if (clampNegativeToZero) wave = std::max(wave, 0.f);
  if (forcePositive) wave = std::abs(wave);
  Owner().SetLocalPosition(homePos + moveDirection * (mulAdd + wave * moveMaxMultiply));
}

void RotateMe::Describe(Fields& fields) {
  PingPong::Describe(fields);
  fields("axis", axis);
  fields("spin", spin);
}

void RotateMe::Update() {
  const auto [x, y, z, w] = Owner().LocalRotation() * Quaternion::FromEuler(axis * (spin * FrameTime()));
  const float length = std::sqrt(x * x + y * y + z * z + w * w);  // or the errors of many turns would stretch it
  Owner().SetLocalRotation({x / length, y / length, z / length, w / length});
}

void TranslatePingPongLoop::Describe(Fields& fields) {
  PingPong::Describe(fields);
  fields("moveDirection", moveDirection);
  fields("distance", distance);
  fields("totalTime", totalTime);
  fields("randomTimeAdd", randomTimeAdd);
  fields("randomStartOffset", randomStartOffset);
}

void TranslatePingPongLoop::Start() {
  homePos = Owner().LocalPosition();
  targPos = homePos + moveDirection * distance;
  BeginPass(randomStartOffset ? Chance() * totalTime : 0);
}

void TranslatePingPongLoop::BeginPass(float time) {
  currentTime = time;
  endTime = totalTime + Chance() * randomTimeAdd;
}

void TranslatePingPongLoop::Update() {
  currentTime += FrameTime();
  if (currentTime >= totalTime) BeginPass(0);
  Owner().SetPosition(Lerp(homePos, targPos, endTime > 0 ? Clamp01(currentTime / endTime) : 0));
}

}  // namespace lumora
