#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Draxen::Update
{

/// "major.minor.patch". There is no invalid one: what doesn't parse gives none.
class Version
{
public:
    static constexpr std::string_view INVALID_VERSION = "0.0.0", MIN_VERSION = "0.0.1";

    static std::optional<Version> Create(std::string_view version);  // logs why there is none
    static std::optional<Version> Create(int32_t major, int32_t minor, int32_t patch);

    int32_t Major() const { return major; }
    int32_t Minor() const { return minor; }
    int32_t Patch() const { return patch; }
    bool IsValid() const { return major || minor || patch; }
    std::string ToString() const;

    /// Versions compare by this number alone, so 1.0.1000 equals 1.1.0.
    int32_t GetVersionCode() const;
    int Compare(const Version& other) const;  // -1, 0 or 1

private:
    Version(int32_t major, int32_t minor, int32_t patch) : major(major), minor(minor), patch(patch) {}

    int32_t major, minor, patch;
};

}
