#pragma once

#include "host/render/textures/texture.h"

namespace host
{

class Camera;

/// How far away everything is that a camera has drawn so far, for shaders that draw the rest of its picture: it stands in
/// "_CameraDepthTexture" until this ends. Only for those that ask for it by `depthTextureMode`; a camera may also be given one.
class DepthPicture
{
public:
    explicit DepthPicture(const Camera& camera);
    ~DepthPicture();
    DepthPicture(const DepthPicture&) = delete;

private:
    const bool isWanted;
    const Ref<Texture> before;
};

}
