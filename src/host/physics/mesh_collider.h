#pragma once

#include "host/scene/component.h"

namespace host
{

class Mesh;

/// A solid of the shape of a mesh.
class MeshCollider : public Component
{
public:
    Ref<Mesh> mesh;
    bool convex = false;

    static void Describe(TypeBuilder<MeshCollider>& t);
};

}
