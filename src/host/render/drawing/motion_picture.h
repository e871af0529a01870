#pragma once

namespace host
{

class Camera;
class Renderer;

/// How far each thing in a camera's picture has moved since the last frame, for those who smear or smooth it over time. Shaders
/// find where the camera's own motion leads by "_LastWorldToClip", and what moves by itself in "_CameraMotionVectorsTexture".
class MotionPicture
{
public:
    /// Begins the picture if the device shows the motion before this camera, else returns false.
    static bool Begin(const Camera& camera);
    /// Adds a part of what the camera has just drawn.
    static void Draw(const Renderer& renderer, int subMesh);
};

}
