#include "puzzle/pieces/bonuses/lightning_view.h"

#include <cmath>
#include <random>

#include "engine/draw/renderers.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

// Smooth noise: wanders between -1 and 1, the same at any time for one place.
float Noise(float x, float y) {
  const float left = std::floor(x), below = std::floor(y);
  // How much a corner of the grid, whose slope has a direction of its own, adds here.
  const auto corner = [&](float dx, float dy) {
    const auto mixed = static_cast<uint32_t>(static_cast<int>(left + dx)) * 374761393u +
                       static_cast<uint32_t>(static_cast<int>(below + dy)) * 668265263u;
    const float angle = static_cast<float>((mixed ^ (mixed >> 13)) * 1274126177u >> 8) * (2 * Pi / (1 << 24));
    return std::cos(angle) * (x - left - dx) + std::sin(angle) * (y - below - dy);
  };
  const auto smooth = [](float t) { return t * t * t * (t * (t * 6 - 15) + 10); };
  const float u = smooth(x - left), v = smooth(y - below);
  return std::clamp(1.4f * Lerp(Lerp(corner(0, 0), corner(1, 0), u), Lerp(corner(0, 1), corner(1, 1), u), v), -1.0f,
                    1.0f);
}

Vec2 AnyPointInDisc(float radius) {
  static std::minstd_rand random;
  const float angle = std::uniform_real_distribution<float>(0, 2 * Pi)(random);
  return Vec2{std::cos(angle), std::sin(angle)} * radius *
         std::sqrt(std::uniform_real_distribution<float>(0, 1)(random));
}

}  // namespace

void SimpleLightningView::Describe(Fields& fields) {
  fields("lineRenderer", lineRenderer);
  fields("startPoint", startPoint);
  fields("finalPoint", finalPoint);
  fields("amplitudeT", amplitudeT);
  fields("amplitudeMultiplier", amplitudeMultiplier);
  fields("widthT", widthT);
  fields("widthMultiplier", widthMultiplier);
  fields("normalizedLength", normalizedLength);
  fields("segmentLength", segmentLength);
  fields("noiseFrequency", noiseFrequency);
  fields("startPointNoiseAmplitude", startPointNoiseAmplitude);
  fields("finalPointNoiseAmplitude", finalPointNoiseAmplitude);
}

void SimpleLightningView::Created() {
  // Each bolt flickers in its own way.
  const auto mixed = static_cast<int32_t>(static_cast<uint32_t>(Owner().Id()) * 1213u);
  seed = static_cast<float>(mixed % 1000) / 1000;
}

void SimpleLightningView::Init(Vec2 startWorldPos, Vec2 finalWorldPos) {
  if (startPoint) startPoint->SetPosition(startWorldPos);
  if (finalPoint) finalPoint->SetPosition(finalWorldPos);
  Update();
}

void SimpleLightningView::Update() {
  if (!lineRenderer || !startPoint || !finalPoint) return;
  const Vec2 start = startPoint->Position().XY();
  const Vec2 end = start + (finalPoint->Position().XY() - start) * normalizedLength;
  lineRenderer->widthFactor = widthT * widthMultiplier;
  const long segments = std::lround((end - start).Length() / std::max(segmentLength, 0.01f));
  lineRenderer->points.resize(static_cast<size_t>(std::clamp(segments, 3L, 1000L)));
  lineRenderer->points.front() = start + AnyPointInDisc(startPointNoiseAmplitude);
  lineRenderer->points.back() = end + AnyPointInDisc(finalPointNoiseAmplitude);
  UpdatePosition(0, lineRenderer->points.size() - 1, amplitudeT * amplitudeMultiplier);
}

// The middle leaves the straight way between both ends, then the middles of both halves by half as much, and so on.
void SimpleLightningView::UpdatePosition(size_t left, size_t right, float amplitude) {
  const size_t middle = (left + right) / 2;
  if (middle == left || middle == right) return;
  std::vector<Vec3>& points = lineRenderer->points;
  const float time = std::fmod(static_cast<float>(GetWorld().clock.now) * noiseFrequency, 4096.0f);
  const float at = seed + time + static_cast<float>(middle);
  points[middle] = Lerp(points[left], points[right], 0.5f) + Vec3(Noise(at, seed), Noise(at, seed + 10)) * amplitude;
  UpdatePosition(left, middle, amplitude / 2);
  UpdatePosition(middle, right, amplitude / 2);
}

}  // namespace lumora
