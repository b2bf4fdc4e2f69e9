#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <atomic>
#include <chrono>

#include "backend/api/signet.h"
#include "base/log_recorder.h"
#include "base/test_disk.h"
#include "base/thread_pool.h"
#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/core/persistence/cryptography.h"
#include "sdk/testing.h"

namespace lumora {
namespace {

using enum FileLoadingResultEnum;
using testing::ElementsAre;
using testing::HasSubstr;

struct Diary {
  int pages = 0;
  void Describe(Fields& fields) { fields("Pages", pages); }
};
struct OldDiary {
  int sheets = 0;
  void Describe(Fields& fields) { fields("Sheets", sheets); }
};

class StateFiles : public testing::Test {
 protected:
  StateFiles() {
    phone.setup.aroundWrite = [this](const std::filesystem::path& path, const auto& write) {
      return ++writes, !isDiskFull && path.filename() != refused && write();
    };
    phone.Open();
    phone.Use().LoadSettings();
  }
  PersistenceManager Manager(bool hasBackup = false) { return {phone.Use(), {file, false, hasBackup ? backup : ""}}; }
  int Pages(bool hasBackup = false) {
    Diary diary{-1};
    Manager(hasBackup).Load(diary);
    return diary.pages;
  }

  log::Recorder quiet;
  log::Errors errors;
  TestDevice phone;
  const std::filesystem::path file = phone.device.persistentData / "diary.qv", backup = file.string() + ".backup",
                              aside = file.string() + ".unreadable.1",
                              version = phone.device.persistentData / "diary.version";
  bool isDiskFull = false;
  std::string refused;  // the one file that the disk does not take
  int writes = 0;
};

// Made with Python's hashlib and the openssl program.
TEST(Cryptography, WritesWhatOthersCanRead) {
  const Cryptography cipher{"0123456789abcdef", "fedcba9876543210"};
  EXPECT_EQ(cipher.Encrypt(R"({"Pages":3})", "secret"), "TuIvUqJrbh6mPtNmTmSNkQ==");
  EXPECT_EQ(cipher.Decrypt("TuIvUqJrbh6mPtNmTmSNkQ==", "secret"), R"({"Pages":3})");
}

TEST_F(StateFiles, ThatAreDamagedAreKeptAsideAndTheBackupStepsIn) {
  Manager(true).Save(Diary{3});
  phone.Use().files.BringHome();
  const std::string good = *ReadFile(file);
  const Cryptography cipher{phone.settings->Keys.CryptographySalt, phone.settings->Keys.CryptographyVector};
  const std::string& key = phone.settings->General.AppIdString;
  for (const std::string& bad :
       {std::string(), good.substr(0, 12), "X" + good.substr(1), std::string("{\"Pages\":9}"),
        cipher.Encrypt("{}", "other key"), cipher.Encrypt("null", key), cipher.Encrypt("{\"Pages\":\"many\"}", key),
        cipher.Encrypt("{\"Version\":0,\"Sheets\":9}", key)}) {
    std::filesystem::remove(aside);
    WriteFile(file, bad);
    errors.clear();
    EXPECT_EQ(Pages(true), 3) << bad;
    EXPECT_EQ(ReadFile(aside), bad);
    EXPECT_THAT(errors, ElementsAre());

    WriteFile(file, bad);
    EXPECT_EQ(Pages(), -1);
    EXPECT_THAT(errors, ElementsAre(HasSubstr("diary.qv")));
  }
  EXPECT_THAT(quiet.Text(), HasSubstr("The backup of \"diary.qv\" steps in"));
}

TEST_F(StateFiles, WithABadBackupTooAreBothKept) {
  WriteFile(file, "bad");
  WriteFile(backup, "worse");
  Diary diary;
  EXPECT_EQ(Manager(true).Load(diary, {.removeOnParsingFail = false}).Result, ParsingFailed);
  EXPECT_EQ(Manager(true).Load(diary).Result, FileNotExists);
  EXPECT_THAT(errors, testing::Each(HasSubstr("\nBackup restoring also failed:\n")));
  Manager(true).Save(diary);
  phone.Use().files.BringHome();
  EXPECT_EQ(ReadFile(aside), "bad");
  EXPECT_EQ(ReadFile(backup.string() + ".unreadable.1"), "worse");
  EXPECT_FALSE(ReadFile(backup.string() + ".unreadable.2"));
}

struct DiaryController : ControllerWithSaveRoutine<Diary> {
  DiaryController(SdkRuntime& sdk, StateFile file) : ControllerWithSaveRoutine(sdk, file) {}
  void Write() { ++State.pages, Save(); }
  void ActionBeforeSave() override { isTorn ? throw std::runtime_error("torn") : void(); }
  bool isTorn = false;
};

TEST_F(StateFiles, AreWrittenOnceAFrameAndBeforeTheProgramMayEnd) {
  auto& diary = phone.Use().Build<DiaryController>(StateFile{file});
  EXPECT_THROW(phone.Use().Build<DiaryController>(StateFile{file}), BaseController::SingletonException);
  std::vector<Subscription> phases;
  for (int phase = 0; phase < static_cast<int>(Phase::End); ++phase)
    phases.push_back(phone.GetWorld().On(static_cast<Phase>(phase), [&] { diary.Write(); }));
  phone.Step();
  EXPECT_EQ(writes, 1);
  phases.clear();
  phone.Wait(1);
  EXPECT_EQ(writes, 1);
  const int pages = Pages();
  diary.Write();
  phone.GetWorld().SetFocus(false);
  EXPECT_EQ(Pages(), pages + 1);
  diary.Write();
  EXPECT_TRUE(phone.Use().Quit());
  EXPECT_EQ(Pages(), pages + 2);
}

TEST_F(StateFiles, StayUnsavedOnAFullDiskUntilThereIsRoom) {
  auto& diary = phone.Use().Build<DiaryController>(StateFile{file});
  int failures = 0;
  const Subscription watching = PersistenceManager::WriteOnDiskFailed(phone.Use()).On([&](auto) { ++failures; });
  isDiskFull = true;
  diary.Write();
  phone.Wait(3);
  EXPECT_EQ(failures, 1);
  EXPECT_FALSE(phone.Use().Quit());
  isDiskFull = false;
  phone.Wait(6);
  EXPECT_EQ(Pages(), 1);
}

TEST_F(StateFiles, AreWrittenOnceAFrameAgainAsSoonAsOneHasFoundRoom) {
  auto& diary = phone.Use().Build<DiaryController>(StateFile{file});
  isDiskFull = true;
  diary.Write();
  phone.Wait();
  isDiskFull = false;
  EXPECT_TRUE(phone.Use().SaveUnsaved());
  diary.Write();
  phone.Wait();
  EXPECT_EQ(Pages(), 2);
}

// Each wait for the disk lasts until the game has gone on.
TEST_F(StateFiles, NeverKeepTheGameWaitingForTheDisk) {
  std::atomic<int> steps = 0, waits = 0;
  std::atomic<bool> isStanding = false, isOver = false;
  const BeforeSync waiting([&, before = 0](int) mutable {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (steps == before && !isOver && !isStanding) isStanding = std::chrono::steady_clock::now() > end;
    before = steps;
    ++waits;
    return 0;
  });
  PersistenceManager manager = Manager(), missing(phone.Use(), {phone.device.persistentData / "missing.qv"});
  for (int pages = 1; waits < 100 && !isStanding; ++pages, ++steps) {
    EXPECT_TRUE(manager.Save(Diary{pages}) && phone.Use().files.Write({{backup, std::string(100'000, 'x')}}));
    EXPECT_EQ(Pages(), pages);
    Diary other;
    EXPECT_EQ(missing.Load(other).Result, FileNotExists);
  }
  manager.Delete();
  EXPECT_EQ(Pages(), -1);
  isOver = true;
  phone.Kill();
  EXPECT_FALSE(isStanding);
}

TEST_F(StateFiles, StayInTheLogUntilTheirFolderIsSafe) {
  const std::filesystem::path top = phone.device.persistentData, folder = top / "diaries";
  const struct {
    std::filesystem::path refused;
    int error;
    bool isSafe;
  } cases[] = {{folder, EIO, false}, {top, EINVAL, true}};  // some disks know no such wait for folders
  for (const auto& given : cases) {
    const BeforeSync refusing([&](int file) {
      return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(file)) == given.refused ? given.error : 0;
    });
    ASSERT_TRUE(phone.Use().files.Write({{folder / "1.qv", "one"}}));
    EXPECT_EQ(phone.Use().files.BringHome(), given.isSafe);
    EXPECT_EQ(std::filesystem::exists(phone.Use().paths.User.UnfinishedSave), !given.isSafe);
  }
}

TEST_F(StateFiles, ThatGoBeforeTheyHadAFolderLeaveNothingBehind) {
  const std::filesystem::path folder = phone.device.persistentData / "diaries";
  ASSERT_TRUE(phone.Use().files.Remove(folder / "1.qv"));
  EXPECT_TRUE(phone.Use().files.BringHome());
  EXPECT_FALSE(std::filesystem::exists(phone.Use().paths.User.UnfinishedSave));
}

// The disk has no room but the file's own, and the log holds its last text, which has come home or not.
TEST_F(StateFiles, ThatAreRemovedOnAFullDiskDoNotComeBack) {
  const std::filesystem::path& folder = phone.device.persistentData;
  const auto files = [&](const SavedFiles::FreeRoom& room = FreeMegabytes) {
    return SavedFiles(folder, folder / "log", JustWrite, room);
  };
  const auto isFull = [this](auto&) { return std::filesystem::exists(file) ? 0 : 0.1f; };
  std::filesystem::create_directory(backup.string() + ".new");  // in the way home
  for (const bool isHome : {true, false}) {
    ASSERT_TRUE(WriteFile(file, "one"));
    if (!isHome) std::filesystem::create_directory(file.string() + ".new");
    ASSERT_TRUE(files().Write({{file, "two"}, {backup, "two"}}));
    ASSERT_TRUE(files(isFull).Remove(file));
    EXPECT_FALSE(files().Has(file));
    EXPECT_EQ(files().Read(backup), "two");
  }
  errors.clear();
}

// Their log finds room, and one of them none, for a folder has its name. Then the program starts again.
TEST_F(StateFiles, ThatAreSavedTogetherStayTogether) {
  const auto managerOf = [this](const std::string& name) {
    return PersistenceManager(phone.Use(), {phone.device.persistentData / name});
  };
  const auto pages = [&] {
    Diary goods{-1}, profile{-1};
    managerOf("goods.qv").Load(goods);
    managerOf("profile.qv").Load(profile);
    return std::pair(goods.pages, profile.pages);
  };
  const auto saveTogether = [&](const Diary& diary) {
    PersistenceManager goods = managerOf("goods.qv"), profile = managerOf("profile.qv");
    return PersistenceManager::Write(phone.Use(), {*goods.Prepare(diary), *profile.Prepare(diary)});
  };
  for (const std::string name : {"goods.qv", "profile.qv"}) {
    SCOPED_TRACE(name);
    const auto path = phone.device.persistentData / name;
    phone.Use().files.BringHome();
    std::filesystem::remove(path);
    std::filesystem::create_directories(path / "in the way");
    EXPECT_TRUE(saveTogether({2}));
    for (int start = 0; start < 2; ++start) {
      EXPECT_EQ(pages(), std::pair(2, 2));
      phone.Open();
      phone.Use().LoadSettings();
    }

    int failures = 0;
    const Subscription watching = PersistenceManager::WriteOnDiskFailed(phone.Use()).On([&](auto) { ++failures; });
    refused = name;
    EXPECT_FALSE(saveTogether({3}));
    refused.clear();
    EXPECT_EQ(failures, 1);
    EXPECT_EQ(pages(), std::pair(2, 2));

    std::filesystem::remove_all(path);
    EXPECT_TRUE(managerOf("goods.qv").Save(Diary{4}));
    EXPECT_TRUE(phone.Use().files.BringHome());
    EXPECT_FALSE(ReadFile(phone.Use().paths.User.UnfinishedSave));
    EXPECT_EQ(pages(), std::pair(4, 2));
  }
}

TEST_F(StateFiles, BringTheirBackupUpToDateAlsoAfterAKill) {
  const std::filesystem::path half = phone.Use().paths.User.UnfinishedSave.string() + ".new";
  {
    const BeforeSync refusing([](int) { return EIO; });  // keeps it from its way home
    Manager(true).Save(Diary{2});
    phone.Kill();
  }
  WriteFile(half, "half a log");
  phone.Open();
  phone.Use().LoadSettings();
  phone.Use().files.BringHome();
  EXPECT_FALSE(std::filesystem::exists(half));
  WriteFile(file, "damaged");
  EXPECT_EQ(Pages(true), 2);
}

// As long as one of them cannot come home, and however often they are saved: each wait for the disk meets another save.
TEST_F(StateFiles, HaveAShortLog) {
  SavedFiles& files = phone.Use().files;
  const auto log = phone.Use().paths.User.UnfinishedSave, blocked = phone.device.persistentData / "blocked.qv";
  std::filesystem::create_directories(blocked / "in the way");
  ASSERT_TRUE(files.Write({{file, std::string(5 << 20, 'x')}, {blocked, ""}}));
  ASSERT_TRUE(files.Write({{file, "short"}}));
  EXPECT_FALSE(files.BringHome());
  EXPECT_LT(std::filesystem::file_size(log), 100u);

  std::atomic<int> saves = 0;
  std::atomic<uintmax_t> longest = 0;
  const BeforeSync saving([&](int) {
    if (++saves < 200) files.Write({{file, std::to_string(saves) + std::string(10'000, 'x')}});
    longest = std::max(longest.load(), std::filesystem::file_size(log));
    return 0;
  });
  while (saves < 200) files.BringHome();
  EXPECT_LT(longest, 150'000u);
  phone.Open();
  EXPECT_TRUE(phone.Use().files.Read(file)->starts_with("199x"));
  EXPECT_TRUE(phone.Use().files.Has(blocked));
}

// A large one, and then small ones while it is on its way home. One that finds none makes some for the next.
TEST_F(StateFiles, LeaveAsMuchRoomAsTheirLogTakes) {
  const std::filesystem::path log = phone.device.persistentData / "log";
  const auto lengthOfLog = [&] { return ReadFile(log).value_or("").size(); };
  SavedFiles files(phone.device.persistentData, log, JustWrite,
                   [&](auto&) { return static_cast<float>(100'000 - lengthOfLog()) / (1 << 20); });
  const auto save = [&](size_t size) { return files.Write({{file, std::string(size, 'x')}}); };
  {
    const BeforeSync refusing([](int) { return EIO; });  // keeps them in the log
    ASSERT_TRUE(save(30'000));
    for (int saves = 0; save(1'000); ++saves) ASSERT_LT(saves, 100);
    EXPECT_THAT(lengthOfLog(), testing::AllOf(testing::Gt(45'000u), testing::Le(50'000u)));
    ThreadPool::Settle();
  }
  EXPECT_FALSE(save(1'000));
  EXPECT_EQ(LastRefusal(), std::errc::no_space_on_device);
  ThreadPool::Settle();
  EXPECT_TRUE(save(1'000));
}

// One cannot come home, so the log has to begin anew for it. The disk refuses that, and then loses the old log, too.
TEST_F(StateFiles, ThatAreHomeOutlastTheirLog) {
  const auto log = phone.Use().paths.User.UnfinishedSave, blocked = phone.device.persistentData / "blocked.qv";
  std::filesystem::create_directory(blocked.string() + ".new");  // in the way
  {
    const BeforeSync refusing([&](int synced) {
      return std::filesystem::read_symlink("/proc/self/fd/" + std::to_string(synced)) == log.string() + ".new" ? EIO
                                                                                                               : 0;
    });
    ASSERT_TRUE(phone.Use().files.Write({{file, "one", backup}, {blocked, ""}}));
    EXPECT_FALSE(phone.Use().files.BringHome());
    phone.Kill();
  }
  WriteFile(log, "damaged");
  phone.Open();
  EXPECT_EQ(phone.Use().files.Read(file), "one");
  EXPECT_EQ(phone.Use().files.Read(backup), "one");
}

// What was written before the damage counts, and what is written after it, too.
TEST_F(StateFiles, OutlastDamageToTheirLog) {
  const auto log = phone.Use().paths.User.UnfinishedSave, blocked = phone.device.persistentData / "blocked.qv";
  std::filesystem::create_directories(blocked / "in the way");
  std::optional<BeforeSync> refusing(std::in_place, [](int) { return EIO; });  // keeps the log
  ASSERT_TRUE(phone.Use().files.Write({{file, "one"}}));
  ASSERT_TRUE(phone.Use().files.Write({{file, "two"}}));
  const std::string whole = *ReadFile(log);
  const auto restartWith = [&](const std::string& text) {
    phone.Kill();
    std::filesystem::remove(file);
    WriteFile(log, text);
    phone.Open();
    return phone.Use().files.Read(file);
  };
  EXPECT_EQ(restartWith(whole), "two");
  const std::string zeros(whole.size(), '\0');
  EXPECT_EQ(restartWith(whole + zeros), "two");
  const size_t second = whole.rfind('\n');
  for (size_t size = 0; size < whole.size(); ++size) {
    const std::string head = whole.substr(0, size);
    for (const std::string& end : {std::string(), zeros.substr(size), '\0' + whole.substr(size + 1), zeros + whole}) {
      const std::optional<std::string> left = restartWith(head + end);
      ASSERT_EQ(left, size < second ? std::nullopt : std::optional("one")) << size << ", " << end.size();
    }
    ASSERT_TRUE(phone.Use().files.Write({{file, "three"}}));
    EXPECT_EQ(restartWith(ReadFile(log).value()), "three") << size;
  }
  // Somebody has removed it while the program runs.
  std::filesystem::remove(log);
  ASSERT_TRUE(phone.Use().files.Write({{file, "four"}}));
  EXPECT_EQ(restartWith(ReadFile(log).value()), "four");
  // As older versions wrote it.
  EXPECT_EQ(restartWith(R"({"diary.qv":"old"})"), "old");
  refusing.reset();
  for (const std::string name : {"../diary.qv", "blocked.qv/../diary.qv", "/diary.qv", "", ".", "./", "blocked.qv/"}) {
    EXPECT_EQ(restartWith(R"({"diary.qv":"old",")" + name + R"(":null})"), std::nullopt) << name;
    EXPECT_TRUE(phone.Use().files.BringHome());
    EXPECT_TRUE(std::filesystem::exists(blocked / "in the way")) << name;
  }
  errors.clear();
}

TEST_F(StateFiles, AreBroughtUpToDateOrKeptAside) {
  const StateLoaderWithMigration loader{
      "DiaryLoader",
      version,
      {MigrationStep::Converting<OldDiary>(0, 1,
                                           [](const OldDiary& old) {
                                             return old.sheets >= 0 ? Diary{2 * old.sheets}
                                                                    : throw std::runtime_error("torn");
                                           })},
      1,
      [](const Json& document) { return document.Find("Pages"); }};
  const std::string one("\1\0\0\0", 4), seven("\7\0\0\0", 4);
  const struct {
    std::optional<std::string> version, document;
    FileLoadingResultEnum result;
    int pages;
  } cases[] = {{{}, {}, FileNotExists, -1},          {one, R"({"Pages": 3})", Success, 3},
               {{}, R"({"Sheets": 4})", Success, 8}, {"\1\1", R"({"Sheets": 4})", Success, 8},
               {{}, R"({"Pages": 3})", Success, 3},  {{}, R"({"Sheets": -4})", ParsingFailed, -1},
               {{}, "[]", ParsingFailed, -1},        {seven, R"({"Pages": 3})", ParsingFailed, -1}};
  for (const auto& given : cases) {
    SCOPED_TRACE(&given - cases);
    for (const auto& path : {file, version, aside}) std::filesystem::remove(path);
    PersistenceManager manager = Manager();
    if (given.version) WriteFile(version, *given.version);
    if (given.document) manager.Save(Json::Parse(*given.document));
    phone.Use().files.BringHome();
    const auto before = ReadFile(file);

    Diary diary{-1};
    EXPECT_EQ(loader.Load(phone.Use(), manager, diary).Result, given.result);
    EXPECT_EQ(diary.pages, given.pages);
    phone.Use().files.BringHome();
    EXPECT_EQ(ReadFile(version), one);
    EXPECT_EQ(ReadFile(aside), given.result == ParsingFailed ? before : std::nullopt);
  }
}

// The kill came between the two.
TEST_F(StateFiles, AreBroughtUpToDateOnceThoughTheirVersionIsNotWritten) {
  struct Second {
    int pages = 0, notes = 0;
    void Describe(Fields& fields) { fields("Pages", pages), fields("Notes", notes); }
  };
  struct Third {
    int pages = 0, remarks = -1;
    void Describe(Fields& fields) { fields("Pages", pages), fields("Remarks", remarks); }
  };
  const auto convert = [](const Second& old) { return Third{old.pages, old.notes}; };
  const auto isThird = [](const Json& document) { return document.Find("Remarks") != nullptr; };
  const StateLoaderWithMigration loader{
      "DiaryLoader", version, {MigrationStep::Converting<Second>(1, 2, convert)}, 2, isThird};
  WriteFile(version, std::string("\1\0\0\0", 4));
  PersistenceManager manager = Manager();
  manager.Save(Third{3, 7});
  Third diary;
  loader.Load(phone.Use(), manager, diary);
  EXPECT_EQ(diary.remarks, 7);
}

struct Errand : Described {
  static const ClassTable& SavedClasses();
};
struct Visit : Errand {
  static constexpr NameOf<Visit> FullName = "Visit";
  backend::signet::IdentityId whom;
  std::optional<DateTime> when;
  enum class Kind { Short, Long, Endless } kind{};
  void Describe(Fields& fields) override {
    fields("Whom", whom);
    fields("When", when);
    fields("Kind", kind);
  }
};
const ClassTable& Errand::SavedClasses() {
  static const ClassTable classes = [] {
    ClassTable table;
    table.Add<Visit>();
    return table;
  }();
  return classes;
}

TEST_F(StateFiles, WaitForOneThatCannotBeWritten) {
  struct Theft : Errand {
    void Describe(Fields&) override {}
  };
  struct Errands {
    std::vector<std::shared_ptr<Errand>> all;
    void Describe(Fields& fields) { fields("All", all); }
  };
  auto& diary = phone.Use().Build<DiaryController>(StateFile{file});
  auto& errands = phone.Use().Build<StateStorage<Errands>>(StateFile{phone.device.persistentData / "errands.qv", true});
  diary.Write();
  errands.Change().all = {std::make_shared<Theft>()};
  phone.Wait(1);
  EXPECT_EQ(Pages(), -1);
  EXPECT_THAT(errors, ElementsAre(HasSubstr("Can't serialize")));
  errands.Change().all.clear();
  diary.isTorn = true;
  EXPECT_FALSE(phone.Use().Quit());
  errors.clear();
  diary.isTorn = false;
  EXPECT_TRUE(phone.Use().SaveUnsaved());
  EXPECT_EQ(Pages(), 1);
}

TEST(JsonSerializers, DifferInNullsAndTypeNames) {
  const std::string whom = R"("Whom":"IdentityId#00000000-0000-0000-0000-000000000000")";
  const std::vector<std::shared_ptr<Errand>> errands{std::make_shared<Visit>()};
  EXPECT_EQ(JsonDotNetSerializer.Serialize(Visit()), "{" + whom + R"(,"When":null,"Kind":0})");
  EXPECT_EQ(PersistenceJsonSerializer.Serialize(Visit()), "{" + whom + R"(,"Kind":0})");
  const std::string typed = PersistenceTypeDependentJsonSerializer.Serialize(errands);
  EXPECT_EQ(typed, R"({"$type":"List","$values":[{"$type":"Visit",)" + whom + R"(,"Kind":0}]})");

  using Errands = std::remove_const_t<decltype(errands)>;
  EXPECT_TRUE(dynamic_cast<Visit*>(PersistenceTypeDependentJsonSerializer.DeserializeText<Errands>(typed).at(0).get()));
  EXPECT_ANY_THROW(PersistenceTypeDependentJsonSerializer.DeserializeText<Errands>(R"([{"$type": "Theft"}])"));
}

TEST(JsonSerializers, ForgiveCaseNullsAndUnknownMembersAndKeepEveryTick) {
  const auto visit = PersistenceJsonSerializer.DeserializeText<Visit>(
      R"({"kind": 2, "Whom": null, "Why": 1, "WHEN": "2024-03-05T14:07:09.1234567Z"})");
  EXPECT_EQ(static_cast<int>(visit.kind), 2);
  EXPECT_EQ(visit.when->IsoText(), "2024-03-05T14:07:09.1234567Z");
  for (const DateTime time : {DateTime(), DateTime(0, DateTime::Kind::Utc), DateTime(2024, 3, 10), DateTime::Now()}) {
    const auto back = JsonDotNetSerializer.DeserializeText<DateTime>(JsonDotNetSerializer.Serialize(time));
    EXPECT_TRUE(back == time && back.GetKind() == time.GetKind()) << time.IsoText();
  }
}

}  // namespace
}  // namespace lumora
