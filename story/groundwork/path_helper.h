#pragma once
#include <filesystem>
#include <string>
#include <string_view>

// The names of the story's files and folders. Those below "Assets" are an editor's; its data folder is that of the
// built content.
namespace lumora::PathHelper {

using Name = std::string_view;

// --- what is stored; "{0}" stands for a story's id
inline constexpr Name DATA_FILE_EXTENSION = ".txt", TXT_FILE_EXTENSION = ".txt", ASSET_FILE_EXTENSION = ".asset";
inline constexpr Name SERIALIZED_DATA_FOLDER_NAME = "SerializedData", STORY_FOLDER_NAME = "Story";
inline constexpr Name BUNDLE_OBJECT_DATA_FILE_NAME = "BundleObjectData",
                      BUNDLE_GROUP_DATA_FILE_NAME = "BundleGroupData";
inline constexpr Name DEFAULT_GROUP_DATA_FILE_NAME = "DefaultGroupData",
                      DEFAULT_OBJECT_DATA_FILE_NAME = "DefaultObjectData",
                      DEFAULT_GROUP_PROGRESS_FILE_NAME = "DefaultGroupProgress",
                      DEFAULT_OBJECT_PROGRESS_FILE_NAME = "DefaultObjectProgress",
                      CURRENT_GROUP_PROGRESS_FILE_NAME = "CurrentGroupProgress",
                      CURRENT_OBJECT_PROGRESS_FILE_NAME = "CurrentObjectProgress";
inline constexpr Name STORY_COMPLETED_MISSIONS_NAME = "StoryCompletedMissions{0}",
                      STORY_AVAILABLE_MISSIONS_NAME = "StoryAvailableMissions{0}",
                      STORY_CURRENT_NPCS_NAME = "StoryCurrentNpcs{0}",
                      STORY_INTERACTED_BEHAVIORS = "StoryInteractedBehaviors{0}",
                      STORY_UNLOCKED_STORIES = "UnlockedStories";

// --- among the built-in resources
inline constexpr Name CONFIGS_FOLDER_NAME = "Configs", GAME_CONFIG_FILE_NAME = "GameConfig",
                      RESOURCE_PATH = "Configs/GameConfig",
                      GAME_CONFIG_FULL_FILE_NAME = "Configs/GameConfig/GameConfig";

// --- bundles
inline constexpr Name ASSET_BUNDLES_FOLDER_NAME = "AssetBundles", OLD_BUNDLES_FOLDER_NAME = "OldAssetBundles",
                      ASSET_BUNDLE_FOLDER = "story-builder", ASSET_BUNDLE_SPRITES_FOLDER_NAME = "sprites",
                      ASSET_BUNDLE_CHARACTERS_FOLDER_NAME = "characters", ASSET_BUNDLE_GROUPS_FOLDER_NAME = "groups",
                      SPRITE_ASSET_BUNDLE_FOLDER = "story-builder/sprites",
                      CHARACTERS_ASSET_BUNDLE_FOLDER = "story-builder/characters",
                      GROUPS_ASSET_BUNDLE_FOLDER = "story-builder/groups";
inline constexpr Name STREAMING_ASSETS_FOLDER_NAME = "StreamingAssets", BUNDLE_FOLDER_NAME = "bundles",
                      BUNDLE_BUILD_ROOT_PATH = "Assets/StreamingAssets/bundles",
                      STORY_BUILDER_BUNDLES_FOLDER_RELATIVE_PATH = "Assets/VarovUvazede/AssetBundles";

// --- an editor's project
inline constexpr Name ASSETS_FOLDER_NAME = "Assets", RESOURCES_FOLDER_NAME = "Resources",
                      GENERATED_FOLDER_NAME = "VarovUvazedeGenerated", GENERATED_SPRITES_FOLDER_NAME = "Sprites",
                      GENERATED_GROUPS_FOLDER_NAME = "Groups",
                      STORY_BUILDER_GENERATED_FOLDER_RELATIVE_PATH = "Assets/VarovUvazedeGenerated",
                      STORY_BUILDER_GENERATED_SPRITES_FOLDER_RELATIVE_PATH = "Assets/VarovUvazedeGenerated/Sprites",
                      STORY_BUILDER_GENERATED_GROUPS_FOLDER_RELATIVE_PATH = "Assets/VarovUvazedeGenerated/Groups";
#define LUMORA_MODULES_FOLDER "Assets/qv-zembla/Assets/Modules"
#define LUMORA_STORY_FOLDER LUMORA_MODULES_FOLDER "/VarovUvazede"
inline constexpr Name STORY_BUILDER_FOLDER_RELATIVE_PATH = LUMORA_STORY_FOLDER,
                      STORY_BUILDER_RESOURCE_FOLDER_RELATIVE_PATH = LUMORA_STORY_FOLDER "/Resources",
                      STORY_BUILDER_CONFIGS_FOLDER_RELATIVE_PATH = LUMORA_STORY_FOLDER "/Resources/Configs",
                      STORY_BUILDER_SERIALIZED_DATA_FOLDER_RELATIVE_PATH =
                          LUMORA_STORY_FOLDER "/Resources/Configs/SerializedData",
                      FOLDER_PATH = LUMORA_STORY_FOLDER "/Resources/Configs/GameConfig",
                      UI_COMMANDS_FOLDER = LUMORA_STORY_FOLDER "/Resources/UI/Commands",
                      OPEN_MISSIONS_COMMAND_PATH = LUMORA_STORY_FOLDER "/Resources/UI/Commands/OpenMissions.asset",
                      STORY_BUILDER_START_SCENE_FROM_BUNDLE_PATH = LUMORA_STORY_FOLDER "/Scenes/StartScene.json",
                      COPY_ASSETS_FOLDER = LUMORA_STORY_FOLDER "/Editor/CopyFolder",
                      FULL_LIBRARY_PATH = LUMORA_STORY_FOLDER "/Library",
                      NPC_FOLDER_PATH = LUMORA_STORY_FOLDER "/Library/Templates/Npcs",
                      BEHAVIOR_FOLDER_PATH = LUMORA_STORY_FOLDER "/Library/Config/BehaviorsConfig",
                      STORY_CONFIG_FULL_PATH = LUMORA_STORY_FOLDER "/Library/Config/StoryConfig",
                      MISSION_REWARDS_RELATIVE_PATH = LUMORA_MODULES_FOLDER "/Rewards",
                      MISSION_REWARDS_REWARDS_UX_CANVAS_FLOW =
                          LUMORA_MODULES_FOLDER "/Rewards/Graphs/Resources/RewardsUX.asset";
#undef LUMORA_STORY_FOLDER
#undef LUMORA_MODULES_FOLDER

// What follows the pattern, without a leading "/"; the whole path when that is not in it.
std::string CleanPathByPattern(std::string_view path, std::string_view pattern);
std::string CleanPathFromDataPath(std::string fullPath);  // "Assets" in place of the data folder
inline std::string AddAssetsExtension(std::string name) { return name.append(ASSET_FILE_EXTENSION); }
std::filesystem::path GetBundleFolderRelativePath(std::string_view bundle);
std::filesystem::path GetBundleFolderAbsolutePath(std::string_view bundle);

}  // namespace lumora::PathHelper
