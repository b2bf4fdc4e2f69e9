/*
 * Turns errors into text files and decides which of them stay. Log and SetKey gather what a report
 * will show; Report sifts out repeats, writes the file and has MakeRoom delete until the limit
 * holds. The list of reports mirrors the folder: the constructor fills it from the file names,
 * which carry number and kind from run to run. One mutex guards keys, lines and reports, since
 * calls come from several threads.
 */
#include "engine/device/crash_reports.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <ranges>

#include "base/files.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

std::string_view Shortened(std::string_view text) {
  if (text.size() <= CrashReportFiles::MostLineBytes) return text;
  // In UTF-8 the bytes 10xxxxxx continue a letter. Stepping back to a byte that begins one leaves
  // the text up to three bytes shorter in valid UTF-8.
  size_t end = CrashReportFiles::MostLineBytes;
  while (end > 0 && (text[end] & 0xC0) == 0x80) --end;  // not within a letter
  return text.substr(0, end);
}

// Cut to 32 bits, so that it fits the eight hexadecimal digits of the file name, from which KindIn
// reads it in a later run.
uint32_t KindOf(std::string_view error) { return static_cast<uint32_t>(std::hash<std::string_view>()(error)); }

std::string TextOfKind(uint32_t kind) {
  char text[9];
  std::snprintf(text, sizeof text, "%08x", kind);
  return text;
}
uint32_t KindIn(const std::filesystem::path& report) {
  const std::string name = report.stem().string();
  return static_cast<uint32_t>(std::strtoul(name.c_str() + name.rfind(' ') + 1, nullptr, 16));
}

}  // namespace

void CrashReports::Start(World& world, std::function<void(bool)> done) {
  world.Post([done = std::move(done)] { done(false); });
}

CrashReportFiles::CrashReportFiles(std::filesystem::path place, FreeRoom freeMegabytes)
    : folder(std::move(place)), freeMegabytes(std::move(freeMegabytes)) {
  std::error_code error;
  for (std::filesystem::directory_iterator file(folder, error), end; file != end; file.increment(error))
    if (file->path().extension() == ".txt") reports.push_back({file->path(), KindIn(file->path())});
  // The zeros before the numbers make the order of the names that of the numbers: "000009" stands
  // before "000010". The last name then holds the highest number, where atoi stops at the space.
  std::ranges::sort(reports, {}, &Made::path);  // the numbers that their names begin with
  if (!reports.empty()) lastNumber = std::atoi(reports.back().path.filename().c_str());
}

void CrashReportFiles::Start(World& world, std::function<void(bool)> done) {
  std::error_code error;
  std::filesystem::create_directories(folder, error);
  // Without the ending ".txt" it would not be taken for a report if it were left behind.
  const std::filesystem::path attempt = folder / "attempt";
  const std::lock_guard lock(mutex);
  const bool available = WriteFile(attempt, "");
  RemoveFile(attempt);
  world.Post([done = std::move(done), available] { done(available); });
}

void CrashReportFiles::SetKey(std::string_view name, std::string_view text) {
  const std::lock_guard lock(mutex);
  const std::string key = std::string(name) + ": " + std::string(text) + '\n';
  keys += key;
  for (const Made& report : reports)
    if (report.fingerprint != 0)
      if (const auto written = ReadFile(report.path)) WriteFile(report.path, key + *written);
}

void CrashReportFiles::Log(std::string_view line) {
  const std::lock_guard lock(mutex);
  lines.emplace_back(Shortened(line));
  logBytes += lines.back().size();
  // A line has at most 8 KiB, so four of full length fit into the 32 KiB, and the fifth pushes out
  // the first. The newest line always stays.
  while (logBytes > MostLogBytes) {
    logBytes -= lines.front().size();
    lines.pop_front();
  }
}

void CrashReportFiles::Report(std::string_view error) {
  if (freeMegabytes(folder) < 1) return;
  const std::lock_guard lock(mutex);
  const std::string lastLine = lines.empty() ? "" : lines.back();
  const uint32_t kind = KindOf(error);
  const auto isOfRun = [kind](const Made& report) { return report.fingerprint != 0 && report.kind == kind; };
  // The lowest bit is set because 0 marks the reports of earlier runs. These take no part in
  // either of the two checks below.
  const size_t fingerprint = std::hash<std::string>()(std::string(error) + '\n' + lastLine) | 1;
  if (std::ranges::count(reports, fingerprint, &Made::fingerprint) ||
      std::ranges::count_if(reports, isOfRun) >= MostOfAKind)
    return;

  const Device& device = Device::Current();
  const DateTime now = device.utcNow();
  std::string text = keys + "Time: " + now.IsoText() + "\nGame: " + device.productName + ' ' + device.version + " on " +
                     device.model + ", " + device.operatingSystem + "\n\n" + std::string(Shortened(error)) +
                     "\n\nThe log until then, the last line first:\n";
  for (const std::string& line : std::views::reverse(lines)) text += '\n' + line + '\n';

  std::error_code refused;
  std::filesystem::create_directories(folder, refused);
  const std::string number = std::to_string(++lastNumber);
  // Numbers are filled up to six digits, 42 to "000042". The min keeps the subtraction from
  // wrapping around when a number has more than six.
  const std::string name = std::string(6 - std::min<size_t>(number.size(), 6), '0') + number + ' ' +
                           now.Text("yyyy-MM-dd HH-mm-ss ") + TextOfKind(kind) + ".txt";
  // A report that could not be written is not remembered, so the same error may try again later.
  if (!WriteFile(folder / name, text)) return;
  reports.push_back({folder / name, kind, fingerprint});
  while (reports.size() > MostReports) MakeRoom();
}

void CrashReportFiles::MakeRoom() {
  std::map<uint32_t, int> counts;
  for (const Made& report : reports) ++counts[report.kind];
  // Of equal counts max_element takes the first, and the oldest stand first. With the kinds A, B,
  // B, A, B the first B goes; if each kind is there once, the oldest report goes.
  const auto oldest = std::ranges::max_element(reports, {}, [&](const Made& report) { return counts[report.kind]; });
  RemoveFile(oldest->path);
  reports.erase(oldest);
}

}  // namespace lumora
