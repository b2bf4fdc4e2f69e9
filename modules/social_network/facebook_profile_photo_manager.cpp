/*
 * Gets profile photos as textures, either from the address stored with a friend or the player or,
 * for a chosen size, straight from the network. Both GetProfilePhoto methods go through Load,
 * which looks in the cache, then asks AddressOf and downloads. Load passes on a null texture when
 * the picture can't be decoded, and its callers turn that into onFail. AddressOf finds only people
 * whom the friends and identity services have already loaded.
 */
#include "modules/social_network/facebook_profile_photo_manager.h"

#include "base/log.h"
#include "engine/device/device.h"
#include "engine/draw/texture.h"
#include "modules/social_network/facebook_entities.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {
namespace {

// Turns a decoding error into null, so that a broken picture doesn't throw out of the handler of
// an answer.
std::shared_ptr<Texture> ReadPhoto(const std::string& file) {
  try {
    return Texture::Decode(file);
  } catch (const std::exception& error) {
    log::Warning("FB photo error: " + std::string(error.what()));
    return nullptr;
  }
}

}  // namespace

void FacebookProfilePhotoManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(friends);
  needs(identity);
}

std::string FacebookProfilePhotoManager::AddressOf(const std::string& userId) {
  const auto personOf = [](const Identity& person) { return dynamic_cast<FacebookIdentityDataEntity*>(person.get()); };
  // Friends are looked up first, then the player. An id that belongs to neither gives an empty
  // address.
  if (const Identity* known = friends->FriendsList().Find(userId)) return personOf(*known)->ProfilePhotoUrl;
  const Identity player = identity->UserIdentity();
  return player && personOf(player)->FacebookId == userId ? personOf(player)->ProfilePhotoUrl : "";
}

void FacebookProfilePhotoManager::Load(const std::string& userId, OnPhoto onLoaded, OnFailure onFail) {
  // An entry can outlast its texture; one that is no longer alive is downloaded again and
  // replaced.
  if (const auto* cached = profilePhotosCache.Find(userId); cached && (*cached)->IsAlive()) {
    // A copy, so that the texture stays valid even if the callback changes the cache entry.
    const std::shared_ptr<Texture> photo = *cached;
    Call(onLoaded, photo);
    return signalBus->Fire(OnSocialProfilePhotoLoaded{});
  }
  const std::string address = AddressOf(userId);
  // The empty address of an unknown id ends here too.
  if (!address.starts_with("http")) return;  // not a file of this machine
  Download(SdkRuntime::Required().world, address, [=, this](const WebAnswer& answer) {
    if (!answer.error.empty()) {
      log::Warning("FB photo error: " + answer.error);
      return Call(onFail, std::runtime_error(answer.error));
    }
    const std::shared_ptr<Texture> photo = ReadPhoto(answer.body);
    // An unreadable photo isn't cached, so the next call tries the download again.
    if (photo) profilePhotosCache[userId] = photo;
    Call(onLoaded, photo);
    if (photo) signalBus->Fire(OnSocialProfilePhotoLoaded{});
  });
}

void FacebookProfilePhotoManager::GetProfilePhoto(const std::string& userId, OnPhoto onSuccess, OnFailure onFail) {
  const auto loaded = [=](const std::shared_ptr<Texture>& photo) {
    photo ? Call(onSuccess, photo) : Call(onFail, std::runtime_error("Downloaded profile photo is null"));
  };
  Load(userId, loaded, onFail);
}

void FacebookProfilePhotoManager::GetProfilePhoto(const std::string& id, Ref<Image> image,
                                                  Ref<SpriteRenderer> spriteRenderer, Vec2 pivot, Callback onSuccess,
                                                  OnFailure onFail) {
  const auto show = [=](const std::shared_ptr<Texture>& photo) {
    if (!photo) return Call(onFail, std::runtime_error("Downloaded profile photo is null"));
    // The targets are tested when the photo arrives and not at the call; either one may be empty.
    if (image) image->overrideSprite = std::make_shared<Sprite>(photo);
    if (spriteRenderer) {
      const auto shown = std::make_shared<Sprite>(photo, Rect(), pivot);
      const std::shared_ptr<Sprite> before = spriteRenderer->sprite;
      // Keeps the width on screen: if the old sprite is 2 units wide and the photo 100 pixels, 50
      // pixels per unit make the new one 2 units wide again. A width of 0 is left out, as it can't
      // be a divisor.
      if (before && before->Size().x > 0) shown->pixelsPerUnit = photo->Width() / before->Size().x;
      spriteRenderer->sprite = shown;
    }
    Call(onSuccess);
  };
  Load(id, show, [](const std::exception& error) { log::Exception(error); });
}

// Bypasses the cache in both directions, since that holds one photo per user whatever its size,
// and fires no signal.
void FacebookProfilePhotoManager::GetProfilePhotoCustomDimensions(const std::string& userId, int photoWidth,
                                                                  int photoHeight, OnPhoto onSuccess,
                                                                  OnFailure onFail) {
  const std::string path =
      '/' + userId + "/picture?height=" + std::to_string(photoHeight) + "&width=" + std::to_string(photoWidth);
  Device::Current().socialNetwork->Request(path, SocialNetwork::Method::Get, [=](const SocialAnswer& answer) {
    if (!answer.error.empty())
      return Call(onFail, std::runtime_error("Profile photo download failed: " + answer.error));
    // The raw answer is decoded as the picture itself here, not read as JSON.
    const std::shared_ptr<Texture> photo = ReadPhoto(answer.raw);
    photo ? Call(onSuccess, photo) : Call(onFail, std::runtime_error("Profile photo result is null"));
  });
}

}  // namespace lumora
