#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

namespace Draxen::Boids
{

/// A swarm around a centre, or one strung along a path.
enum class BoidsShape : int { Normal, Trace };

struct BoidsSettings {
    float cellSize = 5;  // metres; the boids of a cell are each other's neighbours
    float separationWeight = 1, alignmentWeight = 1, targetWeight = 1;
    float targetSize = 0;   // radius in which the boids' targets are spread
    float turnSpeed = 1;    // per second
    Vector2 speed{10, 20};  // least and most, metres per second
    Vector2 size{1, 1};     // least and most scale

    static void Describe(TypeBuilder<BoidsSettings>& t);
};

/// The baked bones by which the shader moves a boid's mesh.
class BoidsAnimation : public DataAsset
{
public:
    int frames = 0, boneBlend = 0, boneCount = 0;
    Ref<Texture> aniTex;

    static void Describe(TypeBuilder<BoidsAnimation>& t);
};

}
