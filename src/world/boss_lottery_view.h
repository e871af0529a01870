#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// A wheel of lanterns that spins to a position.
class BossLotteryView : public DZ::Core::DZBehaviour
{
public:
    float minRotateAngle = 360;  // degrees
    float rotateTime = 5;        // seconds
    int totalPos = 8;            // positions on the wheel
    Ref<Transform> rotateRoot;

    void StartLottery(int endPos);

    static void Describe(TypeBuilder<BossLotteryView>& t);

protected:
    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    bool inRotate = false;
    int currentPos = 0;
    float currentAngle = 0;  // of the wheel at rest
    float rotateAngle = 0;   // of this spin
    float rotateCurrentTime = 0;
};

}
