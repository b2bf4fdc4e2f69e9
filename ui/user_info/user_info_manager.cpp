/*
 * Answers from the sdk each time and keeps nothing itself: the primary id is QVApi's user id, the
 * lists of identifiers come from QVLinker.
 */
#include "ui/user_info/user_info_manager.h"

#include "sdk/session/login/qv_linker.h"
#include "sdk/whole/qv_api.h"

namespace lumora {

Guid UserInfoManager::GetPrimaryId() { return QVApi::UserId(); }
std::vector<std::string> UserInfoManager::GetPrimaryIds() { return QVLinker::GetPrimaryIdentifiers(); }
std::vector<std::string> UserInfoManager::GetFacebook() { return QVLinker::GetFacebookIdentifiers(); }
std::vector<std::string> UserInfoManager::GetIos() { return QVLinker::GetIosIdentifiers(); }
std::vector<std::string> UserInfoManager::GetAndroid() { return QVLinker::GetAndroidIdentifiers(); }

}  // namespace lumora
