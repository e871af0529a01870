#pragma once

#include "app/base_manager.h"
#include "host/maths/values.h"
#include "host/scene/routine.h"

namespace Draxen
{

/// A burst, a light that flies along a random arc, and a burst where it lands: its children "Zero", "MoveLight" and "UpgradeFed".
class UpgradeEffectAnimation : public DZ::Core::DZBehaviour
{
public:
    void PlayEffect(Vector3 startPos, Vector3 endPos);  // of several at once the first to finish ends the effect

    float curveRate = 20;  // the arc's largest bend
    float flyTime = 0.5f;
    float minOffset = 0.3f, maxOffset = 0.7f;  // of the arc's centre, as a share of the sum of both ends
    bool isEnd = true;

    static void Describe(TypeBuilder<UpgradeEffectAnimation>& t);

protected:
    void Awake() override;

private:
    Routine FlyAnimation(Vector3 startPos, Vector3 endPos);
    void HideAll() const;

    Ref<Transform> startEffect, flyEffect, endEffect;
};

}
