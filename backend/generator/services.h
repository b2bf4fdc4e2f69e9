#pragma once

#include <string>

#include "backend/generator/model.h"

namespace lumora::backend::schema {

std::string ClientClass(const Definition& service);
std::string ClientMethods(const Definition& service);
std::string ServerClass(const Definition& service);
std::string ServerMethods(const Definition& service);

}  // namespace lumora::backend::schema
