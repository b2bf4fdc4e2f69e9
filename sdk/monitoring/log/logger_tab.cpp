#include "sdk/monitoring/log/logger_tab.h"

#include "base/text.h"
#include "engine/widgets/image.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {

std::string KindName(log::Level kind) {
  static constexpr const char* Names[] = {"Log", "Warning", "Error", "Exception", "Assert"};
  return Names[static_cast<size_t>(kind)];
}

std::string ForClipboard(const MonitorLog& log) {
  return '[' + KindName(log.LogType) + "] " + log.Condition + "\n[StackTrace] " + log.Stacktrace + '\n';
}

}  // namespace

void LoggerTab::Describe(Fields& fields) {
  MonitoringTab::Describe(fields);
  fields("scrollView", scrollView);
  fields("logDetailsText", logDetailsText);
  fields.Operation("OnToggleInfoLog", &LoggerTab::OnToggleInfoLog);
  fields.Operation("OnToggleWarningLog", &LoggerTab::OnToggleWarningLog);
  fields.Operation("OnToggleErrorLog", &LoggerTab::OnToggleErrorLog);
  fields.Operation("OnFilterTextChanged", &LoggerTab::OnFilterTextChanged);
  fields.Operation("CopyAllLogs", &LoggerTab::CopyAllLogs);
  fields.Operation("CopySelectedLog", &LoggerTab::CopySelectedLog);
  fields.Operation("ClearLogs", &LoggerTab::ClearLogs);
}

MonitorLogger& LoggerTab::Logger() const { return Sdk().Get<MonitorLogger>(); }

void LoggerTab::Initialize() { Logger().SetFilters({true, true, true, ""}); }

void LoggerTab::Open() {
  provider = std::make_shared<BaseInfiniteScrollDataProvider>();
  scrollView->Initialize(provider, Pool());
  Rebuild();
  following.push_back(Logger().Logged.On([this](const MonitorLog& log) {
    const bool wasOnBottom = scrollView->IsScrollOnBottom();
    AddLogToScroll(log);
    if (wasOnBottom) scrollView->ScrollToBottom();
  }));
  following.push_back(Logger().RemovedFirst.On([this] { RemoveFirst(); }));
  following.push_back(Logger().Updated.On([this] { Rebuild(); }));
}

void LoggerTab::Close() {
  following.clear();
  scrollView->Initialize(nullptr, Pool());
  MonitoringTab::Close();
}

void LoggerTab::AddLogToScroll(const MonitorLog& log) {
  provider->Add(std::make_shared<LogTextDataContainer>(*this, log, isOdd = !isOdd));
}

// Who reads further up keeps his place.
void LoggerTab::RemoveFirst() {
  if (provider->Items().empty()) return;
  if (!scrollView->IsScrollOnBottom()) scrollView->ScrollBy(-provider->Items().front()->GetHeight());
  provider->RemoveFirst();
}

void LoggerTab::Rebuild() {
  provider->Clear();
  for (const MonitorLog& log : Logger().GetFilteredLogs()) AddLogToScroll(log);
  scrollView->ScrollToBottom();
}

// --- filters

void LoggerTab::OnToggleInfoLog(bool on) {
  auto filters = Logger().GetFilters();
  filters.AllowInfoLogs = on;
  Logger().SetFilters(filters);
}
void LoggerTab::OnToggleWarningLog(bool on) {
  auto filters = Logger().GetFilters();
  filters.AllowWarningLogs = on;
  Logger().SetFilters(filters);
}
void LoggerTab::OnToggleErrorLog(bool on) {
  auto filters = Logger().GetFilters();
  filters.AllowErrorLogs = on;
  Logger().SetFilters(filters);
}
void LoggerTab::OnFilterTextChanged(std::string text) {
  auto filters = Logger().GetFilters();
  filters.FilterText = std::move(text);
  Logger().SetFilters(filters);
}

// --- one line

void LoggerTab::OnSelectLog(const MonitorLog& log) {
  selectedLog = log;
  logDetailsText->text = log.Condition + "\n\n" + log.Stacktrace;
  for (const auto& row : scrollView->ScrollItems())
    if (row) static_cast<LogTextItem&>(*row).ShowSelection();
}

void LoggerTab::CopyAllLogs() {
  std::string all;
  for (const MonitorLog& log : Logger().AllLogs()) all += ForClipboard(log);
  if (!all.empty()) Sdk().device.writeClipboard(all);
}

void LoggerTab::CopySelectedLog() {
  if (selectedLog.Id != -1) Sdk().device.writeClipboard(ForClipboard(selectedLog));
}

void LoggerTab::ClearLogs() {
  logDetailsText->text.clear();
  Logger().Clear();
}

// --- rows

BaseISPoolItem& LogTextDataContainer::CreateScrollDataItem(SceneObjectsPool& pool) {
  return *pool.GetObject<LogTextItem>();
}

void LogTextItem::Describe(Fields& fields) {
  fields("text", text);
  fields("backImage", backImage);
  fields("logTypeImage", logTypeImage);
  fields("Color1", Color1);
  fields("Color2", Color2);
  fields("SelectionColor", SelectionColor);
  fields.Operation("OnClick", &LogTextItem::OnClick);
}

void LogTextItem::Placed() {
  const log::Level kind = Shown().log.LogType;
  logTypeImage->color = kind == log::Level::Error     ? Color{0.9f, 0.1f, 0.1f}
                        : kind == log::Level::Warning ? Color{1, 0.78f, 0.1f}
                                                      : Color{0.6f, 0.6f, 0.6f};
  FitText(Shown().log.Condition);
  ShowSelection();
}

void LogTextItem::ShowSelection() {
  const bool isSelected = Shown().tab.SelectedLog().Id == Shown().log.Id;
  backImage->color = isSelected ? SelectionColor : Shown().isOdd ? Color1 : Color2;
}

void LogTextItem::OnClick() { Shown().tab.OnSelectLog(Shown().log); }

// A long text ends in "...". Only what could fit is laid out.
void LogTextItem::FitText(const std::string& whole) {
  constexpr size_t MostLetters = 200;
  constexpr int Lines = 2;
  size_t end = 0;
  for (size_t count = 0; count < MostLetters && end < whole.size(); ++count) NextLetter(whole, end);
  text->text = whole.substr(0, end);
  const auto& letters = text->Letters();
  size_t fitting = 0;
  while (fitting < letters.size() && letters[fitting].line < Lines) ++fitting;
  if (fitting == letters.size() && end == whole.size()) return;
  const size_t kept = fitting > 3 ? fitting - 3 : 0;
  text->text = whole.substr(0, kept < letters.size() ? letters[kept].index : end) + "...";
}

}  // namespace lumora
