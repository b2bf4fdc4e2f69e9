#include "ui/audio/crossfade_manager.h"

#include <algorithm>
#include <limits>

#include "base/zembla_logger.h"

namespace lumora {

using enum CrossfadeManager::State;

void CrossfadeManager::Begin(Fade& fade, std::optional<float> seconds, float usual) {
  fade = {clock.real, seconds.value_or(usual), true};
}

float CrossfadeManager::Progress(const Fade& fade) const {
  if (fade.seconds <= 0) return std::numeric_limits<float>::infinity();
  return static_cast<float>((clock.real - fade.start) / fade.seconds);
}

void CrossfadeManager::BringIn(AudioSource* source) {
  nextSource = source;
  source->volume = 0;
}

void CrossfadeManager::NextBecomesCurrent() {
  currentSource = nextSource;
  nextSource = nullptr;
}

void CrossfadeManager::FadeIn(AudioSource* source, const std::string& key, std::optional<float> seconds) {
  if (!source) return ZemblaLogger::LogError("Can't find music source for key " + key);
  if (!source->IsPlaying()) source->Play();
  lastAction = LastAction::FadeIn;
  const bool isCurrent = currentSource == source, isNext = nextSource == source;
  const auto comes = [&](State to) {
    Begin(fadeIn, seconds, settings->SwitchMusicFadeInDuration);
    state = to;
  };
  const auto changesOver = [&] {
    Begin(fadeOut, seconds, settings->SwitchMusicFadeOutDuration);
    comes(CurrentFadeOutNextFadeIn);
  };

  switch (state) {
    case NothingPlays:
      BringIn(source);
      return comes(CurrentNotSetNextFadeIn);
    case CurrentNotSetNextFadeIn:
      if (isNext) return comes(CurrentNotSetNextFadeIn);
      NextBecomesCurrent();
      nextSource = source;
      return changesOver();
    case CurrentPlaysNextNotSet:
      if (isCurrent) return;
      BringIn(source);
      return changesOver();
    case CurrentFadeOutNextFadeIn:
    case CurrentNotPlayNextFadeIn:
      if (isNext) return;
      if (isCurrent) {  // back again, from where it is
        NextBecomesCurrent();
        nextSource = source;
        return changesOver();
      }
      if (state == CurrentFadeOutNextFadeIn) {
        if (nextSource) nextSource->Stop();
      } else {
        if (currentSource) currentSource->Stop();
        NextBecomesCurrent();
      }
      BringIn(source);
      return changesOver();
    case CurrentNotPlayNextNotSet:
    case CurrentFadeOutNextNotSet:
      if (isCurrent) {
        nextSource = source;
        currentSource = nullptr;
        return comes(CurrentNotSetNextFadeIn);
      }
      BringIn(source);
      return state == CurrentNotPlayNextNotSet ? comes(CurrentNotPlayNextFadeIn) : changesOver();
  }
}

void CrossfadeManager::FadeOut(std::optional<float> seconds) {
  lastAction = LastAction::FadeOut;
  const bool nextPlays =
      state == CurrentNotSetNextFadeIn || state == CurrentFadeOutNextFadeIn || state == CurrentNotPlayNextFadeIn;
  if (nextPlays) {
    if (currentSource) currentSource->Stop();
    NextBecomesCurrent();
  }
  if (nextPlays || state == CurrentPlaysNextNotSet) state = CurrentFadeOutNextNotSet;
  Begin(fadeOut, seconds, settings->SwitchMusicFadeOutDuration);
}

void CrossfadeManager::CrossFadeUpdate() {
  bool hasEnded = false;
  if (fadeIn.isRunning) {
    const float progress = nextSource ? Progress(fadeIn) : std::numeric_limits<float>::infinity();
    if (nextSource) nextSource->volume = std::max(std::min(progress, 1.0f), nextSource->volume);
    if (progress > 1) {
      fadeIn.isRunning = false;
      hasEnded = true;
    }
  }
  if (fadeOut.isRunning) {
    const float progress = currentSource ? Progress(fadeOut) : std::numeric_limits<float>::infinity();
    if (currentSource) currentSource->volume = std::min(std::max(1 - progress, 0.0f), currentSource->volume);
    if (progress <= 1) return;
    fadeOut.isRunning = false;
    hasEnded = true;
  }
  if (hasEnded && !fadeIn.isRunning) Complete();
}

void CrossfadeManager::Complete() {
  const auto impossible = [this](const std::string& action) {
    ZemblaLogger::LogError("impossible state for " + action +
                           " complete: " + std::string(EnumNames<State>[static_cast<size_t>(state)]));
  };
  if (lastAction == LastAction::FadeOut) {
    if (state == CurrentFadeOutNextNotSet) {
      state = CurrentNotPlayNextNotSet;
    } else if (state != NothingPlays && state != CurrentNotPlayNextNotSet) {
      impossible("FadeOut");
    }
    return;
  }
  if (state == NothingPlays || state == CurrentNotPlayNextNotSet || state == CurrentFadeOutNextNotSet)
    return impossible("FadeIn");
  if (state != CurrentPlaysNextNotSet) {
    if (currentSource) currentSource->Stop();
    NextBecomesCurrent();
  }
  state = CurrentPlaysNextNotSet;
}

}  // namespace lumora
