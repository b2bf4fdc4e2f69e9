// The C++ that is written from the schema.
#pragma once

#include <string>
#include <string_view>

#include "backend/generator/model.h"

namespace lumora::backend::schema {

std::string PackageHeader(const Package& package);  // types, clients and push handlers
std::string PackageSource(const Package& package);
std::string PackageServerHeader(const Package& package);  // servers and push clients; empty when there are none
std::string PackageServerSource(const Package& package);
std::string MixinsSource(const Packages& packages);    // which records include which mixin
std::string AllTypesSource(const Packages& packages);  // every type and method, for tests

// One JSON object a line for each definition, to compare with other descriptions of the interface.
std::string List(const Packages& packages);

}  // namespace lumora::backend::schema
