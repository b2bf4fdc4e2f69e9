#pragma once

namespace lumora {

class Assets;
class Json;

// Compares the items of the SDK's settings with the pictures that there are, and with the list that the backend counts.
// Throws a JsonError for the first mistake, at its place in the settings.
void CheckItems(const Json& settings, const Json& backendItems, Assets& assets);

}  // namespace lumora
