/*
 * Tells the host's type system how the look settings are stored, by pairing each saved name with
 * the member that holds its value. LookAtData is the asset as a whole and carries a list of
 * PerfectLookAtData, one entry for a bone. The strings stand apart from the member names: a member
 * can be renamed freely, but a changed string no longer matches data saved under the old one. A
 * static object registers both types while the program starts.
 */
#include "character/animation/look/look_at_data.h"

#include "host/object/describe.h"

namespace Draxen::IK
{

void LookAtData::PerfectLookAtData::Describe(TypeBuilder<PerfectLookAtData>& t)
{
    t.Name("Draxen.IK.LookAtData.PerfectLookAtData");
    t.Saved<Access::None>("m_BoneName", &PerfectLookAtData::boneName);
    t.Saved<Access::None>("m_ForwardAxis", &PerfectLookAtData::forwardAxis);
    t.Saved<Access::None>("algorithmType", &PerfectLookAtData::algorithmType);
    t.Saved<Access::None>("speedFactor", &PerfectLookAtData::speedFactor);
    t.Saved<Access::None>("m_RotationLimit", &PerfectLookAtData::rotationLimit);
    t.Saved<Access::None>("m_RotationLimit_Up", &PerfectLookAtData::rotationLimitUp);
    t.Saved<Access::None>("m_RotationSelfScale", &PerfectLookAtData::rotationSelfScale);
    t.Saved<Access::None>("m_RotationSelfAxis", &PerfectLookAtData::rotationSelfAxis);
    // Above 0, the bone takes only part of the turn and the chain always goes on to the next bone.
    t.Saved<Access::None>("lerpWeight", &PerfectLookAtData::lerpWeight);
}

void LookAtData::Describe(TypeBuilder<LookAtData>& t)
{
    t.Name("Draxen.IK.LookAtData").Base<DataAsset>();
    t.Saved<Access::None>("isSimplify", &LookAtData::isSimplify);
    t.Saved<Access::None>("isEyeFollowTarget", &LookAtData::isEyeFollowTarget);
    t.Saved<Access::None>("angleThreshold", &LookAtData::angleThreshold);
    t.Saved<Access::None>("upAngleThreadHold", &LookAtData::upAngleThreadHold);
    t.Saved<Access::None>("leftAngleOutThreshold", &LookAtData::leftAngleOutThreshold);
    t.Saved<Access::None>("rightAngleOutThreshold", &LookAtData::rightAngleOutThreshold);
    t.Saved<Access::None>("leftAngleInThreshold", &LookAtData::leftAngleInThreshold);
    t.Saved<Access::None>("rightAngleInThreshold", &LookAtData::rightAngleInThreshold);
    t.Saved<Access::None>("eyeballRotateDelta", &LookAtData::eyeballRotateDelta);
    t.Saved<Access::None>("eyeballPitch", &LookAtData::eyeballPitch);
    t.Saved<Access::None>("eyebalRoll", &LookAtData::eyebalRoll);
    t.Saved<Access::None>("eyeballYaw", &LookAtData::eyeballYaw);
    // Order matters: the IK view pairs its bones with these entries by index, and entry 0 gives
    // the aim of the whole chain.
    t.Saved<Access::None>("m_LookAtBones", &LookAtData::lookAtBones);
    t.Saved<Access::None>("blendSpeed", &LookAtData::blendSpeed);
    t.Saved<Access::None>("offsetAngle", &LookAtData::offsetAngle);
    t.Saved<Access::None>("eyeOffsetAngle", &LookAtData::eyeOffsetAngle);
    t.Saved<Access::None>("lookAtAngleScale", &LookAtData::lookAtAngleScale);
    t.Saved<Access::None>("IKBeginTime", &LookAtData::IKBeginTime);
    // Also the time that LookAtView stays on after a stop is asked for, so that the bones can
    // blend back.
    t.Saved<Access::None>("IKStopTime", &LookAtData::IKStopTime);
    t.Saved<Access::None>("IKBeginSpeedCurves", &LookAtData::IKBeginSpeedCurves);
    t.Saved<Access::None>("IKFollowSpeedCurves", &LookAtData::IKFollowSpeedCurves);
    t.Saved<Access::None>("animationFilters", &LookAtData::animationFilters);
    t.Saved<Access::None>("eyeRandomMoveZCurve", &LookAtData::eyeRandomMoveZCurve);
    t.Saved<Access::None>("eyeRandomMoveXCurve", &LookAtData::eyeRandomMoveXCurve);
    t.Saved<Access::None>("eyeLookProbilityWhenNotEnable", &LookAtData::eyeLookProbilityWhenNotEnable);
    t.Saved<Access::None>("eyeLookProbilityAfterTime", &LookAtData::eyeLookProbilityAfterTime);
    // With 0 the head never returns by itself; otherwise the chance on the next line is drawn
    // after this many seconds without movement.
    t.Saved<Access::None>("headReturnTime", &LookAtData::headReturnTime);
    t.Saved<Access::None>("headReturnProbility", &LookAtData::headReturnProbility);
    t.Saved<Access::None>("eyeIrisScaleCurve", &LookAtData::eyeIrisScaleCurve);
    t.Saved<Access::None>("minTraceDistance", &LookAtData::minTraceDistance);
}

// Registers through its constructor, so nothing needs to use the variable.
static const Registered<LookAtData::PerfectLookAtData, LookAtData> registered;

}
