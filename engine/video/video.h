#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/asset.h"
#include "engine/objects/object.h"

namespace lumora {

class Texture;

// A silent film: Theora in an Ogg file, "NAME.ogv". It stays packed, and each player unpacks its own pictures.
class VideoClip final : public Asset {
 public:
  // Throws std::runtime_error that says what is wrong with the file.
  static std::shared_ptr<VideoClip> Decode(std::string_view file);

  int Width() const { return width; }
  int Height() const { return height; }
  double Seconds() const { return static_cast<double>(frames.size()) / frameRate; }

 private:
  friend class VideoPlayer;
  struct Decoder;

  int width = 0, height = 0;
  double frameRate = 1;
  std::vector<std::string> headers, frames;
};

// Plays a clip into a texture, from its lower left corner; what the texture has no room for is left out. It keeps to
// real time, whatever the game's clock does.
class VideoPlayer final : public Component {
 public:
  VideoPlayer();
  ~VideoPlayer() override;

  std::shared_ptr<VideoClip> clip;
  std::shared_ptr<Texture> targetTexture;
  bool isLooping = true, playsOnEnable = true;

  void Play();  // from the beginning
  void Stop();
  bool IsPlaying() const { return decoder != nullptr; }

  void Describe(Fields& fields) override;
  void Enabled() override;
  void Disabled() override { Stop(); }
  void Update() override;

 private:
  void ShowAt(double seconds);

  std::unique_ptr<VideoClip::Decoder> decoder;
  double time = 0;
};

}  // namespace lumora
