#include "tests/runs/game_run.h"

#include <SDL_events.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <csignal>
#include <cstdlib>
#include <sstream>
#include <thread>
#include <utility>

#include "backend/local/local_backend.h"
#include "base/chance.h"
#include "base/files.h"
#include "base/text.h"
#include "base/thread_pool.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/device/notification_service.h"
#include "engine/draw/drawing.h"
#include "engine/native/openal_sound.h"
#include "engine/native/window.h"
#include "engine/sound/media.h"
#include "engine/time/frame_pace.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/views.h"
#include "game/back_ends/chosen_backend.h"
#include "game/game.h"
#include "game/tester_start.h"
#include "game/tool_run.h"
#include "modules/debug_options/debug_options_module.h"
#include "modules/level_progress/game_level_manager.h"
#include "modules/relic_trails/relic_trails_profile.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/util/hashing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/qv_analytics_generated.h"
#include "sdk/whole/qv_api.h"
#include "story/missions/progress/story_profile.h"
#include "tests/runs/account.h"
#include "tests/runs/agreement.h"
#include "tests/runs/late_network.h"
#include "tests/runs/seam_watch.h"

namespace lumora {

// Files, so that later runs know.
constexpr const char *ServerIsGone = "server_is_gone", *EconomyIsGone = "economy_is_gone",
                     *HoursPassed = "hours_passed";

// Of all that this process writes; answers the limit that was there.
static rlimit LimitFiles(rlim_t bytes) {
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  const rlimit now{std::min(bytes, before.rlim_max), before.rlim_max};
  setrlimit(RLIMIT_FSIZE, &now);
  return before;
}

struct GameRun::Running {
  Running(const CommandLine& options, GameSetup setup, Vec2 screen)
      : tool(options), backend(options.backend), game((setup.backend = backend.Address(), std::move(setup))) {
    if (!game.window) game.world.Use<Drawing>().SetScreenSize(screen);
    tool.Begin(game.world);
  }

  // The game runs faster than the network and than other threads. Answers arrive before its time goes on; what is
  // unpacked may be late, but on a busy machine no later than elsewhere.
  void Settle() {
    constexpr long MostFramesAhead = 10;
    game.Sdk().Settle();
    if (game.world.clock.frame % MostFramesAhead == 0) ThreadPool::Settle();
  }

  void GoByTheClock() {
    settling = {};
    game.world.Use<Sound>().output = OpenAlSound::Speakers();
    player.step = [this](double seconds) {
      // What else the system reports is for nobody here: somebody may work beside the window meanwhile.
      if (SDL_QuitRequested()) throw Disappointment("the window was closed");
      FramePace& pace = game.world.Use<FramePace>();
      pace.Step();
      if (!pace.IsHurried()) std::this_thread::sleep_for(std::chrono::duration<double>(seconds - FramePace::FrameTime));
    };
  }

