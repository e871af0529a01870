/*
 * Registers the camera pose and shadow scripts with their saved values, and tells for how many
 * camera indices a shadow is complete.
 */
#include "ui/avatar/ui_avatar_camera_setting.h"

#include "host/object/describe.h"

namespace Draxen::GUIs
{

// The four lists are separate, so the shortest one decides: sizes of 4, 4, 3 and 4 give 3, and one
// empty list gives 0. Callers may index all four below this number.
int UIAvatarCameraShadowParams::length() const
{
    return static_cast<int>(
        std::min({shadowCenterForwardOffset.size(), shadowDis.size(), shadowBias.size(), shadowSoftness8.size()}));
}

void UIAvatarCameraSetting::Describe(TypeBuilder<UIAvatarCameraSetting>& t)
{
    t.Name("Host.UI.UIAvatarCameraSetting").Base<DisplayCameraSetting>();
    t.Saved("camMinHeight", &UIAvatarCameraSetting::camMinHeight);
    t.Saved("camMaxHeight", &UIAvatarCameraSetting::camMaxHeight);
}

void UIAvatarCameraShadowParams::Describe(TypeBuilder<UIAvatarCameraShadowParams>& t)
{
    using Params = UIAvatarCameraShadowParams;
    t.Name("Host.UI.UIAvatarCameraShadowParams").Base<Component>();
    t.Saved("shadowCenterForwardOffset", &Params::shadowCenterForwardOffset);
    t.Saved("shadowDis", &Params::shadowDis);
    t.Saved("shadowBias", &Params::shadowBias);
    t.Saved("shadowSoftness8", &Params::shadowSoftness8);
}

static const Registered<UIAvatarCameraSetting, UIAvatarCameraShadowParams> registered;

}
