#pragma once

#include "host/maths/shapes.h"
#include "host/maths/values.h"

#include <vector>

namespace host
{

class Camera;
class Light;
class Renderer;
class Transform;

/// What lights a view: the sun, the sky, and the nearest lamps.
class GlLights
{
public:
    static constexpr size_t MaxLamps = 8;

    /// A part of the block "View" in programs/common.glsl.
    struct Values {
        Vector4 toSun, sunColor, skyLight, sideLight, groundLight, toPeoplesSun;
        Vector4 lampPlaces[MaxLamps], lampColors[MaxLamps], lampWays[MaxLamps];
    };

    Values Choose(const Camera* camera, Vector3 eye);
    /// The lamps of that view which reach an object, a bit for each. Whatever has no renderer is on the first layer.
    uint32_t LampsOn(const Renderer* renderer) const;

private:
    struct Lamp {
        Vector3 place;
        float range = 0;
        LayerMask layers = -1;
        Vector4 color, way;  // as the programs have them

        Lamp(Vector3 place, float range, const Color& light);
        explicit Lamp(const Light& light);
    };

    void ChooseLamps(const Camera& camera, Vector3 eye, const Transform* panel);

    std::vector<Lamp> lamps;
};

}
