#include "update/config/version.h"

#include "core/game_log.h"

#include <stdexcept>

namespace Draxen::Update
{

using DZ::Utils::GameLog;

static Version Required(std::string_view text)
{
    if (const auto version = Version::Create(text)) return *version;
    throw std::invalid_argument("no version: " + std::string(text));
}

std::optional<Version> Version::Create(std::string_view version)
{
    if (version.empty()) {
        GameLog::Error("Version.Create error, version is null");
        return {};
    }
    const std::vector<std::string> parts = host::Split(version, '.');
    if (parts.size() != 3) {
        GameLog::Error("Version.Set error, invalid version {0}", version);
        return {};
    }
    const auto major = host::ParseInt(parts[0]), minor = host::ParseInt(parts[1]), patch = host::ParseInt(parts[2]);
    if (!major || !minor || !patch) {
        GameLog::Error("Version.Set Error {0} is no version", version);
        return {};
    }
    return Create(*major, *minor, *patch);
}

std::optional<Version> Version::Create(int32_t major, int32_t minor, int32_t patch)
{
    if (major < 0 || minor < 0 || patch < 0) return {};
    return Version(major, minor, patch);
}

Version Version::OrInvalid(std::string_view version)
{
    return version.empty() ? Version() : Create(version).value_or(Version());
}

std::string Version::ToString() const
{
    return host::Format("{0}.{1}.{2}", major, minor, patch);
}

int32_t Version::GetVersionCode() const
{
    return static_cast<int32_t>(static_cast<uint32_t>(patch) + static_cast<uint32_t>(minor) * 1000u +
                                static_cast<uint32_t>(major) * 1000000u);
}

int Version::Compare(const Version& other) const
{
    const int32_t own = GetVersionCode(), theirs = other.GetVersionCode();
    return own < theirs ? -1 : own > theirs;
}

int Version::Compare(std::string_view v1, std::string_view v2)
{
    return Required(v1).Compare(Required(v2));
}

Version::VersionState Version::GetVersionState(const Version& other) const
{
    if (Compare(other) >= 0) return VersionState::Latest;
    if (major < other.major) return VersionState::DLCUpdate;
    if (minor < other.minor) return VersionState::PackageUpdate;
    return patch < other.patch ? VersionState::PatchUpdate : VersionState::Latest;
}

Version::VersionState Version::GetVersionState(std::string_view v1, std::string_view v2)
{
    return Required(v1).GetVersionState(Required(v2));
}

std::string TextOf(const std::optional<Version>& version)
{
    return version ? version->ToString() : "";
}

}
