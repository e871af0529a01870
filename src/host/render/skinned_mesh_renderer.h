#pragma once

#include "host/render/mesh.h"
#include "host/render/renderer.h"

namespace host
{

class Transform;

/// Draws a mesh that follows bones and can take on shapes.
class SkinnedMeshRenderer : public Renderer
{
public:
    Ref<Mesh> sharedMesh;
    Ref<Transform> rootBone;  // where `localBounds` lie; its own object without one

private:
    Bounds ownBounds;

public:
    std::vector<Ref<Transform>> bones;
    bool updateWhenOffscreen = false;
    int quality = 0;               // bones of a vertex, 0 as the quality settings say
    int blendShapeNormalMode = 0;  // 3: normals have length 1 after the shapes
    bool triangleSort = false;     // back to front as seen from `sortCameraPosition`
    Vector3 sortCameraPosition;

    const Mesh* mesh() const override { return sharedMesh.Get(); }
    Bounds localBounds() const override;
    void SetLocalBounds(const Bounds& bounds) { ownBounds = bounds; }  // empty ones: those of the mesh
    const Matrix4& localToWorldMatrix() const override;

    float GetBlendShapeWeight(int shape) const;  // 0 to 100
    void SetBlendShapeWeight(int shape, float weight);
    bool isShaped() const;                                  // by any of them
    uint32_t shapeVersion() const { return shapeChanges; }  // of their weights
    /// Gives the mesh's vertices and normals the shapes.
    void AddShapes(std::vector<Vector3>& vertices, std::vector<Vector3>& normals) const;
    mutable DeviceSlot onDevice;  // the shaped vertices

    /// A scale that the skin of a bone gets, while its transform and those below stay as they are.
    bool useSelfScale = false;
    void SetSelfScale(int bone, Vector3 scale);
    Vector3 selfScale(int bone) const;

    // Bind to the bones of the same names below `root`; those that it lacks stay. True when something changed.
    bool RebindRootBone(const Transform& root);
    bool RebindBones(const Transform& root);

    /// The skin as it stands, relative to the place and rotation of this object. With `byScale` it is relative to the scale,
    /// too, for an object that is scaled alike.
    void BakeMesh(Mesh& baked, bool byScale = false) const;

    static void Describe(TypeBuilder<SkinnedMeshRenderer>& t);

private:
    std::vector<float> shapeWeights;
    uint32_t shapeChanges = 0;
    std::vector<Vector3> selfScales;
};

}
