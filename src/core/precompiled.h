#pragma once

// What nearly every source includes anyway: it is parsed once.
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"  // std::stable_sort of libstdc++ 12 calls a deprecated helper
#include <algorithm>
#pragma GCC diagnostic pop
#include <cmath>
#include <cstdint>
#include <cstring>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "host/object/describe.h"
#include "host/scene/component.h"
