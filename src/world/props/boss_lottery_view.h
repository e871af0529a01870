#pragma once

#include "app/base_manager.h"

namespace Draxen
{

/// A wheel of lanterns that spins to a position. Its doors stand open meanwhile.
class BossLotteryView : public DZ::Core::DZBehaviour
{
public:
    static constexpr char OPEN_DOOR_ANI[] = "open_door", CLOSE_DOOR_ANI[] = "close_door";
    static constexpr char closeDoorAudio[] = "event:/Fx/Scene/lantern/jingyanben_lanternwall_doorclose";

    float minRotateAngle = 360;  // degrees
    float rotateTime = 5;        // seconds
    int totalPos = 8;            // positions on the wheel
    Ref<Transform> rotateRoot, doorRoot;

    void StartLottery(int endPos);
    void SetDoorStatus(bool open);

    static void Describe(TypeBuilder<BossLotteryView>& t);

protected:
    void Awake() override;
    void Start() override;
    void Update() override;
    void OnDestroy() override;

private:
    void Rest();  // where the spin ends

    std::vector<Ref<ClipPlayer>> doors;
    bool inRotate = false;
    int currentPos = 0;
    float currentAngle = 0;  // of the wheel at rest
    float rotateAngle = 0;   // of this spin
    float rotateCurrentTime = 0;
};

}
