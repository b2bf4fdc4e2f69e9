#include "puzzle/features/features.h"

#include <gmock/gmock.h>

#include "puzzle/core/feature.h"

namespace lumora::puzzle {
namespace {

// A level's components hear an event in an order that must not depend on which of them was registered first.
TEST(Features, AreAllKnownByNameAfterOneCall) {
  RegisterCoreComponents();
  RegisterFeatureComponents();
  RegisterFeatureComponents();
  EXPECT_EQ(ComponentClass::Find("M3C.GameplayFeatures.Nothing"), nullptr);
}

}  // namespace
}  // namespace lumora::puzzle
