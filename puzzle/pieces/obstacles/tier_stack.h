#pragma once
#include <algorithm>
#include <array>
#include <utility>

#include "puzzle/view/pool/view_pool.h"

namespace lumora {

// The tiers of a piece that takes several hits: a view for each hit that is left, of which the topmost shows.
template <class View, int Count>
struct TierStack {
  // Takes a tier for each strength up to this one from the pool, and puts it where the piece is.
  template <class Made = View>
  void Build(Object& piece, BehaviourPool& from, int strength) {
    pool = from;
    for (int i = 0; i < std::min(strength, Count); ++i) {
      views[i] = from.GetFromPool<Made>(Made::Key(static_cast<typename Made::Tier>(i)));
      if (!views[i]) continue;
      views[i]->Owner().SetParent(&piece);
      views[i]->Owner().SetLocalPosition({});
    }
    current = std::clamp(strength, 1, Count) - 1;
    SetVisible(true);
  }

  const Ref<View>& Current() const { return views[current]; }
  void SetVisible(bool isVisible) {
    for (int i = 0; i < Count; ++i)
      if (views[i]) views[i]->Owner().SetActive(isVisible && i == current);
  }
  void ReturnToPool() {
    for (Ref<View>& tier : views)
      if (tier) pool->PushToPool(std::exchange(tier, nullptr).Get());
  }

  std::array<Ref<View>, Count> views;
  int current = 0;  // its index
  Ref<BehaviourPool> pool;
};

}  // namespace lumora
