#pragma once
#include <memory>
#include <optional>
#include <string>

#include "engine/sound/media.h"
#include "engine/time/routine.h"
#include "ui/audio/sound_container.h"

namespace lumora {

// Plays one track at a time, and lets them change over softly. Runs on real time: tracks change while the game pauses,
// too. The track that fades in is called the next one until it has the stage for itself.
class CrossfadeManager {
 public:
  enum class State {
    NothingPlays,
    CurrentNotSetNextFadeIn,
    CurrentPlaysNextNotSet,
    CurrentFadeOutNextFadeIn,
    CurrentNotPlayNextNotSet,  // the current one is silent
    CurrentFadeOutNextNotSet,
    CurrentNotPlayNextFadeIn
  };

  CrossfadeManager(const Clock& clock, std::shared_ptr<SoundTransitionSettings> settings)
      : clock(clock), settings(std::move(settings)) {}

  void FadeIn(AudioSource* source, const std::string& key, std::optional<float> seconds);
  void FadeOut(std::optional<float> seconds);
  void CrossFadeUpdate();  // once a frame

  bool IsFadingOutCurrentSound() const { return fadeOut.isRunning; }
  State CurrentState() const { return state; }

 private:
  enum class LastAction { FadeIn, FadeOut };
  struct Fade {
    double start = 0;
    float seconds = 0;
    bool isRunning = false;
  };
  void Begin(Fade& fade, std::optional<float> seconds, float usual);
  float Progress(const Fade& fade) const;  // beyond 1 when it is over
  void BringIn(AudioSource* source);       // from silence
  void NextBecomesCurrent();
  void Complete();

  const Clock& clock;
  std::shared_ptr<SoundTransitionSettings> settings;
  Ref<AudioSource> nextSource, currentSource;
  Fade fadeIn, fadeOut;
  State state = State::NothingPlays;
  LastAction lastAction = LastAction::FadeIn;
};
template <>
inline constexpr std::string_view EnumNames<CrossfadeManager::State>[] = {"NothingPlays",
                                                                          "CurrentNotSetNextFadeIn",
                                                                          "CurrentPlaysNextNotSet",
                                                                          "CurrentFadeOutNextFadeIn",
                                                                          "CurrentNotPlayNextNotSet",
                                                                          "CurrentFadeOutNextNotSet",
                                                                          "CurrentNotPlayNextFadeIn"};

}  // namespace lumora
