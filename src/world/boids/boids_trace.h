#pragma once

#include "world/boids/trajectory_path.h"

namespace Draxen::Boids
{

class BoidsGroup;

/// The path of a flock, with zones that change its speed or bring obstacles. It may make a detour to a player who comes close.
/// Zones run between offsets along the path; one may pass the path's end, and one of no length covers all of it.
class BoidsTrace : public Utility::TrajectoryPath
{
public:
    struct SpeedModel {
        Vector4 from;  // a point on the path, and in w its offset
        float to = 0;
        float factor = 1;
        float fade = 1;  // seconds

        static void Describe(TypeBuilder<SpeedModel>& t);
    };
    struct ObstacleModel {
        Vector4 from, to;  // likewise
        Vector4 obstacle{0, 0, 0, 20};

        static void Describe(TypeBuilder<ObstacleModel>& t);
    };

    bool followPlayer = false;
    float followPlayerDistance = 50;
    std::vector<SpeedModel> speedModels;  // the first that fits counts
    std::vector<ObstacleModel> obstacleModels;

    float speedFactor() const { return speedFactor_; }

    using TrajectoryPath::EvaluatePosition;
    Vector3 EvaluatePosition() override;  // the flock's centre; asking starts the path

    static bool InRangeFast(float t, float l, float r) { return l < r ? l <= t && t < r : t >= l || t < r; }

    // For tools that lay out the zones.
    Vector4 RelocatePoint(Vector3 point) const;  // the nearest point of the path, and its offset
    void RefreshAllSpeedModelRange();            // each speed zone then ends where the next one begins
    float GetSpeedModelRange(int index, float from) const;

    static void Describe(TypeBuilder<BoidsTrace>& t);

protected:
    void OnEnable() override;
    void UpdateTick(float deltaTime) override;
    float GetMoveDelta(float deltaTime) override { return moveSpeed * deltaTime * speedFactor_; }

private:
    enum class Detour { None, ToPlayer, Back };

    bool UpdateFollowPlayer(float deltaTime);  // true while the centre is off the path
    void UpdateSpeed();

    Ref<BoidsGroup> group;
    Vector3 tracePos, currentPos;  // on the path; with the detour
    bool traceUpdated = false;
    Detour detour = Detour::None;
    float speedFactor_ = 1, speedFadingVelocity = 0;
};

}
