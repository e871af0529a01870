#pragma once

#include "camera/display/display_camera_settings.h"

#include <limits>

namespace Draxen::GUIs
{

/// One pose of an avatar's camera.
class UIAvatarCameraSetting : public DisplayCameraSetting
{
public:
    // How far a drag may take the camera, in the world.
    float camMinHeight = std::numeric_limits<float>::lowest(), camMaxHeight = std::numeric_limits<float>::max();

    static void Describe(TypeBuilder<UIAvatarCameraSetting>& t);
};

/// Stands on a group of poses, and has the shadows for each camera index.
class UIAvatarCameraShadowParams : public Component
{
public:
    std::vector<float> shadowCenterForwardOffset, shadowDis, shadowBias, shadowSoftness8;

    int length() const;  // of the shortest list

    static void Describe(TypeBuilder<UIAvatarCameraShadowParams>& t);
};

}
