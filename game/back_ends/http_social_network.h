#pragma once
#include <memory>
#include <string>

#include "engine/device/social_network.h"

namespace lumora {

class World;

// The small social network of the local backend, whose address is given; empty: there is none. The device's store keeps
// the key to its account there, and the login.
std::shared_ptr<SocialNetwork> ConnectSocialNetwork(World& world, const std::string& backend);

}  // namespace lumora
