/*
 * Describes the saved fields of the display framings and records each framing's authored pose. The
 * pose is read from the node at run time and is not among the saved fields.
 */
#include "camera/display/display_camera_settings.h"

#include "host/object/describe.h"
#include "host/scene/transform.h"

namespace Draxen
{

// The flag is set and tested in one step. Framings are moved about later, so a second call, such
// as a late Awake, would otherwise take a moved pose for the authored one.
void DisplayCameraSettingBase::RecordOrigin()
{
    if (std::exchange(hasOrigin, true)) return;
    originPosition = transform().localPosition();
    originRotation = transform().localRotation();
}

void DisplayCameraSettingBase::Describe(TypeBuilder<DisplayCameraSettingBase>& t)
{
    t.Name("DisplayCameraSettingBase").Base<DZ::Core::DZBehaviour>();
    t.Saved("fov", &DisplayCameraSettingBase::fov);
}

void DisplayCameraSetting::Describe(TypeBuilder<DisplayCameraSetting>& t)
{
    // The field of view is saved through the base and is not listed again here.
    t.Name("DisplayCameraSetting").Base<DisplayCameraSettingBase>();
    t.Saved("rotateCenter", &DisplayCameraSetting::rotateCenter);
    t.Saved("rotateCenterOffset", &DisplayCameraSetting::rotateCenterOffset);
    t.Saved("beginRotation", &DisplayCameraSetting::beginRotation);
}

// A plain value without a component base, saved as an element of the list in DisplayAvatarSetting.
void AvatarTranOffsetPhysicque::Describe(TypeBuilder<AvatarTranOffsetPhysicque>& t)
{
    t.Name("AvatarTranOffsetPhysicque");
    t.Saved("curType", &AvatarTranOffsetPhysicque::curType);
    t.Saved("rotateCenters", &AvatarTranOffsetPhysicque::rotateCenters);
    t.Saved("beginRotation", &AvatarTranOffsetPhysicque::beginRotation);
    t.Saved("maxCamIndex", &AvatarTranOffsetPhysicque::maxCamIndex);
}

void DisplayAvatarSetting::Describe(TypeBuilder<DisplayAvatarSetting>& t)
{
    t.Name("DisplayAvatarSetting").Base<DZ::Core::DZBehaviour>();
    t.Saved("avatarTranOffsetsPhysicque", &DisplayAvatarSetting::avatarTranOffsetsPhysicque);
}

static const Registered<DisplayCameraSettingBase, DisplayCameraSetting, AvatarTranOffsetPhysicque, DisplayAvatarSetting>
    registered;

}
