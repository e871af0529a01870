#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"

namespace Draxen::Weather
{

/// For the authoring tools: generates the mesh of the star dome. It has stars all over the upper half of the unit sphere, and a
/// galaxy's band. A star is four vertices in one place. Their colours are its size, a random number, and the corner's direction.
class StarryAsset : public DataAsset
{
public:
    std::string meshPath;  // where the result is kept
    int starCount = 800;
    float starMinSize = 0.1f, starMaxSize = 0.9f;
    int galaxyStarCount = 800;
    Vector3 galaxyEulerAngles;
    Quaternion galaxyRotation;   // of those, as `CreateMesh` left it
    float galaxyFalloff = 0.5f;  // how far the band spreads

    Ref<Mesh> CreateMesh(Ref<Mesh> mesh);  // fills that, or a new one

    static void Describe(TypeBuilder<StarryAsset>& t);

private:
    void AddStar(Vector3 pos, std::vector<Vector3>& vertices, std::vector<Color>& colors, std::vector<int>& indices) const;
};

}
