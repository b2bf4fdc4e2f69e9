#pragma once
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <deque>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "backend/local/local_backend.h"
#include "base/files.h"
#include "base/test_disk.h"
#include "base/text.h"
#include "base/thread_pool.h"
#include "framework/commands/command_sequence.h"
#include "framework/contracts/inventory.h"
#include "game/back_ends/chosen_backend.h"
#include "game/killed/test_power.h"
#include "game/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/testing.h"

namespace lumora {

// For tests: the game is started again from copies of its data folder, the server's data included, as a death at each
// write and at each call would have left it; and as power cuts there, and before each wait for the disk, might have.
class KilledGame : public GameTest {
 protected:
  struct Remains {
    std::string point;
    bool isByPowerCut = false;  // then the last moments may be missing
    TestFolder folder{};
    size_t content = 0;
  };

  ~KilledGame() override { End(); }

  // Without a scene it is at rest afterwards.
  void Begin(const std::filesystem::path& folder, bool leavesRemains, const std::string& firstScene = "") {
    Device::Current().KeepDataIn(folder);
    server.emplace("");
    server->Local()->SetClock(Device::Current().utcNow());
    GameSetup setup{.modules = modules, .firstScene = firstScene, .backend = server->Address(), .config = config};
    setup.aroundWrite = Device::Current().store->aroundWrite = [=, this](const auto& file, const auto& write) {
      const std::lock_guard lock(copying);
      const bool isWritten = !refusedFiles.contains(file.filename()) && write();
      if (leavesRemains && keepsRemains) Reach(file.filename());
      return isWritten;
    };
    if (leavesRemains) {
      powerCuts.emplace(Device::Current().persistentData);
      beforeSync.emplace([this](int file) {
        const std::lock_guard lock(copying);
        if (!powerCuts->IsOurs(file)) return 0;
        if (keepsRemains && ++syncs % thrift == 0) CutPower("before a sync");
        powerCuts->Note(file);
        return 0;
      });
      server->Local()->SetHook([=, this](const LocalBackend::Call& call, LocalBackend::Moment moment) {
        const std::lock_guard lock(copying);
        if (moment == LocalBackend::Moment::AfterActing && keepsRemains) Reach(Split(call.name, '/').back());
      });
    }
    game = std::make_unique<Game>(std::move(setup));
    if (!firstScene.empty()) return;
    const auto startUp = Get<PreloaderCommandSequence>();
    bool hasStarted = false;
    const Subscription listening = startUp->OnSequenceCompleted.On([&] { hasStarted = true; });
    startUp->ExecuteCommands();
    PlayUntil([&] { return hasStarted; });
    Drain();
  }
  void End() {
    game.reset();
    server.reset();
    ThreadPool::Settle();
    beforeSync.reset();
    powerCuts.reset();
    Device::Current().store = std::make_shared<KeyValueStore>();
  }

  bool IsBusy() { return game->Sdk().dispatcher.HasWork() || game->Sdk().transports.ActiveRequests() > 0; }
  // A frame passes between an answer and the next, as on a phone.
  void PlayUntil(const std::function<bool()>& holds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
    while (!holds()) {
      if (std::chrono::steady_clock::now() > end) throw std::runtime_error("The game does not get on");
      game->world.Step(0.02);
      if (IsBusy()) game->Sdk().dispatcher.WaitForAction(end);
    }
  }
  void Drain() {
    int quietFrames = 0;
    PlayUntil([&] {
      const bool mustSend = refusedFiles.empty() && !game->Sdk().Get<TallyholdController>().GetQueue().empty();
      quietFrames = IsBusy() || mustSend ? 0 : quietFrames + 1;
      return quietFrames > 2;
    });
  }

  void ForgetRemains() { KeepRemains(true); }
  // Answers with those so far. What lies on the disk by now is safe there.
  std::deque<Remains> KeepRemains(bool keeps) {
    const std::lock_guard lock(copying);
    keepsRemains = keeps;
    if (powerCuts) powerCuts.emplace(Device::Current().persistentData);
    return std::exchange(remains, {});
  }

  // It is the same on both sides.
  int Owned(const QVInventoryItem& item) {
    const int shown = Get<IInventoryManager>()->AmountOf(item.Id);
    EXPECT_EQ(server->Local()->Amount(QVApi::UserId(), item.Name), shown) << item.Name;
    return shown;
  }

  void ForEachDeath(const std::vector<std::string>& landmarks, const std::function<void()>& check) {
    End();
    std::vector<std::string> points;
    for (const Remains& left : remains) {
      points.push_back(left.point);
      SCOPED_TRACE("point " + std::to_string(points.size()) + ", after " + left.point);
      Begin(left.folder.path, false);
      check();
      End();
    }
    EXPECT_THAT(points, testing::IsSupersetOf(landmarks));
    std::printf("started again from %zu points\n", points.size());
  }

  // After each write and each call that the server acts on, on any thread.
  virtual void Reach(const std::string& point) {
    remains.emplace_back(point);
    const std::filesystem::path& copy = remains.back().folder.path;
    CopyData(copy);
    remains.back().content = ContentOf(copy);
    CutPower(point);
  }
  // Each file is there as it was or as it is, if another thread replaces it meanwhile.
  static void CopyData(const std::filesystem::path& to) {
    const std::filesystem::path data = Device::Current().persistentData.parent_path();
    const auto copy = [&](const auto& file) {
      const auto content = ReadFile(file);
      if (!content) return false;
      EXPECT_TRUE(WriteFile(to / file.lexically_relative(data), *content)) << LastRefusal().message();
      return true;
    };
    while (!std::ranges::all_of(PowerCuts::FilesIn(data), copy)) std::filesystem::remove_all(to);  // one has gone
  }
  void CutPower(const std::string& point) {
    remains.emplace_back("a power cut at " + point, true);
    const std::filesystem::path& copy = remains.back().folder.path;
    const std::filesystem::path files = copy / Device::Current().persistentData.filename();
    CopyData(copy);
    std::filesystem::remove_all(files);
    powerCuts->Leave(files, ++cuts % 3 ? cuts : 0);
    const size_t content = remains.back().content = ContentOf(copy);
    // What another death has left as well tells nothing new.
    if (std::ranges::count(remains, content, &Remains::content) > 1) remains.pop_back();
  }

  static size_t ContentOf(const std::filesystem::path& folder) {
    size_t content = 0;
    for (const auto& file : PowerCuts::FilesIn(folder))
      content +=
          std::hash<std::string>()(file.lexically_relative(folder).native() + '\n' + ReadFile(file).value_or(""));
    return content;
  }

  ModuleLibraries modules = GameModules();
  std::shared_ptr<const SpeedConfig> config;
  std::recursive_mutex copying;
  std::optional<PowerCuts> powerCuts;
  std::optional<BeforeSync> beforeSync;
  uint32_t cuts = 0, syncs = 0, thrift = 1;  // a cut at each so many syncs
  std::deque<Remains> remains;
  bool keepsRemains = true;
  std::set<std::string> refusedFiles;  // by a disk that has no room for them
  std::optional<ChosenBackend> server;
};

}  // namespace lumora
