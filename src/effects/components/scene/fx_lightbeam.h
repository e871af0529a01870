#pragma once

#include "core/names.h"
#include "host/maths/values.h"
#include "host/object/data_asset.h"
#include "host/scene/component.h"

namespace VELMARA
{

/// The shape of a beam of light, which several beams may share.
class FXLightbeamSettings : public DataAsset
{
public:
    float RadiusTop = 1, RadiusBottom = 5, Length = 10;
    int Subdivisions = 25, SubdivisionsHeight = 6;  // around the axis and along it

    static void Describe(TypeBuilder<FXLightbeamSettings>& t);
};

/// Builds a beam's mesh on request: an open cone that hangs from its object, seen from outside and inside.
/// The mesh has both sides, so a material that isn't see-through culls back faces (`_Cull` 2), or they would flicker.
class FXLightbeam : public Component
{
public:
    // Both throw `std::out_of_range` unless the subdivisions lie between 1 and 1000.
    void GenerateBeam();                                // into the mesh filter beside it
    Ref<Mesh> GenerateMesh(bool reverseNormals) const;  // one side; the caller owns it

    static Vector3 CalculateVertex(float lengthFrac, float xAngle, float yAngle, int j, float radius);
    static void CalculateMeshTangents(Mesh& mesh);

    Ref<FXLightbeamSettings> Settings;

    static void Describe(TypeBuilder<FXLightbeam>& t);
};

}
