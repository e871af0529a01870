#pragma once

namespace host
{

class Camera;

/// How far the sun's light reaches, seen from the sun, around what a camera looks at. Shaders find it as "_SunShadowTex" and
/// "_SunShadowMatrix", which leads from the world to the place in it.
class SunShadow
{
public:
    /// Draws it anew before the camera draws. Nothing for a device that shows no pictures.
    static void Draw(const Camera& camera);

private:
    static bool IsWanted();
};

}
