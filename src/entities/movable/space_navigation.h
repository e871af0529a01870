#pragma once

#include "entities/names.h"
#include "host/scene/routine.h"
#include "script/voxels/space_nav_path.h"

#include <optional>

namespace Draxen::Entites
{

/// Takes one entity through the air or the water: the voxel world finds the way, and the entity follows it in straight steps.
/// The entity's operations of the same meaning are the way to it.
class SpaceNavigation
{
public:
    explicit SpaceNavigation(MovableEntity& entity) : entity(entity) {}

    bool Start(Vector3 target, bool ignoreWater, float maxDistance, bool rotate);
    bool StartSearch(Vector3 target, bool ignoreWater, float maxDistance, bool rotate);  // in the background
    void Stop();
    bool IsSeeking() const { return search.has_value(); }

    // once a frame
    void Follow();
    void PollSearch();

    void StartRevertRotation();
    void StopRevertRotation();

private:
    struct Search {
        bool ignoreWater;
        float maxDistance;
    };

    bool IsHeadingFor(Vector3 target) const;
    bool BeginSearch();
    void EndSearch();
    std::optional<Vector3> MotorFlightTarget() const;
    void Accept(Vector3 target, bool rotate);
    bool Aim(Vector3 way);
    void Step(Vector3 from);
    void Finish();

    MovableEntity& entity;
    SpaceNavPath path;
    Vector3 lastDirection;  // zero before the first
    bool rotates = false;
    std::optional<Search> search;         // in the background, or waiting for its turn there
    std::optional<Vector3> flightTarget;  // of the motor's flight that has asked for the path
    RoutineRef revertRotation;
};

}
