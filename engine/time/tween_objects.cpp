/*
 * Builds the tweens that change an object's place, size and rotation. Each function only packs
 * closures and hands them to Tweens, so start values, path lines and shake offsets are worked out
 * when the tween starts, not when it is made. From then on the change gets the eased progress and
 * writes the result into the object. The closures hold a plain pointer to it, which holds because
 * the object is also the tween's target: a tween whose target is gone is killed before it calls
 * them.
 */
#include <algorithm>
#include <random>

#include "engine/objects/world.h"
#include "engine/time/tween.h"

// Tweens that move, turn and scale objects.
namespace lumora::tween {
namespace {

// Callers spell out T, because a lambda turns into a function pointer only where the pointer's
// type is already known.
template <class T>
Tween Change(Object& object, T (*get)(const Object&), void (*set)(Object&, T), T to, double seconds) {
  // A pointer, since capturing the reference with [=] would copy the object itself.
  Object* target = &object;
  return object.GetWorld().Use<Tweens>().Value<T>([=] { return get(*target); }, [=](T value) { set(*target, value); },
                                                  to, seconds, target);
}

}  // namespace

Tween Move(Object& object, Vec3 to, double seconds) {
  return Change<Vec3>(
      object, [](const Object& o) { return o.Position(); }, [](Object& o, Vec3 v) { o.SetPosition(v); }, to, seconds);
}
Tween MoveX(Object& object, float to, double seconds) {
  return Change<float>(
      object, [](const Object& o) { return o.Position().x; },
      [](Object& o, float x) {
        // The other coordinates are read anew each time, so a MoveX and a MoveY can run on one
        // object together.
        o.SetPosition({x, o.Position().y, o.Position().z});
      },
      to, seconds);
}
Tween MoveY(Object& object, float to, double seconds) {
  return Change<float>(
      object, [](const Object& o) { return o.Position().y; },
      [](Object& o, float y) {
        o.SetPosition({o.Position().x, y, o.Position().z});
      },
      to, seconds);
}

Tween MoveLocal(Object& object, Vec3 to, double seconds) {
  return Change<Vec3>(
      object, [](const Object& o) { return o.LocalPosition(); }, [](Object& o, Vec3 v) { o.SetLocalPosition(v); }, to,
      seconds);
}
Tween MoveAnchored(Object& object, Vec2 to, double seconds) {
  return Change<Vec2>(
      object, [](const Object& o) { return o.GetPlace().position; },
      [](Object& o, Vec2 v) { o.SetAnchoredPosition(v); }, to, seconds);
}

Tween Scale(Object& object, Vec3 to, double seconds) {
  return Change<Vec3>(
      object, [](const Object& o) { return o.LocalScale(); }, [](Object& o, Vec3 v) { o.SetLocalScale(v); }, to,
      seconds);
}
Tween ScaleX(Object& object, float to, double seconds) {
  return Change<float>(
      object, [](const Object& o) { return o.LocalScale().x; },
      [](Object& o, float x) {
        o.SetLocalScale({x, o.LocalScale().y, o.LocalScale().z});
      },
      to, seconds);
}
Tween ScaleY(Object& object, float to, double seconds) {
  return Change<float>(
      object, [](const Object& o) { return o.LocalScale().y; },
      [](Object& o, float y) {
        o.SetLocalScale({o.LocalScale().x, y, o.LocalScale().z});
      },
      to, seconds);
}

// Uses Make, as Value would blend with Lerp and a rotation needs Slerp.
Tween Rotate(Object& object, Vec3 degrees, double seconds) {
  Object* target = &object;
  return object.GetWorld().Use<Tweens>().Make(seconds, target, [=]() -> Tweens::Change {
    return [=, from = target->LocalRotation(), to = Quaternion::FromEuler(degrees)](float progress) {
      target->SetLocalRotation(Slerp(from, to, progress));
    };
  });
}
// Blends the angles as plain numbers: from 0 to -360, half the progress gives -180, where Rotate
// would find the same rotation at both ends.
Tween RotateFully(Object& object, Vec3 degrees, double seconds) {
  return Change<Vec3>(
      object, [](const Object& o) { return o.LocalRotation().Euler(); }, [](Object& o, Vec3 v) { o.SetLocalEuler(v); },
      degrees, seconds);
}

// --- paths

namespace {

constexpr int StepsPerPart = 16;  // from one point to the next

// A Catmull-Rom curve as many short lines, with the way to the end of each.
struct Line {
  std::vector<Vec3> points;
  std::vector<float> distances;

