#include <stdexcept>

#include "base/text.h"
#include "tools/showcases/showcase.h"

// Calls the function of this name, which therefore needs no header.
#define LUMORA_SHOWCASE(function) \
  extern Showcase function();     \
  all.push_back(function())

namespace lumora {

// A line for each showcase.
static std::vector<Showcase> AllShowcases() {
  std::vector<Showcase> all;
  // boosters.cpp
  LUMORA_SHOWCASE(SuperStarShowcase);
  LUMORA_SHOWCASE(SuperBombShowcase);
  LUMORA_SHOWCASE(SuperArrowShowcase);
  LUMORA_SHOWCASE(SuperVolleyShowcase);
  LUMORA_SHOWCASE(PreGameWandShowcase);
  LUMORA_SHOWCASE(PreGameVolleyShowcase);
  LUMORA_SHOWCASE(StarMeterShowcase);
  LUMORA_SHOWCASE(BombDropShowcase);
  LUMORA_SHOWCASE(StarOverlayShowcase);
  // garden.cpp
  LUMORA_SHOWCASE(BushesShowcase);
  LUMORA_SHOWCASE(SproutsShowcase);
  LUMORA_SHOWCASE(BeeShowcase);
  LUMORA_SHOWCASE(FruitBulbShowcase);
  // legends.cpp
  LUMORA_SHOWCASE(DragonShowcase);
  LUMORA_SHOWCASE(StonesShowcase);
  // magic.cpp
  LUMORA_SHOWCASE(OneJarShowcase);
  LUMORA_SHOWCASE(TwoJarsShowcase);
  LUMORA_SHOWCASE(HitJarsShowcase);
  LUMORA_SHOWCASE(MirrorsShowcase);
  LUMORA_SHOWCASE(CarpetsShowcase);
  LUMORA_SHOWCASE(NetsShowcase);
  // obstacles.cpp
  LUMORA_SHOWCASE(BarrelsShowcase);
  LUMORA_SHOWCASE(TappedBarrelsShowcase);
  LUMORA_SHOWCASE(LinesShowcase);
  LUMORA_SHOWCASE(AddBubbleShowcase);
  LUMORA_SHOWCASE(DestroyedObstaclesShowcase);
  LUMORA_SHOWCASE(HitsShowcase);
  LUMORA_SHOWCASE(SouvenirsShowcase);
  // plain_pieces.cpp
  LUMORA_SHOWCASE(SwapShowcase);
  LUMORA_SHOWCASE(FallBounceShowcase);
  LUMORA_SHOWCASE(CollectablePieceShowcase);
  return all;
}

const std::vector<Showcase>& Showcases() {
  static const std::vector<Showcase> all = AllShowcases();
  return all;
}

std::vector<std::string> ShowcaseNames() {
  std::vector<std::string> names;
  for (const Showcase& showcase : Showcases()) names.push_back(showcase.name);
  return names;
}

const Showcase& FindShowcase(const std::string& name) {
  for (const Showcase& showcase : Showcases())
    if (showcase.name == name) return showcase;
  throw std::runtime_error("There is no showcase \"" + name + "\", only these: " + Join(ShowcaseNames(), " "));
}

}  // namespace lumora
