// prototype
#include <chrono>
#include <cstdio>

#include "base/files.h"
#include "base/text.h"
#include "engine/assets/assets.h"
#include "engine/draw/drawing.h"
#include "engine/native/test_card/test_card.h"
#include "engine/objects/world.h"
#include "engine/objects/scenes.h"
#include "engine/time/frame_pace.h"
#include "game/game.h"
#include "tests/benches/measured_game.h"
#include "tests/benches/measurement.h"
#include "tests/runs/script.h"

namespace lumora {
namespace {
double Proto() {
  const char* file = getenv("DEVICE");
  if (!file) return 0;
  WithNewPlayer([&](GameRun& run) {
    std::unique_ptr<Subscription> on;
    struct {
      double most = 0, total = 0, slow = 0;
      int over = 0, frames = 0, programs = 0;
      double hidden = 0;
    } sum;
    auto last = std::chrono::steady_clock::now();
    double awake = 0;
    for (const std::string& line : Split(*ReadFile(file), '\n')) {
      if (line.empty()) continue;
      const ScriptLine read = ReadLine(0, line);
      if (line.starts_with("screen")) {
        read.word->act(run, read.blanks);
        World& world = run.GetGame().world;
        world.Use<Assets>().usesThreads = true;
        ShowNothing(world);
        static auto begin = world.On(Phase::Input, [&] { last = std::chrono::steady_clock::now(); });
        on = std::make_unique<Subscription>(world.On(Phase::End, [&, &pace = world.Use<FramePace>(), &world] {
          const auto work = TestCard::LastFrame();
          static bool hurried = false;
          if (pace.IsHurried() != hurried) { hurried = !hurried; std::fprintf(stderr, "frames HURRY %d at %d scene %s\n", hurried, sum.frames, world.Use<Scenes>().ActiveName().c_str()); }
          const double ms = std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - last).count();
          if (pace.IsHurried()) {
            sum.hidden += work.sent;
          } else {
            sum.most = std::max(sum.most, work.sent);
            sum.total += work.sent;
            sum.over += work.sent > 4;
            sum.programs += work.programs;
            sum.slow = std::max(sum.slow, ms);
            if (ms > 33 || work.sent > 4) std::fprintf(stderr, "   frame %.1f ms sent %.1f\n", ms, work.sent);
          }
          ++sum.frames;
          std::this_thread::sleep_for(std::chrono::microseconds(getenv("FAST") ? atoi(getenv("FAST")) : 1000));
        }));
        continue;
      }
      read.word->act(run, read.blanks);
      const auto now = TestCard::LastFrame();
      std::fprintf(stderr,
                   "%-40s frames %5d card %6.1f sent %6.1f (+%.1f) most %5.1f over %d calls %d layers %.2f slow %.1f "
                   "programs %d RSS max %.0f\n",
                   line.c_str(), sum.frames, TestCard::Megabytes(), sum.total, sum.hidden, sum.most, sum.over,
                   now.calls, now.layers, sum.slow, sum.programs, GreatestMemory());
      sum = {};
    }
    on = nullptr;
  });
  return 1;
}
const Measurement proto("device/proto", Proto);
}  // namespace
}  // namespace lumora
