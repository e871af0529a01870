#pragma once

#include "character/animation/ik/foot_ik_data.h"
#include "host/physics/ray_hit.h"

namespace Draxen::IK
{

/// Measures the ground under a character's feet and smooths it into offsets for feet and pelvis. It moves no bone, and
/// reuses its last hits until the owner asks for new casts.
class Grounding
{
public:
    enum class RAYCAST_TYPE : int { LINE, SPHERE };

    class Feet
    {
    public:
        Ref<Transform> transform;
        bool isNeedUpdateRayCast = true;
        bool isLegOutRange = false;  // the ground is more than a step below
        float heightFromGround = 0;
        float IKOffset = 0;  // positive is down
        Vector3 IKPosition;
        Vector3 lastPosition;  // the way from there counts as a step
        Quaternion rotationOffset;

        void Initiate(Transform* foot);
        void Process(const Grounding& grounding);
        Vector3 GetRayCastPoint() const { return hit.point; }

    private:
        void Cast(const Grounding& grounding, Vector3 origin);
        void RotateFoot(const Grounding& grounding, float deltaTime);

        RayHit hit;
        Quaternion tilt;  // smoothed, not yet weighted
        double lastTime = 0;
    };

    struct Pelvis {
        Vector3 IKOffset;
        float heightOffset = 0;  // the same along `up`
        double lastTime = 0;

        void Process(const Grounding& grounding, float targetOffset);
    };

    RAYCAST_TYPE raycastType = RAYCAST_TYPE::LINE;  // of the root cast
    LayerMask raycastLayer;
    bool isNeedUpdateRayCast = true;  // of the root cast
    float prediction = 0.05f;         // seconds that the foot casts look ahead
    float lowerPelvisWeight = 1, liftPelvisWeight = 0.000001f;

    std::vector<Feet> legs;
    Pelvis pelvis;
    RayHit rootHit;
    bool isRootHit = false, isAllLegOutRange = false;

    void Initiate(Transform* characterRoot, std::span<const Ref<Transform>> feet, FootIKData* data);
    bool IsValid(std::string& errorMessage) const;
    void RequestFootCasts();
    void UpdateRayCast();  // only the root cast
    void CommonUpdate();

    float maxStep() const { return curData ? curData->maxStep : -1; }
    bool useRootRotation() const;
    Vector3 up() const;
    Vector3 FeetCentre() const;
    float GetVerticalOffset(Vector3 p1, Vector3 p2) const;
    Vector3 Flatten(Vector3 v) const;

private:
    Ref<Transform> root;
    Ref<FootIKData> curData;
    bool initiated = false;
};

}