  explicit Line(const std::vector<Vec3>& through) {
    // Indices are shifted by one, so at(1) is the first point. For points at 0 and 10, at(0) gives
    // -10 and at(3) gives 20. Needs two points, which the loop below ensures.
    const auto at = [&](size_t i) {  // with one more point before the first and after the last, straight ahead
      if (i == 0) return through[0] * 2 - through[1];
      if (i > through.size()) return through.back() * 2 - through[through.size() - 2];
      return through[i - 1];
    };
    points = {through.begin(), through.begin() + std::min<size_t>(through.size(), 1)};
    for (size_t part = 1; part < through.size(); ++part) {
      const Vec3 a = at(part - 1), b = at(part), c = at(part + 1), d = at(part + 2);
      // Each part leads from b to c, and t = 1 gives exactly c. Step 0 is left out because b is in
      // the list already; three points thus make 1 + 2 * 16 = 33.
      for (int step = 1; step <= StepsPerPart; ++step) {
        const float t = static_cast<float>(step) / StepsPerPart;
        points.push_back(
            (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) *
            0.5f);
      }
    }
    float way = 0;
    // Keeps one distance for each point, never falling, as the binary search in At requires.
    for (size_t i = 0; i < points.size(); ++i) {
      if (i > 0) way += (points[i] - points[i - 1]).Length();
      distances.push_back(way);
    }
  }

  // Beyond the ends it goes straight on, for eases that overshoot.
  Vec3 At(float share) const {
    if (points.size() < 2 || distances.back() <= 0) return points.back();
    const float way = share * distances.back();
    // With distances 0, 2, 5 and a share of 0.7, way is 3.5, end is 2 and the factor (3.5 - 2) / 3
    // = 0.5. The clamp keeps end - 1 valid and picks the first or last line for shares outside 0
    // to 1.
    const size_t end =
        std::clamp<size_t>(std::ranges::lower_bound(distances, way) - distances.begin(), 1, points.size() - 1);
    const float length = distances[end] - distances[end - 1];
    // Points that coincide make a line without length, by which nothing may be divided.
    return length > 0 ? Lerp(points[end - 1], points[end], (way - distances[end - 1]) / length) : points[end];
  }
};

}  // namespace

float PathLength(const std::vector<Vec3>& points) { return points.size() < 2 ? 0 : Line(points).distances.back(); }

Tween Path(Object& object, std::vector<Vec3> points, double seconds) {
  Object* target = &object;
  return object.GetWorld().Use<Tweens>().Make(seconds, target, [=]() -> Tweens::Change {
    // Line::At needs at least one point. Without any, the tween still lasts its time and
    // completes.
    if (points.empty()) return [](float) {};
    return [=, line = Line(points)](float progress) { target->SetLocalPosition(line.At(progress)); };
  });
}

// --- shaking

namespace {

Tween Shake(Object& object, const Shaking& how, Vec3 (*get)(const Object&), void (*set)(Object&, Vec3)) {
  Object* target = &object;
  const auto tween = object.GetWorld().Use<Tweens>().Make(how.seconds, target, [=]() -> Tweens::Change {
    // Swings from one side to the other, each time a little turned.
    static std::minstd_rand random;
    std::uniform_real_distribution<float> turn(-how.randomness, how.randomness);
    // At least 2, so that even a very short shake swings once. 10 a second for 1 second gives 9
    // swings between two zero offsets, 11 entries in all.
    const int count = std::max(2, static_cast<int>(how.vibrato * how.seconds));
    std::vector<Vec3> offsets{{}};
    float angle = std::uniform_real_distribution<float>(0, 360)(random);
    for (int i = 1; i < count; ++i) {
      const float strength = how.fadesOut ? 1 - static_cast<float>(i) / static_cast<float>(count) : 1;
      // With a randomness of 0 it swings straight back and forth; with 90 it turns by 90 to 270
      // degrees.
      angle += 180 + turn(random);
      const float x = std::cos(angle * DegreesToRadians), y = std::sin(angle * DegreesToRadians);
      offsets.push_back(Vec3(x, y, x) * how.strength * strength);
    }
    offsets.emplace_back();
    // Mutable, as from and shown carry over from frame to frame. The offsets are drawn once, so
    // repeated rounds tremble alike.
    return [=, from = get(*target), shown = get(*target)](float progress) mutable {
      if (const Vec3 there = get(*target); there != shown) from = there;  // it has been moved meanwhile
      const float at = Clamp01(progress) * static_cast<float>(offsets.size() - 1);
      // At progress 1 with 11 offsets, at is 10 and i stays 9, so that i + 1 still exists.
      const size_t i = std::min(static_cast<size_t>(at), offsets.size() - 2);
      const Vec3 now = from + Lerp(offsets[i], offsets[i + 1], at - static_cast<float>(i));
      // Remembers the value after snapping, since that is what the next frame compares with; from
      // stays unrounded.
      shown = how.snaps ? Vec3(std::round(now.x), std::round(now.y), std::round(now.z)) : now;
      set(*target, shown);
    };
  });
  // Replaces the default OutQuad, which would make the first swings faster than the last.
  return tween.With(Ease::Linear);
}

}  // namespace

Tween ShakeScale(Object& object, const Shaking& how) {
  return Shake(
      object, how, [](const Object& o) { return o.LocalScale(); }, [](Object& o, Vec3 v) { o.SetLocalScale(v); });
}
Tween ShakePosition(Object& object, const Shaking& how) {
  return Shake(
      object, how, [](const Object& o) { return o.LocalPosition(); }, [](Object& o, Vec3 v) { o.SetLocalPosition(v); });
}

}  // namespace lumora::tween
