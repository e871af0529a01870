#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/maths/quaternion.h"
#include "host/object/object.h"

#include <optional>

namespace Draxen::Game
{

/// What the solver is told each frame.
struct COAEnvonment {
    Vector3 position;  // where the camera would stand without obstacles
    Quaternion rotate;
    Vector3 target;  // what it circles around
    float cameraRadius = 0;
    int layer = 0;                   // the mask of what blocks it
    bool isViolenceModel = false;    // it moves out at once
    bool enableSmoothCross = false;  // it may glide through an obstacle that it stands behind
    bool enableMultiCheck = false;   // an obstacle that leaves a part of the player visible doesn't count
    bool coaSlowRecover = false;
    float pasteOutSpeed = 0, crossObstacleSpeed = 0;  // metres a second
    float adjustRecoverSpeedMulti = 1;
};

/// Decides where the follow camera may stand when scenery lies between it and its target. The camera is free, pressed against
/// an obstacle, or crossing one to get in front of it.
class CameraObstacleAvoidanceSolver
{
public:
    static constexpr int MaxPointsPerEdge = 256;

    /// The curve gives the speed by the time since the last collision; `speed` serves when it has no keys.
    void SetRecoverParam(const AnimationCurve& curve, float speed);
    void SetVisibleCheckParam(Collider* playerCollider, int checkBoxPointCount);
    void SetcheckBoxSingleLinePointCount(int checkBoxPointCount);  // an outline that is built stays until `Reset`

    Vector3 Calculate(const COAEnvonment& env, float deltaTime);
    void Bolck() { block = true; }
    void UnBlock() { block = false; }
    void Reset();

private:
    enum class State { Freedom, Paste, Cross };

    State UpdateFreedom(float deltaTime);
    State UpdatePaste(float deltaTime);
    State UpdateCross(float deltaTime);
    State GlideAcross(float deltaTime);
    void Enter(State next, float deltaTime);

    float RecoverSpeed() const;
    std::optional<float> CastObstacle(float length) const;
    Vector3 At(float distanceFromTarget) const { return frame.target + direction * distanceFromTarget; }
    bool Visible(Vector3 position);
    void PreprocessingCheckBox();

    AnimationCurve recoverCurve;
    float recoverSpeed = 0;
    Ref<Collider> collider;
    int checkBoxSingleLinePointCount = 0;
    std::vector<Vector3> points;  // the player's outline, as the camera faces it
    bool checkBoxReady = false;

    COAEnvonment frame;
    Vector3 direction;  // from the target to the free position
    float freeDistance = 0;

    State state = State::Freedom;
    bool block = false;
    bool recover = false;  // free, but still on the way out
    float distance = 0;    // from the target, unless the camera is at the free position
    float outSpeed = 0, crossTargetDistance = 0;
    double lastCollisionTime = 0;
    Vector3 output, lastOutput;
};

}
