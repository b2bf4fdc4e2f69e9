// For tests: the driver is killed at each point of a scene in turn, and starts again. A rehearsal, in which it lives,
// tells the points: before and after each write, each answer of the store and each call that the server acts on.
#pragma once
#include <algorithm>
#include <cstdio>

#include "tools/sdk_driver/testing.h"

namespace lumora::driver {

using Lines = DrivenPhone::Lines;

struct Death {
  std::string point;  // "before:credentials.qv", "after:signet/SignupService/signup"
  int visit;
  bool IsAtServer() const { return point.find('/') != point.npos; }
  bool IsBefore() const { return point.starts_with("before:"); }
  std::string Name() const { return point.substr(point.find(':') + 1); }
};

// A new phone with a server of its own.
struct Stage {
  // Plays the lines, which must end in that death.
  void Kill(const Death& death, const Lines& lines) {
    death.IsAtServer() ? AmbushAtServer(death)
                       : phone.Do({"die-at " + death.point + ' ' + std::to_string(death.visit)});
    for (const std::string& line : lines)
      if (phone(line) == DrivenPhone::Dead) break;
    server.SetHook({});
    server.Heal();
    EXPECT_EQ(phone.End(), -SIGKILL) << "The point was not reached";
  }
  void AmbushAtServer(const Death& death) {
    if (death.visit > 1) server.FailNext(death.Name(), {}, death.visit - 1);
    server.FailNext(death.Name(), {.kind = LocalBackend::Fault::Kind::NoAnswer, .acts = !death.IsBefore()});
    server.SetHook(
        [name = death.Name(), left = death.visit, &program = phone.Program()](auto& call, auto moment) mutable {
          if (call.name == name && moment == LocalBackend::Moment::AfterActing && --left == 0) program.Kill();
        });
  }

  // These two count from the beginning of the scene.
  bool HadWritten(const std::string& file) const { return std::ranges::count(survived, "after:" + file) > 0; }
  int Acted(const char* method) const {
    return std::ranges::count(server.Calls(method), true, &LocalBackend::Call::acted);
  }
  int Counted(const char* item, const char* bucket = "@") const {
    return server.Amount(server.Players().at(0), item, bucket);
  }

  LocalBackend server{{}};
  DrivenPhone phone{server, {}};
  bool isSlow = false;  // its network
  Lines survived;       // the points of the scene that lay before the death
};

struct Scene {
  std::function<void(Stage&)> prepare;
  Lines lines;
  Lines landmarks;                    // some of its points: a rehearsal that misses one has not seen the scene
  std::function<void(Stage&)> check;  // after the death; it starts the program again
};

inline Lines PointsOf(DrivenPhone& phone) {
  const std::string points = phone("points");
  return points == "none" ? Lines() : Split(Replace(points, " ", ""), ',');
}

inline void Prepare(Stage& stage, const Scene& scene, bool isSlow) {
  scene.prepare(stage);
  stage.server.ForgetCalls();
  stage.isSlow = isSlow;
  if (isSlow) stage.phone.Do({"slow-network"});
}

// The device's points in their order, then the server's.
inline Lines Rehearse(const Scene& scene, bool isSlow) {
  Stage stage;
  Prepare(stage, scene, isSlow);
  const size_t before = PointsOf(stage.phone).size();
  stage.phone.Do(scene.lines);
  Lines points = PointsOf(stage.phone);
  points.erase(points.begin(), points.begin() + before);
  for (const auto& call : stage.server.Calls())
    points.insert(points.end(), {"before:" + call.name, "after:" + call.name});
  return points;
}

// On a quick network an answer comes before what was changed with its call is written, on a slow one afterwards.
inline void KillAtEachPoint(const Scene& scene, std::initializer_list<bool> slowness = {false, true}) {
  for (const bool isSlow : slowness) {
    const Lines points = Rehearse(scene, isSlow);
    for (const std::string& landmark : scene.landmarks)
      ASSERT_THAT(points, testing::Contains(testing::EndsWith(landmark)));

    for (auto here = points.begin(); here != points.end(); ++here) {
      const Death death{*here, static_cast<int>(std::count(points.begin(), here + 1, *here))};
      SCOPED_TRACE(death.point + ", visit " + std::to_string(death.visit) + (isSlow ? ", slow" : ", quick"));
      Stage stage;
      Prepare(stage, scene, isSlow);
      if (!death.IsAtServer()) stage.survived = {points.begin(), here + 1};
      stage.Kill(death, scene.lines);
      scene.check(stage);
    }
    std::printf("killed at %zu points on a %s network\n", points.size(), isSlow ? "slow" : "quick");
  }
}

}  // namespace lumora::driver
