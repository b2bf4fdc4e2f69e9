#pragma once

#include <string>

#include "backend/generator/model.h"

namespace lumora::backend::schema {

std::string ClientClass(const Definition& service);
std::string ClientMethods(const Definition& service);
std::string ServerClass(const Definition& service);
std::string ServerMethods(const Definition& service);
std::string CallRows(const Definition& service);  // for the list of all calls

}  // namespace lumora::backend::schema
