/*
 * Checks which reports CrashReportFiles leaves in its folder and what stands in them. Several runs
 * of the game are played by making the object anew over the same folder, so that it must learn
 * about the earlier reports from their names. Read takes in each file it finds there, so a
 * leftover of a failed write would show as one text too many.
 */
#include "engine/device/crash_reports.h"

#include <gmock/gmock.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>

#include "base/files.h"
#include "base/log_recorder.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

using testing::AllOf;
using testing::HasSubstr;

struct ReportFiles : testing::Test {
  ~ReportFiles() override { std::filesystem::remove_all(folder); }
  // Their texts, the oldest first.
  std::vector<std::string> Read() const {
    std::vector<std::filesystem::path> paths;
    for (const auto& file : std::filesystem::directory_iterator(folder)) paths.push_back(file.path());
    std::ranges::sort(paths);
    std::vector<std::string> texts;
    for (const auto& path : paths) texts.push_back(*ReadFile(path));
    return texts;
  }
  // The process id keeps test programs that run at the same time out of each other's folders.
  const std::filesystem::path folder =
      std::filesystem::path(testing::TempDir()) / ("lumora_crash_reports_test" + std::to_string(getpid()));
};

TEST_F(ReportFiles, TellTheErrorWhatCameBeforeItAndThePlayer) {
  CrashReportFiles reports(folder);
  reports.Log("arg 0: \"Crystal\"");
  reports.Report("No item {0}");
  reports.SetKey("KPlatformId", "0f8fad5b");
  reports.Log("Scene Region01Scene");
  reports.Report("Lost");
  // The same error behind the same last line has the same fingerprint, so these add nothing.
  for (int i = 0; i < 1000; ++i) reports.Report("Lost");
  EXPECT_THAT(Read(), testing::ElementsAre(
                          AllOf(HasSubstr("KPlatformId: 0f8fad5b\n"), HasSubstr("\n\nNo item {0}\n\n"),
                                HasSubstr("\narg 0: \"Crystal\"\n")),
                          AllOf(HasSubstr("KPlatformId: 0f8fad5b\n"), HasSubstr("Lost"), HasSubstr("Crystal"))));
}

// Three runs make 120 reports, each of a kind of its own, so the oldest go first. The first 70 are
// gone: 40 of run 0 and 30 of run 1, which leaves "1 failed at 30" in front. Each long line is cut
// to 8 KiB and four of them are kept, 32768 bytes, so a report stays below 40000.
TEST_F(ReportFiles, StayFewAndSmallOverManyRuns) {
  for (int run = 0; run < 3; ++run) {
    CrashReportFiles reports(folder);
    for (int i = 0; i < 40; ++i) {
      reports.Log(std::string(100'000, 'x'));
      reports.Report(std::to_string(run) + " failed at " + std::to_string(i));
    }
  }
  const auto texts = Read();
  ASSERT_EQ(texts.size(), CrashReportFiles::MostReports);
  EXPECT_THAT(texts.front(), HasSubstr("1 failed at 30"));
  EXPECT_THAT(texts.back(), HasSubstr("2 failed at 39"));
  EXPECT_LT(texts.back().size(), 40'000u);
}

TEST_F(ReportFiles, AreNotDisplacedByOneErrorWithEverNewValues) {
  CrashReportFiles reports(folder);
  reports.Report("The first");
  for (int i = 0; i < 1000; ++i) {
    // A new last line gives each report another fingerprint, so here only the limit for one kind
    // holds them back.
    reports.Log("arg 0: \"" + std::to_string(i) + '"');
    reports.Report("Late by {0}");
  }
  EXPECT_THAT(Read(), testing::SizeIs(1 + CrashReportFiles::MostOfAKind));
  EXPECT_THAT(Read().front(), HasSubstr("The first"));
}

TEST_F(ReportFiles, OfAnErrorInEachRunDoNotDisplaceWhatCameOnce) {
  for (int run = 0; run < 30; ++run) {
    CrashReportFiles reports(folder);
    if (run < 3) reports.Report("Only in run " + std::to_string(run));
    for (int i = 0; i < 5; ++i) {
      reports.Log("arg 0: \"" + std::to_string(run * 100 + i) + '"');
      reports.Report("As always {0}");
    }
  }
  // The common error comes 150 times and the others once each. Room is made among the common ones
  // alone, so 47 of them stay beside the three, which are older and therefore stand first.
  const auto texts = Read();
  ASSERT_EQ(texts.size(), CrashReportFiles::MostReports);
  for (int run = 0; run < 3; ++run) EXPECT_THAT(texts[run], HasSubstr("Only in run " + std::to_string(run)));
  EXPECT_THAT(texts.back(), HasSubstr("arg 0: \"2904\""));
}

TEST_F(ReportFiles, AFullDiskKeepsWhatItHasAndNothingUnfinished) {
  CrashReportFiles reports(folder);
  reports.Log(std::string(3000, 'x'));
  reports.Report("In time");
  rlimit before{};
  getrlimit(RLIMIT_FSIZE, &before);
  // A write beyond the size limit would otherwise end the program by this signal. Ignored, it lets
  // the write fail, much as on a full disk.
  const auto ignored = std::signal(SIGXFSZ, SIG_IGN);
  // The 3000 bytes of log bring every report above this limit. The hard limit stays as it was, so
  // that the soft one can be raised again.
  const rlimit full{1000, before.rlim_max};
  setrlimit(RLIMIT_FSIZE, &full);
  for (int i = 0; i < 100; ++i) reports.Report("Too late " + std::to_string(i));
  // This wants to write the first report again with the key in front, which fails, too. The old
  // text must survive that.
  reports.SetKey("KPlatformId", "0f8fad5b");
  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, ignored);
  EXPECT_THAT(Read(), testing::ElementsAre(HasSubstr("In time")));
}

TEST_F(ReportFiles, LeaveTheLastMegabyteToTheProgress) {
  float megabytes = 0.9f;
  CrashReportFiles reports(folder, [&](auto&) { return megabytes; });
  reports.Report("No room to save");
  megabytes = 1.1f;
  reports.Report("Lost");
  EXPECT_THAT(Read(), testing::ElementsAre(HasSubstr("Lost")));
}

TEST_F(ReportFiles, ThatCannotBeWrittenCauseNoError) {
  // A file stands where the folder should be, so nothing can be made below it.
  WriteFile(folder, "no folder");
  const log::Recorder recorder;
  World world;
  CrashReportFiles reports(folder);
  std::optional<bool> available;
  reports.Start(world, [&](bool answer) { available = answer; });
  // The optional is still empty here, as the answer was only posted. After the step it holds
  // false.
  EXPECT_FALSE(available);
  reports.Log("line");
  reports.Report("error");
  reports.SetKey("KPlatformId", "0f8fad5b");
  world.Step(0.02);
  EXPECT_EQ(available, false);
  EXPECT_EQ(recorder.Text(), "");
}

}  // namespace
}  // namespace lumora
