#pragma once
#include "sdk/core/persistence/state_loader_with_migration.h"

// Brings the two files that say who the player is from version 0 to version 1.
namespace lumora {

StateLoaderWithMigration IdentityStateLoaderWithMigration(SdkRuntime& sdk);       // the credentials
StateLoaderWithMigration LogonStrategyStateLoaderWithMigration(SdkRuntime& sdk);  // the device id

}  // namespace lumora
