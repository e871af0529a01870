#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Draxen::Update
{

/// "major.minor.patch". A text that doesn't parse gives none.
class Version
{
public:
    static constexpr std::string_view INVALID_VERSION = "0.0.0", MIN_VERSION = "0.0.1";

    /// The kind of update that leads to a newer version.
    enum class VersionState { Latest, DLCUpdate, PackageUpdate, PatchUpdate };

    Version() = default;  // "0.0.0"

    static std::optional<Version> Create(std::string_view version);  // logs why there is none
    static std::optional<Version> Create(int32_t major, int32_t minor, int32_t patch);
    static Version OrInvalid(std::string_view version);  // for entries that a file may leave out

    int32_t Major() const { return major; }
    int32_t Minor() const { return minor; }
    int32_t Patch() const { return patch; }
    bool IsValid() const { return major || minor || patch; }
    std::string ToString() const;
    Version Package() const { return Version(major, minor, 0); }  // the application package that it is a patch of

    /// Versions compare by this number alone, so 1.0.1000 equals 1.1.0.
    int32_t GetVersionCode() const;
    int Compare(const Version& other) const;  // -1, 0 or 1
    VersionState GetVersionState(const Version& other) const;

    // These throw `std::invalid_argument` for a text that is no version.
    static int Compare(std::string_view v1, std::string_view v2);
    static VersionState GetVersionState(std::string_view v1, std::string_view v2);

private:
    Version(int32_t major, int32_t minor, int32_t patch) : major(major), minor(minor), patch(patch) {}

    int32_t major = 0, minor = 0, patch = 0;
};

std::string TextOf(const std::optional<Version>& version);  // empty for none

}
