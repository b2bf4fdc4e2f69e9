#pragma once
#include <memory>
#include <string>

#include "engine/draw/renderers.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "engine/widgets/image.h"
#include "framework/contracts/notifications.h"

namespace lumora {

// The photos of the player and of the friends. One that was loaded stays in memory.
class FacebookProfilePhotoManager : public ISocialProfilePhoto {
 public:
  using OnPhoto = OnSuccess<std::shared_ptr<Texture>>;

  void Inject(Injector& needs);

  bool IsSyncing() override { return false; }
  // Calls nobody back for a person who is neither.
  void GetProfilePhoto(const std::string& userId, OnPhoto onSuccess, OnFailure onFail) override;
  // Shows it in the image and the renderer, as far as they are given and still there. The renderer keeps its width. A
  // photo that cannot be loaded is only logged.
  void GetProfilePhoto(const std::string& id, Ref<Image> image, Ref<SpriteRenderer> spriteRenderer, Vec2 pivot,
                       Callback onSuccess, OnFailure onFail);
  // Anybody's, freshly loaded each time.
  void GetProfilePhotoCustomDimensions(const std::string& userId, int photoWidth, int photoHeight, OnPhoto onSuccess,
                                       OnFailure onFail);

 private:
  std::string AddressOf(const std::string& userId);
  // Null for a file that is no picture.
  void Load(const std::string& userId, OnPhoto onLoaded, OnFailure onFail);

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ISocialFriends> friends;
  std::shared_ptr<ISocialIdentity> identity;
  OrderedMap<std::string, std::shared_ptr<Texture>> profilePhotosCache;  // by the people's ids
};

}  // namespace lumora
