#pragma once

namespace host
{

/// The colliders of all scenes, as they are found by rays and sweeps.
class CollisionScene
{
public:
    /// Colliders follow their objects here, and in fixed steps while the simulation runs by itself.
    static void SyncPlacements() { ++syncs; }

    inline static int syncs = 0;  // how often; for tests
};

}
