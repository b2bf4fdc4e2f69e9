// What nearly every file reads anyway. Each header here costs every file a little, so rare ones stay out.
#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <utility>
#include <variant>
#include <vector>

#ifdef LUMORA_TEST
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#endif
