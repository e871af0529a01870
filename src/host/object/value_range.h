#pragma once

#include "host/object/type.h"

#include <stdexcept>
#include <string>

namespace host
{

/// An attribute for an enumeration whose values index tables: scripts and content can't pass a number outside of it.
/// Enumerations without it take any number, as flags and values between the named ones need.
struct ValueRange {
    int64_t first, last;

    /// Throws `std::invalid_argument`. `enumeration` is null for a plain integer.
    static void Check(const Type* enumeration, int64_t value)
    {
        const ValueRange* range = enumeration ? enumeration->Attribute<ValueRange>() : nullptr;
        if (range && (value < range->first || value > range->last))
            throw std::invalid_argument(std::to_string(value) + " is no " + std::string(enumeration->name));
    }
};

}