  ToolRun tool;
  ChosenBackend backend;
  Game game;
  Subscription settling = game.world.On(Phase::Input, [this] { Settle(); });
  std::shared_ptr<const Texture> picture;  // the last one
  std::string pictureFile;
  Player player{game};
  StoryPlayer storyPlayer{player, game.world};
  std::optional<SeamWatch> seams;
  std::optional<Account> account;
};

GameRun::GameRun(std::filesystem::path folder, DateTime start)
    : folder(std::move(folder)),
      start(start),
      passed(std::chrono::hours(std::stoi(ReadFile(this->folder / HoursPassed).value_or("0")))) {}
GameRun::~GameRun() {
  running.reset();
  Device::Current() = Device();  // its clock asks this run
}

void GameRun::UseThreads() {
  if (running) throw Disappointment("the game runs already");
  usesThreads = hasWindow = true;
}

void GameRun::BeReal(bool hasWindow) {
  UseThreads();
  isReal = true;
  this->hasWindow = hasWindow;
  if (std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY")) unsetenv("SDL_VIDEODRIVER");
}

GameRun::Running& GameRun::Start(std::shared_ptr<Screen> window) {
  if (running) return *running;
  Device& device = Device::Current();
  device.KeepDataIn(folder / "data");
  device.shippedFiles = Device::FindShippedFiles();
  device.utcNow = [this] { return Now(); };
  device.language = language;
  if (!notification.empty()) TapNotification();
  RepeatChance(static_cast<uint32_t>(Now().Ticks() >> 32));
  PrepareForTesters(options);
  GameSetup setup{.profile = options.profile, .monitoringPasswordHash = passwordHash ? passwordHash : options.console};
  if (isTester) setup.modules.push_back(DebugOptionsModule());
  if (hasWindow) setup.window = Window::Options{.size = screen, .isWatched = isReal, .screen = std::move(window)};
  running = std::make_unique<Running>(options, std::move(setup), screen);
  running->game.world.Use<Assets>().usesThreads = usesThreads;
  if (isReal) running->GoByTheClock();
  if (LocalBackend* server = running->backend.Local()) {
    server->SetClock(device.utcNow() - ahead);
    server->SetHostAway("tallyhold", std::filesystem::exists(folder / EconomyIsGone));
    if (std::filesystem::exists(folder / ServerIsGone)) server->GoDown();
  }
  if (keepsAccount) running->account.emplace(folder, running->game, OwnServer());
  for (const auto& habit : habits) habit(running->player);
  return *running;
}

void GameRun::Accustom(const std::function<void(Player&)>& habit) {
  habits.push_back(habit);
  if (running) habit(running->player);
}

// Whole seconds, for levels are dealt by the fraction: here they are always the same.
DateTime GameRun::Now() const {
  return start.ToUtc() + passed + ahead +
         std::chrono::seconds(running ? static_cast<int64_t>(running->game.world.clock.real) : 0);
}

void GameRun::PassHours(int hours) {
  passed += std::chrono::hours(hours);
  Note(HoursPassed, std::to_string(std::chrono::duration_cast<std::chrono::hours>(passed).count()));
  if (!running) return;
  if (LocalBackend* const server = running->backend.Local()) server->SetClock(Now() - ahead);
  for (const bool isBack : {false, true}) running->game.world.SetFocus(isBack);
}

void GameRun::Sleep(int hours) {
  OwnServer().MoveClock(std::chrono::hours(hours));
  running->game.world.Step(std::chrono::seconds(std::chrono::hours(hours)).count());
}

void GameRun::SetClockAhead(int hours) {
  if (running) throw Disappointment("the game runs already");
  ahead = std::chrono::hours(hours);
}

void GameRun::ReturnBy(const std::string& text) {
  notification = text;
  if (!running) return void(Start());
  TapNotification();
  running->game.world.SetFocus(true);
}

void GameRun::TapNotification() const {
  NotificationService& service = *Device::Current().notifications;
  std::string others;
  for (const PostedNotification& shown : service.Shown()) {
    if (shown.notification.text == notification) return void(service.Tap(shown.id));
    others += "\n" + shown.notification.text;
  }
  throw Disappointment("the system does not show \"" + notification + "\", but" +
                       (others.empty() ? " nothing" : others));
}

Guid GameRun::PlayerId() {
  const LocalBackend* const server = Start().backend.Local();
  if (!server || server->Players().empty()) throw Disappointment("our server knows no player");
  return server->Players().back();
}

void GameRun::AwaitEvent(const std::string& name) {
  const auto events = QVAnalyticsGenerated::Events();
  const auto event = std::ranges::find(events, name, &DeclaredEvent::Name);
  if (event == events.end()) throw Disappointment("there is no event " + name);
  GetPlayer().Until([&, player = PlayerId()] {
    const Json kept = running->backend.Local()->Player(player);
    const auto isIt = [&](const Json& one) { return one.At("eventID").Int() == event->Id; };
    return std::ranges::any_of(kept.At("events").Items(), isIt) ? "" : "the server has not heard of " + name;
  });
}

void GameRun::Choose(const std::string& line) {
  if (running) throw Disappointment("the game runs already");
  const std::vector<std::string> words = Split(line, ' ');
  const auto read = CommandLine::Read({words.begin(), words.end()}, isTester ? Audience::Testers : Audience::Players);
  if (!read) throw Disappointment(CommandLine::Usage);
  options = *read;
}

void GameRun::SetConsolePassword(const std::string& password) {
  if (running) throw Disappointment("the game runs already");
  passwordHash = SHA256Digest::Get(password);
}

void GameRun::BecomeTester() {
  if (running) throw Disappointment("the game runs already");
  isTester = true;
}

Game& GameRun::GetGame() { return Start().game; }
Player& GameRun::GetPlayer() { return Start().player; }
StoryPlayer& GameRun::OnMap() {
  StoryPlayer& player = Start().storyPlayer;
  player.onNoLives = [this] { PassHours(2); };
  player.onLoss = [this] { passed += std::chrono::milliseconds(1); };
  return player;
}

ShellPlayer GameRun::AtShellGame() { return {GetPlayer(), GetGame().world, OnMap().onMoment}; }

void GameRun::SetScreen(int width, int height) {
  if (running) throw Disappointment("the game runs already");
  screen = Vec2(width, height);
}

void GameRun::SetLanguage(const std::string& name) {
  language = name == "German" ? "de" : "en";
  if (!running) return;
  running->game.world.PersistentScene().container->Get<ILocalizationManager>()->SetCurrentLanguage(name);
}

bool GameRun::Note(const std::string& name, std::string_view text) const {
  const rlimit limit = LimitFiles(RLIM_INFINITY);
  const bool isWritten = WriteFile(folder / name, text);
  LimitFiles(limit.rlim_cur);
  return isWritten;
}

void GameRun::ShootForFilm() { Shoot("film/" + std::to_string(100000 + std::lround(GetGame().world.clock.real * 10))); }

void GameRun::Film(int seconds) {
  for (int picture = 0; picture < seconds * 10; ++picture) {
    GetPlayer().Wait(0.1);
    ShootForFilm();
  }
}

void GameRun::WatchSeams() { Start().seams.emplace(GetGame()); }

void GameRun::FilmTheStory() {
  OnMap().onMoment = [this] { ShootForFilm(); };
}

void GameRun::Give(const Guid& item, int count) {
  GetPlayer().See("Let's go!");
  GetGame().world.PersistentScene().container->Get<IItemsManager>()->GrantItem({item, count}, "");
}
void GameRun::GiveStars(int count) { Give(QVInventoryItemsGenerated::Star_Id, count); }
void GameRun::GiveTickets(int count) { Give(QVInventoryItemsGenerated::ShellGame_Id, count); }

void GameRun::WinChest(const std::string& kind) {
  const auto chests = GetGame().world.PersistentScene().container->Get<IChestsManager>();
  std::vector<AddChestSuccess> added;
  std::vector<AddChestFailed> failed;
  chests->AddChests({{kind, false}}, added, failed);
  for (const AddChestFailed& chest : failed) chests->TryOpenChestOutsideSlot(chest.Id, {});
}

void GameRun::Shoot(const std::string& name) {
  if (!running) return;
  std::unique_ptr<Window>& window = running->game.window;  // opened only now: the graphics driver takes long to load
  if (!window)
    window = std::make_unique<Window>(running->game.world, Window::Options{.size = screen, .isWatched = false});
  const auto last = std::exchange(running->picture, window->Shoot());
  if (last != running->picture) running->pictureFile = running->picture->EncodePng();
  Note(name + ".png", running->pictureFile);
}

void GameRun::RememberBoard() { Note("board.txt", GetPlayer().LookAtBoard()); }

void GameRun::SeeRememberedBoard() {
  const std::string now = GetPlayer().LookAtBoard(), before = ReadFile(folder / "board.txt").value_or("");
  if (now != before) throw Disappointment("the board is\n" + now + "and was\n" + before);
}

std::map<std::string, int> GameRun::Goods() {
  std::map<std::string, int> goods;
  const SdkRuntime* const sdk = SdkRuntime::Current();
  if (!running || !sdk || !sdk->isInitialized) return goods;
  const auto inventory = running->game.world.PersistentScene().container->Get<IInventoryManager>();
  for (const auto& item : QVInventoryItems::GetAllAvailableItems())
    goods[item->Name] = inventory->SpendableAmountOf(item->Id);  // rewards may show before they are granted
  return goods;
}

std::string GameRun::LookAtGoods() {
  GetGame();
  std::string goods;
  for (const auto& [item, amount] : Goods()) goods += std::to_string(amount) + ' ' + item + '\n';
  return goods;
}

void GameRun::RememberGoods() { Note("goods.txt", LookAtGoods()); }

void GameRun::SeeRememberedGoods() {
  const std::string now = LookAtGoods(), before = ReadFile(folder / "goods.txt").value_or("");
  if (now != before) throw Disappointment("the player owns\n" + now + "and owned\n" + before);
}

void GameRun::SeeAgreement() {
  const LocalBackend& server = OwnServer();
  GetPlayer().Until([&] { return Disagreement(running->game, server); });
}

void GameRun::KeepAccount() {
  if (running) throw Disappointment("the game runs already");
  keepsAccount = true;
  errors.Allow("Can't dispose item");          // that he has spent on the other device
  errors.Allow("OnUnprocessedPurchaseFound");  // the store tells first of another purchase than the last
}

void GameRun::SeeAccount() {
  if (!Start().account) throw Disappointment("no account is kept");
  GetPlayer().Until([&] { return running->account->Complaint(); });
}

std::map<std::string, int> GameRun::LookAtProgress() {
  std::map<std::string, int> progress = Goods();
  if (progress.empty()) return progress;
  const auto profiles = GetGame().world.PersistentScene().container->Get<IPlayerProfileManager>();
  const auto& levels = profiles->GetOrEmpty<GameFieldPlayerProfile>()->GameFieldPlayerProfileEntity;
  for (const auto& won : levels.CompletedLevels)
    progress["levels won" + won.Context] = static_cast<int>(won.Indexes.size());
  for (const std::string& mission : profiles->GetOrEmpty<StoryProgressPlayerProfile>()->CompletedMissions)
    progress["the mission " + mission] = 1;
  return progress;
}

void GameRun::RememberProgress() {
  std::string lines;
  for (const auto& [what, count] : LookAtProgress()) lines += std::to_string(count) + ' ' + what + '\n';
  if (!lines.empty()) Note("progress.txt", lines);
}

void GameRun::SeeRememberedProgress() {
  GetPlayer().See("Let's go!");
  std::map<std::string, int> now = LookAtProgress();
  std::istringstream before(ReadFile(folder / "progress.txt").value_or(""));
  std::string what;
  for (int count; before >> count && std::getline(before >> std::ws, what);)
    if (now[what] < count)
      throw Disappointment("lost: " + what + ", " + std::to_string(now[what]) + " of " + std::to_string(count));
}

void GameRun::Check() {
  errors.Check();
  for (const auto& [item, amount] : Goods())
    if (amount < 0) throw Disappointment("the player owns " + std::to_string(amount) + ' ' + item);
}

void GameRun::WinLevelsUpTo(int number) {
  GetPlayer().See("Let's go!");
  const auto levels = GetGame().world.PersistentScene().container->Get<ILevelManager>();
  for (int level = levels->GetCurrentLevelIndex(); level <= number; ++level)
    levels->CompleteLevel(levels->GetCurrentLevel());
}

void GameRun::EndFirstSeason() {
  GetPlayer().See("Let's go!");
  const auto profiles = GetGame().world.PersistentScene().container->Get<IPlayerProfileManager>();
  profiles->GetOrEmpty<RelicTrailsPlayerProfile>()->End(-1);
  profiles->Save();
}

void GameRun::GoOnFrom(const std::string& journey) {
  if (running) throw Disappointment("the game runs already");
  const std::filesystem::path from = folder.parent_path() / journey;
  if (!std::filesystem::exists(from / "data")) throw Disappointment("play that journey first");
  std::filesystem::create_directories(folder);
  std::filesystem::copy(from / "data", folder / "data", std::filesystem::copy_options::recursive);
  passed = std::chrono::hours(std::stoi(ReadFile(from / HoursPassed).value_or("0")));
  PassHours(24);
}

LocalBackend& GameRun::OwnServer() {
  LocalBackend* const server = Start().backend.Local();
  return server ? *server : throw Disappointment("the server is not ours");
}

void GameRun::SetServerThere(bool isThere) {
  isThere ? std::filesystem::remove(folder / ServerIsGone) : Note(ServerIsGone, "");
  if (running) isThere ? OwnServer().ComeBack() : OwnServer().GoDown();
}

void GameRun::SetEconomyThere(bool isThere) {
  isThere ? std::filesystem::remove(folder / EconomyIsGone) : Note(EconomyIsGone, "");
  if (running) OwnServer().SetHostAway("tallyhold", !isThere);
}

void GameRun::SetDiskFull(bool isFull) {
  std::signal(SIGXFSZ, SIG_IGN);
  LimitFiles(isFull ? 0 : RLIM_INFINITY);
  for (const char* const error : {"Can't write all text", "Can't backup", "Cannot write"}) errors.Allow(error);
}

void GameRun::LoseAnswer(const std::string& method) {
  OwnServer().FailNext(method, LocalBackend::Fault::Reset().AfterActing());
}

void GameRun::CutOff(const std::string& method) { OwnServer().FailNext(method, LocalBackend::Fault::Reset()); }

void GameRun::DelayAnswers(int seed) {
  areAnswersLate = true;
  Accustom([this, seed](Player& player) {
    SdkRuntime& sdk = running->game.Sdk();
    const auto network = std::make_shared<LateNetwork>(sdk, seed);
    sdk.transports.SetRequestProcessor(network);
    sdk.downloadDelay = std::bind_front(&LateNetwork::DownloadDelay, network);
    player.patience = 100;
  });
}

void GameRun::Reinstall() {
  if (running) throw Disappointment("the game still runs");
  if (keepsAccount) Account::Bury(folder);
  std::filesystem::remove_all(folder / "data/files");
}

void GameRun::CutDownloads() const {
  if (running) throw Disappointment("the game still runs");
  for (const auto& file : std::filesystem::directory_iterator(folder / "data/files/fileStorage"))
    std::filesystem::resize_file(file, file.file_size() / 2);
}

void GameRun::SpoilOneBit(const std::string& path) const {
  if (running) throw Disappointment("the game still runs");
  const std::filesystem::path spoilt = folder / "data/files" / path;
  std::vector<std::filesystem::path> files{spoilt};
  if (is_directory(spoilt)) files.assign(std::filesystem::directory_iterator(spoilt), {});
  if (files.empty()) throw Disappointment("the folder is empty");
  for (const auto& file : files) {
    std::string bytes = ReadFile(file).value_or("");
    if (bytes.empty()) throw Disappointment("there is no " + file.string());
    bytes[bytes.size() / 2] ^= 1;
    WriteFile(file, bytes);
  }
}

void GameRun::SeeReport(const std::string& text) const {
  for (const auto& report : std::filesystem::directory_iterator(folder / "data/crash_reports"))
    if (ReadFile(report).value_or("").find(text) != text.npos) return;
  throw Disappointment("no report does");
}

void GameRun::SeeNoFiles() const {
  if (running) throw Disappointment("the game still runs");
  const std::filesystem::path files = folder / "data/files";
  if (std::filesystem::exists(files) && !std::filesystem::is_empty(files))
    throw Disappointment("there is " + std::filesystem::directory_iterator(files)->path().string());
}

void GameRun::ChangeDevice() {
  Reinstall();
  std::filesystem::remove(folder / "data/store.json");
}

void GameRun::TakeOtherDevice() {
  if (running) throw Disappointment("the game still runs");
  if (keepsAccount) Account::GoElsewhere(folder);
  const std::filesystem::path files = folder / "data/files", others = folder / "other_device", kept = folder / "kept";
  for (const auto& device : {files, others}) std::filesystem::create_directories(device);
  std::filesystem::rename(files, kept);
  std::filesystem::rename(others, files);
  std::filesystem::rename(kept, others);
}

void GameRun::StartAnew() {
  if (areAnswersLate && QVApi::KnowsBackendsProfile() && !std::filesystem::exists(folder / "other_device"))
    throw Disappointment("the game starts anew, as if another device had played");
  passed = passed + std::chrono::seconds(static_cast<int64_t>(GetGame().world.clock.real));
  const auto window = running->game.window ? running->game.window->GetScreen() : nullptr;
  End();
  Start(window);
}

void GameRun::End() {
  GetGame().Quit();
  if (running->account) running->account->EndRun();
  running.reset();
}

void GameRun::Quit() {
  End();
  errors.CheckAtLast();
}

void GameRun::Kill() {
  if (running && running->account) running->account->EndRun();
  errors.CheckAtLast();
  syscall(SYS_exit_group, 0);  // not _exit, where the thread sanitizer would miss the joining of threads
  std::abort();
}

}  // namespace lumora
