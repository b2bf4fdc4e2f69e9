#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"
#include "engine/draw/renderers.h"
#include "engine/rigs/rig.h"

namespace lumora {

class RigRenderer;

// One animation as it plays on a track. Whoever holds it may change its values at any time; the next picture shows it.
struct RigEntry {
  std::string animation;
  float duration = 0;  // seconds
  bool loops = false;
  float delay = 0;      // seconds until it begins; counts down to 0, and moves nothing until then
  float time = 0;       // where it stands, from 0 to its duration; without a loop it rests at either end
  float timeScale = 1;  // below 0: backwards
  float alpha = 1;      // how far it overrules the rest pose and lower tracks

  // Each time that it arrives at its end going forward, within the player's update. Never with a loop, and never once
  // it was replaced or cleared. The handler may play, clear and destroy.
  Event<RigEntry&> completed;

 private:
  friend class RigPlayer;
  bool Advance(float seconds);  // true when it has just completed
  bool atEnd = false;
};

// Plays the animations of a rig on numbered tracks, higher ones over lower ones, in game time:
//
//   Keep(door.Play(0, "open")->completed.On([this](RigEntry&) { LetIn(); }));
//
// What no track moves is at rest. When the last track is cleared, the picture stays as it is.
class RigPlayer final : public Component {
 public:
  std::string skin;       // what it lacks is taken from the default one
  std::string animation;  // plays on track 0 from the start, unless another does by then
  bool loop = false;      // of that one

  const std::shared_ptr<Rig>& GetRig() const { return rig; }
  void SetRig(std::shared_ptr<Rig> rig);  // another one begins at rest and without tracks

  // Takes the place of what the track played. A name that the rig lacks is logged and lasts no time, so nobody waits
  // for ever.
  std::shared_ptr<RigEntry> Play(int track, const std::string& name, bool loops = false);
  std::shared_ptr<RigEntry> Current(int track) const;  // null when it is clear; one that has completed is still there
  void ClearTrack(int track);
  void ClearTracks();

  const RigPose& Pose() const;  // now
  RigRenderer& GetRenderer();   // of its object; added when there is none

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;
  void Start() override;
  void Update() override;

 private:
  std::shared_ptr<Rig> rig;
  std::map<int, std::shared_ptr<RigEntry>> tracks;
  mutable RigPose pose;
  bool holdsPose = false;  // of tracks that were cleared
};

// Shows the player of its object. Switched off, it hides the rig, which plays on.
class RigRenderer final : public Renderer {
 public:
  Color color;
  OrderedMap<std::string, std::shared_ptr<Material>>
      slotMaterials;  // before the attachment's, which is before the renderer's

  void Describe(Fields& fields) override;
  void Draw(DrawList& list) override;
  Rect Bounds() const override;

 private:
  struct Shown {
    const std::string& slot;
    std::shared_ptr<RigAttachment> attachment;
    Matrix matrix;  // from the attachment to the world
    Color color;
  };
  std::vector<Shown> Arranged() const;
};

}  // namespace lumora
