#pragma once
#include <string>

#include "framework/contracts/services.h"
#include "framework/contracts/views.h"

namespace lumora {

struct AudioPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<AudioPlayerProfile> FullName = "Zembla.Modules.Audio.Entities.AudioPlayerProfile";

  AudioVolume MusicVolume = AudioVolume::Enabled, FXVolume = AudioVolume::Enabled;
  std::string MapMusic, MapAmbientSound;  // keys that the story chose

  void Describe(Fields& fields) override {
    fields("MusicVolume", MusicVolume);
    fields("FXVolume", FXVolume);
    fields("MapMusic", MapMusic);
    fields("MapAmbientSound", MapAmbientSound);
  }
  bool Merge(const BasePlayerProfile&) override { return false; }
};

}  // namespace lumora
