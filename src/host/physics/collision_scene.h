#pragma once

#include <span>
#include <string_view>

namespace host
{

/// The colliders of all scenes, as they are found by rays and sweeps.
class CollisionScene
{
public:
    /// Colliders follow their objects here, and in fixed steps while the simulation runs by itself.
    static void SyncPlacements() { ++syncs; }

    /// What grounds are made of: hits tell the place in this list. The names stay the caller's.
    static void RegisterSurfaces(std::span<const std::string_view> names) { surfaces = names; }
    inline static std::span<const std::string_view> surfaces;

    inline static int syncs = 0;  // how often; for tests
};

}
