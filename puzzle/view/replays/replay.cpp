#include "puzzle/view/replays/replay.h"

#include <stdexcept>

#include "engine/device/device.h"
#include "puzzle/level/document.h"
#include "puzzle/level/stored_forms.h"

namespace lumora {
namespace {

// Documents hold no match patterns, but a level that has some may play otherwise without them.
std::shared_ptr<puzzle::Match3Level> CopyWithPatterns(const puzzle::Match3Level& level) {
  auto copy = puzzle::CopyLevel(level);
  copy->MatchPatterns = level.MatchPatterns;
  return copy;
}

}  // namespace

std::shared_ptr<puzzle::Match3Level> Replay::LevelToPlay() const { return CopyWithPatterns(*Level); }

Json Replay::Write() const {
  Json patterns = Json::List();
  for (const puzzle::MatchPattern& pattern : Level->MatchPatterns) patterns.Add(puzzle::WritePattern(pattern));
  return Json::Object({{"Actions", puzzle::WriteActions(Actions)},
                       {"CapturedAt", CapturedAt.WireText()},
                       {"Level", puzzle::WriteLevel(*Level)},
                       {"MatchPatterns", std::move(patterns)},
                       {"Seed", Seed}});
}

Replay Replay::Read(const Json& json, std::shared_ptr<const puzzle::FeaturesManager> catalogue) {
  const auto level = puzzle::ReadLevel(json.At("Level"), std::move(catalogue));
  for (const Json& pattern : json.At("MatchPatterns").Items())
    level->MatchPatterns.push_back(puzzle::ReadPattern(pattern));
  const Json& written = json.At("CapturedAt");
  const auto time = DateTime::ParseWire(written.Text(), DateTime::Kind::Local);
  if (!time) written.Fail("expected a date and time");
  return {puzzle::ReadActions(json.At("Actions")), *time, level, json.At("Seed").Int()};
}

void ReplayRecorder::CreateNewReplay(int seed, const puzzle::Match3Level& level) {
  CurrentReplay = std::make_shared<Replay>(Replay{{}, Device::Current().LocalNow(), CopyWithPatterns(level), seed});
}

const puzzle::IAction* ReplayPlayer::NextAction() const {
  return currentStep < TotalSteps() ? CurrentReplay->Actions[currentStep].get() : nullptr;
}

bool ReplayPlayer::PlayNextAction() {
  if (!CurrentReplay) throw std::logic_error("Not initialized replay");
  if (!NextAction()) return false;
  playDelegate(CurrentReplay->Actions[currentStep++]);
  return true;
}

}  // namespace lumora
