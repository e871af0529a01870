#pragma once

#include "host/maths/values.h"
#include "host/object/data_asset.h"

#include <memory>
#include <string>
#include <vector>

namespace host
{

struct NavInput;

/// A navigation mesh, as `NavBaker` builds it: in a bundle the asset's blob. Content that is written by hand describes the
/// ground instead, and the mesh is built when that is packed.
class NavData : public Named, public BlobAsset
{
public:
    std::string mesh;  // empty: nowhere to walk
    std::vector<Vector3> vertices;
    std::vector<int> triangles;
    std::shared_ptr<const NavInput> source;  // what the mesh was built from, when that was in play

    void SetBlob(Blob blob) override { mesh = blob.bytes; }
    void Build();  // of what the vertices and triangles describe

    static void Describe(TypeBuilder<NavData>& t);
};

}
