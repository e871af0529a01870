#pragma once

#include "host/maths/quaternion.h"
#include "host/object/callback.h"
#include "movement/rope/rope_component.h"

namespace Draxen::PhysicRod
{

enum class CONTROL_TYPE : int { IDLE, IN_WATER, FISH_TIGH, THROW_ROPE, COLLECT_ROPE };
enum class ROD_UPWARD_TYPE : int { RIGHT_TYPE, NEGETIVE_RIGHT_TYPE };  // the model's axis about which the bones bend

/// A fishing rod in a character's hand: it bends after a sprung tip, and casts, holds and reels its line as the scripts say.
/// The entity manager steps it from `Init` to `Destroy`.
class FishRodComponent : public Shared
{
public:
    void Init(Transform* rodModel, float ropeBeginLength, int upwardType, bool isLowQuality);
    void Destroy();
    bool LateUpdate();  // false when it needs no further steps

    void SetRopeThrow(Vector3 target, float beginUpSpeed);
    void SetRopeBack(float toLength, float time);
    void SetRopeFishTigh(Transform* fish);  // null forgets the fish and keeps the state
    void SetRopeBendMul(float bendValue) { targetRodBendDistance = bendValue; }
    void SetRopeToStraightLine(bool straight);
    void SetRopeParticleToTightState();
    void SetRopeActive(bool isActive);
    void SetRodLastPointDownValue(float downValue);

    CONTROL_TYPE controlType() const { return line.state; }
    const RopeComponent& ropeComp() const { return rope; }
    /// How far a beam of length `l`, loaded at its end, gives way at `x`: 0 at the root, 1 at the tip.
    static float GetUniformCantileverBeam(float x, float l) { return x * x * (3 * l - x) / (2 * l * l * l); }

    static void Describe(TypeBuilder<FishRodComponent>& t);

    Callback<void()> OnInWaterCallBack;                           // once a cast, when the float sinks below its target
    Callback<void(Vector3 end, Vector3 dir)> OnRopeBackCallBack;  // each frame while a fish hangs on the line

private:
    /// One bone that bends, as it stood at `Init`.
    struct RodData {
        Ref<Transform> tran;
        Vector3 oriLocalPos;
        Quaternion oriLocalRotate;
        float disToCenter;  // from the first point
    };

    /// What is over when the rod gets another line.
    struct Line {
        CONTROL_TYPE state = CONTROL_TYPE::IDLE;
        bool active = true;
        Ref<Transform> fish;
        float rodBend = 0;
        Vector3 castStart, castTarget, waterPoint;
        float castDuration = 0, castTime = 0;
        bool splashReported = false;
        float shrinkToLength = 1;
    };

    void CollectBones();
    void StepRope();
    void UpdateState();
    void HangFree();
    void Float();
    void FollowFish();
    void ThrowRopeUpdate();
    void Reel();
    void ChangeRopeLengthByDistance(Vector3 target);
    void UpdateTip();
    void BendBones();
    void OrientBones();

    ROD_UPWARD_TYPE upward = ROD_UPWARD_TYPE::RIGHT_TYPE;
    bool initialized = false;
    Ref<FishRodData> data;
    int sessionKey = 0;
    RopeComponent rope;

    Ref<Transform> root, firstPoint, lastPoint, hangPoint;
    std::vector<RodData> bones;  // the nearest first
    float rodLength = 0;
    Vector3 lastPointRestPos;  // local
    Vector3 previousLastPoint;
    Vector3 tip, tipVelocity, tipTarget;
    float targetRodBendDistance = 0;  // how far a fish pulls the tip in the end
    Line line;
};

}
