#pragma once

#include "tools/debug_windows/tuning_panel.h"

namespace Draxen::Game
{
class CameraView;
}

namespace Draxen::GUIs
{

class JoyStick;
class TouchPan;

/// Tunes the player's camera, the touch controls and the stick.
class AdjustCameraPanel : public TuningPanel
{
public:
    AdjustCameraPanel() : TuningPanel(Language::ADJUST_CAMERA_PARAMS) {}

    static void Describe(TypeBuilder<AdjustCameraPanel>& t);

private:
    bool FindSources() override;
    std::vector<Row> Rows() override;
    Row HotZoneRow(int axis) const;

    Ref<GameObject> target;
    Ref<Game::CameraView> cameraView;
    Ref<BoxCollider> boxColliderJoyStick;  // these two may be missing
    Ref<JoyStick> joyStick;
    Ref<TouchPan> touchPan;
};

}
