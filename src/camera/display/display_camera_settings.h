#pragma once

#include "app/base_manager.h"
#include "host/maths/values.h"

namespace Draxen
{

/// What the interface is editing, which decides where the character stands in the far framings.
enum class FAR_CAMERA_TYPE : int { EDITOR = -2, NONE, PRESET, FACIAL_ADJUST, DECO_SHAPE, DECO_COLOR };

/// An authored framing: its object's pose and a field of view.
class DisplayCameraSettingBase : public DZ::Core::DZBehaviour
{
public:
    float fov = 30;
    Vector3 originPosition;  // the local pose as authored
    Quaternion originRotation;

    void RecordOrigin();  // only the first call counts

    static void Describe(TypeBuilder<DisplayCameraSettingBase>& t);

protected:
    void Awake() override { RecordOrigin(); }

private:
    bool hasOrigin = false;
};

/// A close-up, chosen by its object's name.
class DisplayCameraSetting : public DisplayCameraSettingBase
{
public:
    Vector3 rotateCenter;          // what the character turns about, from the stage's root
    float rotateCenterOffset = 0;  // how far behind that it stands
    float beginRotation = 0;       // degrees that it turns when the close-up is chosen

    static void Describe(TypeBuilder<DisplayCameraSetting>& t);
};

/// Where the character stands in the far framings of one type.
struct AvatarTranOffsetPhysicque {
    FAR_CAMERA_TYPE curType = FAR_CAMERA_TYPE::PRESET;
    std::vector<Vector3> rotateCenters;  // from framing 1 on; the last serves all further ones
    float beginRotation = 0;
    int maxCamIndex = 0;

    static void Describe(TypeBuilder<AvatarTranOffsetPhysicque>& t);
};

/// Stands on the node of a body type's framings.
class DisplayAvatarSetting : public DZ::Core::DZBehaviour
{
public:
    std::vector<AvatarTranOffsetPhysicque> avatarTranOffsetsPhysicque;

    static void Describe(TypeBuilder<DisplayAvatarSetting>& t);
};

}
