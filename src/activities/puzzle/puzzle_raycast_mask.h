#pragma once

#include "host/render/textures/texture.h"
#include "host/ui/ui_component.h"

namespace host
{
class Image;
}

namespace Draxen::Utility
{
using namespace host;

/// Lets touches through where its image shows no part of its own puzzle piece.
class PuzzleRaycastMask : public UiComponent
{
public:
    Ref<Texture2D> mask;        // its values name the pieces; none takes every touch
    Vector4 maskPass;           // 1 for the channel that counts
    float floor = 0, ceil = 1;  // the piece owns the values between them
    float alpahThreshold = 0.5f;

    bool IsRaycastLocationValid(Vector2 screenPoint, const Camera* eventCamera);
    bool IsHitAt(Vector2 screen, const Camera* camera) override { return IsRaycastLocationValid(screen, camera); }

    static void Describe(TypeBuilder<PuzzleRaycastMask>& t);

protected:
    void Awake() override;

private:
    Ref<Image> image;
};

}
