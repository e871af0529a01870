#pragma once

#include "character/animation/ik/animated_value.h"
#include "character/animation/ik/ilookat_view.h"
#include "character/animation/look/dragon_boss_ik_config.h"
#include "character/model/kept_bone.h"

namespace Draxen::IK
{

/// Turns the dragon's neck: first into a blend of recorded poses, then bone by bone to the target.
class DragonLookAtIKView : public ILookatView
{
public:
    bool enablePose = false, enableIK = false;
    float globalSpeed = 1;  // of the smoothing

    void Initialize(Transform* skeletonRoot, Game::ModelView* modelView, std::string_view config) override;
    bool enabled() const override { return enableIK || enablePose; }
    void EnableLookat() override;
    void DisableLookat(float time) override;  // holds the pose, and lets it fade in the last second
    void SetLookAtTarget(Transform* newTarget, float) override { target = newTarget; }
    void SetLookAtCamera(Transform* camera) override { target = camera; }
    void CommonUpdate() override;
    void CommonLateUpdate() override;
    void PutBack() override;
    void OnDestroyView() override
    {
        PutBack();
        data = nullptr;
    }

    bool CheckValidity() const;  // every bone of the chain is there

private:
    struct BoneData {
        Ref<Transform> transform;
        float smoothWeight = 0;
        Game::AnimatedValue<Vector3> position;  // local, as all of these
        Game::AnimatedValue<Quaternion> rotation;
        Vector3 lookPosition;
        Quaternion lookRotation;
    };

    void SwitchOff();
    void CalclatePose();
    void CalclateIK();
    void Smooth();

    Ref<DragonBossIKConfig> data;
    Ref<Transform> motionRoot;
    Game::KeptNode target;
    Vector3 targetPos;
    std::vector<BoneData> bones;  // in the order of the data's
    float fadeWeight = 1;         // of the held pose against the animation
    float fadeTimeLeft = 0;
};

}
