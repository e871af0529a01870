#pragma once

#include "character/animation/ik/grounder_basic.h"
#include "character/animation/ik/grounding.h"
#include "entities/names.h"

namespace Draxen::Game
{

/// Tilts a mount along the slope. At the highest quality it also bends the spine and solves the four legs.
class GrounderQuadrupedView : public GrounderBasic
{
public:
    float rootRotationWeight = 1;
    float maintainHeadRotationWeight = 0.5f;
    float maxLegOffset = 0.5f, maxForeLegOffset = 0.5f;  // metres
    float ikBeginSpeed = 2;                              // per second
    Vector3 gravity = Vector3::Down;

    inline static int quadIKTotalNum = 0;  // initiated ones that aren't of high quality
    static bool IsOverSettingNum();

    ~GrounderQuadrupedView() override { StopCounting(); }  // a restart drops models without tearing them down

    /// One of high quality, the main player's, is exempt from the limit on their number.
    void Initiate(Transform* mountRoot, ModelView* rider, bool highQuality, int modelId);
    void CommonUpdate();
    void CommonLateUpdate();
    void DestroyView();  // it can be initiated again

private:
    static constexpr size_t LegCount = 4;  // the back pair, then the fore pair

    void StopCounting();
    bool InitiateFeet();
    bool IsReadyToInitiate();  // destroys the view when not
    void UpdateWeights();
    void RestoreAnimatedPose();
    void UpdateForefeetRoot();
    void BendSpine();
    void SolveLegs();
    void RootRotation();
    const IK::Grounding::Feet& GroundedFoot(size_t leg) const;

    Ref<IK::QuadFootIKData> footData;
    Ref<ModelView> modelView;
    Ref<Transform> pelvis, lastSpineBone, head, forefeetRoot;
    IK::Grounding backGroundingSolver, foreGroundingSolver;
    std::vector<Held<IK::IKSolverLeg>> legSolvers;  // empty unless the legs are solved
    AnimatedValue<Vector3> pelvisPosition;
    AnimatedValue<Quaternion> pelvisRotation, headRotation;
    float spineRotationWeight = 0, spinePositionWeight = 0;
    float angle = 0;  // degrees of tilt
    bool isPelvisRotationAnimated = false;
    bool isMoving = false;  // or in an animation that isn't grounded
    bool isEnableFourLeg = false, isHighQuality = false;
};

}
