#pragma once

#include "app/base_manager.h"
#include "character/model/attachments/follower.h"
#include "character/model/names.h"

namespace Draxen::Game
{

/// Lets a decoration float near a bone of a model and trail it.
class FloatDecorationView : public DZ::Core::DZBehaviour, public Follower
{
public:
    FloatDecorationView() { angularSpeed = 300; }

    void Init(ModelView* owner, Vector3 offsetFromBone, Transform* bone);
    void ClearOwner() { modelView = nullptr; }
    void ForceUpdatePosition();

    static void Describe(TypeBuilder<FloatDecorationView>& t);

protected:
    void Update() override;

private:
    bool HasOwner() const;
    void MeasureOffset();
    Routine UpdatePos();

    Ref<ModelView> modelView;
    Ref<Transform> boneTrans;
    Vector3 baseOffset;
    Vector3 offset;  // of its target from the model root
    bool aniInited = false;

    // What the model rode when the offset was last measured
    bool rideState = false;
    Ref<Animator> curHorseAnim, curWingAnim;
};

}
