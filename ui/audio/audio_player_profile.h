#pragma once
#include <string>

#include "framework/contracts/services.h"
#include "framework/contracts/views.h"
#include "sdk/session/profile/player_profile.h"

namespace lumora {

struct AudioPlayerProfile : ProfilePartOf<ProfileLine::Story> {
  static constexpr NameOf<AudioPlayerProfile> FullName = "Zembla.Modules.Audio.Entities.AudioPlayerProfile";

  AudioVolume MusicVolume = AudioVolume::Enabled, FXVolume = AudioVolume::Enabled;
  std::string MapMusic, MapAmbientSound;  // keys that the story chose

  void Describe(Fields& fields) override {
    fields("MusicVolume", MusicVolume, {CofferDontSave});
    fields("FXVolume", FXVolume, {CofferDontSave});
    fields("MapMusic", MapMusic);
    fields("MapAmbientSound", MapAmbientSound);
  }
};

}  // namespace lumora
