#pragma once

#include "character/render/drawers/camera_commands.h"

namespace Draxen::Game
{

/// Draws transparent surfaces into the depth texture after the world camera's transparent pass, so that depth of field and sun
/// shafts see them. A refresh is `Begin`, any number of `Draw`, and `End`.
class LateDepthPass
{
public:
    explicit LateDepthPass(const char* name) : commands(name, CameraEvent::AfterForwardAlpha) {}

    bool Begin();  // false without a world camera
    bool IsSeen(const Renderer* renderer) const;
    void Draw(Renderer* renderer, Material* material, int submesh, int pass);
    void End(bool isEligible);  // attaches or detaches
    void Release() { commands.Release(); }

private:
    CameraCommands commands;
    inline static Ref<Camera> targetCamera;  // the world camera as last seen
};

}
