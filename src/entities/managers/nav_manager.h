#pragma once

#include "app/base_manager.h"
#include "host/maths/vectors.h"

#include <optional>

namespace Draxen::Manager
{

/// Answers the scripts' questions about the navigation mesh of the scene.
class NavManager : public DZ::Core::BaseManager
{
public:
    static constexpr float MAX_DIST = 5;  // how far `ClosestPoint` looks

    std::optional<Vector3> ClosestPoint(float x, float y, float z) const;
    std::optional<Vector3> FindRandomPointInCircleRange(float x, float y, float z, float range) const;
    /// The corners; empty when there is no way.
    std::vector<Vector3> FindPath(float startX, float startY, float startZ, float endX, float endY, float endZ) const;
    /// Where a straight walk is stopped; nothing when it arrives.
    std::optional<Vector3> Raycast(float startX, float startY, float startZ, float endX, float endY, float endZ) const;

    static void Describe(TypeBuilder<NavManager>& t);
};

}
