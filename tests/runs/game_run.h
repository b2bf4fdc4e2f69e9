#pragma once
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/date_time.h"
#include "game/command_line.h"
#include "tests/players/shell_player.h"
#include "tests/players/story_player.h"
#include "tests/runs/error_watch.h"
#include "tests/runs/live_desk.h"

namespace lumora {

class LocalBackend;
struct Screen;

// One run of the game within a journey, in a process of its own: what the words act on. The game starts when it is
// first asked for. It draws nothing but pictures of it, runs as fast as it can, and what it waits for is there at once.
class GameRun {
 public:
  // The player's data lies below the folder. The device's clock shows `start` and goes with the game's own time.
  GameRun(std::filesystem::path folder, DateTime start);
  ~GameRun();

  ErrorWatch errors;

  // Other threads unpack pictures, which come some frames later, and a new start stays in the window. Throws once the
  // game runs.
  void UseThreads();
  // All as players have it: likewise, and by the clock, with sound, in a window if there is a screen. Who measures the
  // game without a window gives it a display of his own.
  void BeReal(bool hasWindow = true);

  void Choose(const std::string& options);               // of the command line; throws once the game runs
  void SetConsolePassword(const std::string& password);  // and let the testers' console open; likewise
  void BecomeTester();                                   // with the testers' modules; likewise
  Game& GetGame();
  Player& GetPlayer();
  StoryPlayer& OnMap();
  ShellPlayer AtShellGame();
  void Accustom(const std::function<void(Player&)>& habit);  // the player, also to what the game does at its start
  void SetScreen(int width, int height);                     // throws once the game runs
  void SetLanguage(const std::string& name);

  void Shoot(const std::string& name);  // a picture into the folder, if the game runs

  // Of the board once it is at rest. What is remembered holds for the later runs, too.
  void RememberBoard();
  void SeeRememberedBoard();

  // How many of each item the player owns; likewise.
  void RememberGoods();
  void SeeRememberedGoods();
  void SeeAgreement();  // of device and server about the player's profile and goods

  // Of all goods, in this and the later runs; see account.h. Throws once the game runs.
  void KeepAccount();
  void SeeAccount();  // is what the server has

  // Levels won, missions played, and what the player owns: nothing of it may be lost. Likewise.
  void RememberProgress();
  void SeeRememberedProgress();

  void Film(int seconds);  // ten pictures for each, into the folder "film"
  void WatchSeams();       // in this run
  void FilmTheStory();     // each of its moments from now on, into the folder "film"

  void GiveStars(int count);
  void GiveTickets(int count);
  void WinChest(const std::string& kind);
  void WinLevelsUpTo(int number);  // without playing them; the map knows from the next start on
  void EndFirstSeason();           // likewise

  LiveDesk Desk() const { return LiveDesk(folder); }
  DateTime Now() const;                            // on the device's clock
  void PassHours(int hours);                       // while the player is away; for the later runs, too
  void Sleep(int hours);                           // the whole machine, with the game in front; in the last run
  void SetClockAhead(int hours);                   // of the server's, in this run; throws once the game runs
  void ReturnBy(const std::string& notification);  // by its text
  Guid PlayerId();
  void AwaitEvent(const std::string& name);  // of analytics, at the server

  void GoOnFrom(const std::string& journey);        // where it ended, a day later; throws once the game runs
  void SetServerThere(bool isThere);                // for the later runs, too
  void SetEconomyThere(bool isThere);               // likewise; the rest of the server stays as it is
  void SetDiskFull(bool isFull);                    // in this run
  void LoseAnswer(const std::string& method);       // once, to such a call, on which the server acts
  void CutOff(const std::string& method);           // such a call, once, before the server acts on it
  void DelayAnswers(int seed);                      // in this run; see late_network.h
  void Reinstall();                                 // throws once the game runs
  void ChangeDevice();                              // likewise
  void TakeOtherDevice();                           // likewise
  void CutDownloads() const;                        // likewise
  void SpoilOneBit(const std::string& path) const;  // likewise; of a file in the SDK's folder, or of all in a folder
  void SeeReport(const std::string& text) const;
  void SeeNoFiles() const;  // likewise

  void Check();  // nothing is amiss so far: no error was logged, no amount is below 0

  void StartAnew();  // as the program does when the game asks for it

  // Both throw when the log was not as announced.
  void Quit();
  [[noreturn]] void Kill();  // ends the process

 private:
  bool Note(const std::string& name, std::string_view text) const;  // a file of the journey; also on a full disk
  void ShootForFilm();
  void Give(const Guid& item, int count);

  struct Running;
  Running& Start(std::shared_ptr<Screen> window = nullptr);  // that it goes on in
  void End();
  LocalBackend& OwnServer();  // throws when it is another's
  void TapNotification() const;
  std::map<std::string, int> Goods();  // none before the SDK has started
  std::string LookAtGoods();
  std::map<std::string, int> LookAtProgress();

  const std::filesystem::path folder;
  const DateTime start;
  TimeSpan passed, ahead{};
  CommandLine options;
  std::optional<std::string> passwordHash;  // of the console
  bool isTester = false, keepsAccount = false, areAnswersLate = false, usesThreads = false, isReal = false,
       hasWindow = false;
  Vec2 screen{540, 1170};
  std::string language = "en";  // of the system
  std::string notification;     // that brings the player in
  std::vector<std::function<void(Player&)>> habits;
  std::unique_ptr<Running> running;
};

}  // namespace lumora
