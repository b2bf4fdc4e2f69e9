#pragma once
#include "puzzle/view/pool/view_pool.h"

namespace lumora {

class LineRenderer;

// A flickering line between two points.
class SimpleLightningView final : public IPoolable {
 public:
  static constexpr const char* POOL_KEY = "LightningView";

  void Init(Vec2 startWorldPos, Vec2 finalWorldPos);

  void Describe(Fields& fields) override;
  std::string PoolKey() const override { return POOL_KEY; }
  void Created() override;
  void Enabled() override { Update(); }
  void Update() override;

 private:
  void UpdatePosition(size_t left, size_t right, float amplitude);

  Ref<LineRenderer> lineRenderer;
  Ref<Object> startPoint, finalPoint;
  // The factors ending in T are there for its animation.
  float amplitudeT = 1, amplitudeMultiplier = 0.5f;  // how far it leaves the straight way
  float widthT = 1, widthMultiplier = 0.25f;
  float normalizedLength = 1;  // the share of the way that it has gone
  float segmentLength = 0.25f;
  float noiseFrequency = 8;
  float startPointNoiseAmplitude = 0.1f, finalPointNoiseAmplitude = 0.1f;
  float seed = 0;
};

}  // namespace lumora
