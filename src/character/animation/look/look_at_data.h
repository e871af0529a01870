#pragma once

#include "core/names.h"
#include "host/maths/curve.h"
#include "host/object/data_asset.h"

#include <vector>

namespace Draxen::IK
{

/// How one kind of character turns its head and eyes. Angles are degrees, times seconds.
class LookAtData : public DataAsset
{
public:
    enum class FwdDirection : int { X_AXIS, Y_AXIS, Z_AXIS, MINUS_X_AXIS, MINUS_Y_AXIS, MINUS_Z_AXIS };
    enum class AlgorithmType : int { SmoothAxis, ClampAngle, ClampAngle2 };  // the last also twists the bone

    /// One bone of the chain.
    struct PerfectLookAtData {
        std::string boneName;
        FwdDirection forwardAxis = FwdDirection::X_AXIS;
        AlgorithmType algorithmType = AlgorithmType::ClampAngle;
        float speedFactor = 1;
        int rotationLimit = 90, rotationLimitUp = 90;
        float rotationSelfScale = 0;  // of the twist
        FwdDirection rotationSelfAxis = FwdDirection::X_AXIS;
        float lerpWeight = 0;  // the share of the turn that is left to the following bones

        static void Describe(TypeBuilder<PerfectLookAtData>& t);
    };

    bool isSimplify = false;  // no smoothing, head returns or test for idleness
    bool isEyeFollowTarget = false;
    float angleThreshold = 120;
    uint32_t upAngleThreadHold = 0;
    float leftAngleOutThreshold = 120, rightAngleOutThreshold = 120;  // looking ends beyond these
    float leftAngleInThreshold = 50, rightAngleInThreshold = 50;      // and begins within these
    float eyeballRotateDelta = 80;
    float eyeballPitch = 8, eyebalRoll = 8, eyeballYaw = 20;
    std::vector<PerfectLookAtData> lookAtBones;   // the first one aims
    float blendSpeed = 5;                         // half turns a second
    float offsetAngle = 18, eyeOffsetAngle = 20;  // pitch the aim down
    AnimationCurve lookAtAngleScale;              // the weight of a turn, by its share of a half turn
    float IKBeginTime = 1, IKStopTime = 1;
    AnimationCurve IKBeginSpeedCurves, IKFollowSpeedCurves;  // by the angle still to turn
    std::vector<std::string> animationFilters;               // parts of the names of the clips that allow looking
    AnimationCurve eyeRandomMoveZCurve, eyeRandomMoveXCurve;
    float eyeLookProbilityWhenNotEnable = 0, eyeLookProbilityAfterTime = 0;
    float headReturnTime = 0, headReturnProbility = 0;
    AnimationCurve eyeIrisScaleCurve;  // by the distance of the target
    float minTraceDistance = 0.1f;

    static void Describe(TypeBuilder<LookAtData>& t);
};

}
