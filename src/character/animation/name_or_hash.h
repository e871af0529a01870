#pragma once

#include "core/names.h"
#include "host/animation/name_hash.h"

#include <concepts>

namespace DZ::Animations
{

/// A state or parameter as a caller gives it. Callers that run in every frame pass the hash.
struct NameOrHash {
    NameOrHash(int hash) : hash(hash) {}
    NameOrHash(const std::convertible_to<std::string_view> auto& text) : name(text), hash(NameHash(name)) {}

    std::string_view name;  // for messages; empty when only the hash is known
    int hash;
};

}
